#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/TimeSpan.h"
#include "net/QuietRequest.h"

namespace vantrel {

class UserEditGuard;

/// Loads the player's alliance and keeps it up to date while the player is signed in. Also notices when the player
/// joins or leaves an alliance.
class AllianceLoader : public Object {
public:
    /// Loads the alliance after the player has joined one, and then requests its changes regularly. Call this each
    /// second. It sends a request at most every 30 seconds, and only one at a time.
    void Refresh(const UserEditGuard& user);
    /// Requests an update immediately. Call this after an action of the player that changes the alliance's data.
    static void Update();

private:
    static constexpr TimeSpan Interval{30 * TimeSpan::TicksPerSecond};

    std::optional<int64_t> _allianceId;  // the alliance that is loaded or being loaded
    Ref<QuietRequest> _load = New<QuietRequest>(Interval), _update = New<QuietRequest>(Interval);
};

}
