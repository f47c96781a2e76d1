#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/TimeSpan.h"
#include "net/QuietRequest.h"

namespace vantrel {

class UserEditGuard;

/// Has the player's alliance loaded and up to date, whichever it is at the time. For as long as the player plays.
class AllianceLoader : public Object {
public:
    /// Each second. The servers are asked twice a minute at most, and once at a time.
    void Refresh(const UserEditGuard& user);
    /// At once, as the player has just done something that the alliance's own data tells.
    static void Update();

private:
    static constexpr TimeSpan Interval{30 * TimeSpan::TicksPerSecond};

    std::optional<int64_t> _allianceId;  // that the wrappers show, or will
    Ref<QuietRequest> _load = New<QuietRequest>(Interval), _update = New<QuietRequest>(Interval);
};

}
