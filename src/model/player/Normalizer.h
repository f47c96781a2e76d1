#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"

namespace vantrel {

class UserEditGuard;

/// `Light` while an action of the player is on its way to the server: only resources go on, by estimate.
VANTREL_ENUM(NormalizationMode, int32_t, Full = 0, Light = 1)

/// Advances the player's state in time, event by event. Used under the edit guard.
class Normalizer {
public:
    static NormalizationMode Mode() noexcept { return _mode; }
    /// Going to `Light` saves time and resources; `restore` puts them back when it returns to `Full`.
    static void SetMode(UserEditGuard& user, NormalizationMode mode, bool restore);

    /// To the server's time. Gives the time up to which the state is advanced afterwards.
    static DateTime Normalize(UserEditGuard& user);
    static DateTime Normalize(UserEditGuard& user, DateTime time);
    /// The next whole second: no event falls between two.
    static DateTime NormalizeTime(DateTime time) {
        constexpr int64_t Second = TimeSpan::TicksPerSecond;
        return time.Ticks() % Second ? DateTime(time.Ticks() / Second * Second + Second) : time;
    }

private:
    static inline NormalizationMode _mode = NormalizationMode::Full;
};

}
