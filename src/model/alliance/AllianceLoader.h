#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class UserEditGuard;

/// Has the player's alliance loaded and up to date, whichever it is at the time. For as long as the player plays.
class AllianceLoader : public Object {
public:
    /// Each second. The servers are asked twice a minute at most, and once at a time.
    void Refresh(const UserEditGuard& user);

private:
    static bool IsTooEarly(std::optional<TimeSpan>& last);
    void Load(int64_t allianceId);
    void Update();

    std::optional<int64_t> _allianceId;  // that the wrappers show, or will
    std::optional<TimeSpan> _loadTime, _updateTime;
    std::atomic<bool> _isBusy = false;
};

}
