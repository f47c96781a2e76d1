#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class UserEditGuard;

/// `Light` while an action of the player is on its way to the server: only resources go on, by estimate.
VANTREL_ENUM(NormalizationMode, int32_t, Full = 0, Light = 1)

/// The work behind `Normalizer`.
class INormalizer : public Interface {
public:
    /// Before the mode becomes `Light`: keeps what `Light` normalizations change.
    virtual void Save(UserEditGuard& user) = 0;
    /// Puts it back.
    virtual void Restore(UserEditGuard& user) = 0;
    /// Gives the time up to which the state is advanced afterwards.
    virtual DateTime Normalize(UserEditGuard& user, DateTime time, NormalizationMode mode) = 0;
};

/// Advances the player's state in time, event by event. Used under the edit guard.
class Normalizer {
public:
    static NormalizationMode Mode() noexcept { return _mode; }
    /// Going to `Light` saves time and resources; `restore` puts them back when it returns to `Full`.
    static void SetMode(UserEditGuard& user, NormalizationMode mode, bool restore);

    /// To the server's time. Gives the time up to which the state is advanced afterwards. Actions of the player that
    /// come up on the way start at its end.
    static DateTime Normalize(UserEditGuard& user);
    static DateTime Normalize(UserEditGuard& user, DateTime time);
    /// Whether this thread is doing so.
    static bool IsNormalizing() noexcept;
    /// The next whole second: no event falls between two.
    static DateTime NormalizeTime(DateTime time) {
        constexpr int64_t Second = TimeSpan::TicksPerSecond;
        return time.Ticks() % Second ? DateTime(time.Ticks() / Second * Second + Second) : time;
    }

    /// Another player's state comes into its place.
    static void Reset() noexcept { _mode = NormalizationMode::Full; }
    /// Puts another engine in place, or for none the usual one, and gives what was there.
    static Ref<INormalizer> Replace(Ref<INormalizer> engine);

private:
    static inline NormalizationMode _mode = NormalizationMode::Full;
};

/// The game's own engine. Weak, so that programs without it can be linked.
[[gnu::weak]] Ref<INormalizer> UsualNormalizer();

}
