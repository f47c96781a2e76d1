#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class UserEditGuard;

/// `Full` processes all events. `Light` only estimates the resources, and is active while the server hasn't answered an
/// action of the player yet.
VANTREL_ENUM(NormalizationMode, int32_t, Full = 0, Light = 1)

/// The implementation of `Normalizer`. Tests replace it.
class INormalizer : public Interface {
public:
    /// Saves the values that a `Light` normalization changes. Called before the mode becomes `Light`.
    virtual void Save(UserEditGuard& user) = 0;
    /// Restores the values that Save() has stored.
    virtual void Restore(UserEditGuard& user) = 0;
    /// Advances the player's state to `time`. Returns the time that was reached.
    virtual DateTime Normalize(UserEditGuard& user, DateTime time, NormalizationMode mode) = 0;
};

/// Advances the player's state to the server's clock, event by event. This is called normalization. The caller must
/// hold a `UserEditGuard`.
class Normalizer {
public:
    static NormalizationMode Mode() noexcept { return _mode; }
    /// Changes the mode. `Light` estimates the resources, so the exact resources and their time are saved first. A
    /// change to `Full` restores them if `restore` is true. Pass false if the server has replaced the player's state
    /// meanwhile, because the new state is already exact.
    static void SetMode(UserEditGuard& user, NormalizationMode mode, bool restore);

    /// Advances the player's state to the server's time or to `time`, and returns the time that was reached. Commands
    /// that are started meanwhile wait in a queue until the state is complete.
    static DateTime Normalize(UserEditGuard& user);
    static DateTime Normalize(UserEditGuard& user, DateTime time);
    /// Returns true if the calling thread is normalizing the state.
    static bool IsNormalizing() noexcept;
    /// Rounds up to a whole second, because all events happen at whole seconds.
    static DateTime NormalizeTime(DateTime time) {
        constexpr int64_t Second = TimeSpan::TicksPerSecond;
        return time.Ticks() % Second ? DateTime(time.Ticks() / Second * Second + Second) : time;
    }

    /// Sets the mode to `Full`. Call this before another player's state is loaded, because the mode of the previous
    /// player must not stay active.
    static void Reset() noexcept { _mode = NormalizationMode::Full; }
    /// Replaces the normalizer, and returns the previous one. Null restores the default one.
    static Ref<INormalizer> Replace(Ref<INormalizer> engine);

private:
    static inline NormalizationMode _mode = NormalizationMode::Full;
};

/// Creates the default normalizer.
Ref<INormalizer> UsualNormalizer();

}
