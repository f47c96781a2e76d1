#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "base/List.h"
#include "base/Ref.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

class UserReadGuard;

/// The protection of new players has ended, so other players can attack now.
class NoviceProtectionEndedNotification : public BaseNotification {};

/// Finds dangers that the server doesn't announce: enemies who march to the player, the end of the protection of new
/// players, and shields that have ended while the game was closed.
class DangerWatch {
public:
    /// Returns a notification for each danger that has appeared since the last call. The first call also returns
    /// notifications for marches that were already on their way.
    List<Ref<BaseNotification>> FindNew(const UserReadGuard& user);

private:
    std::set<std::pair<int64_t, int64_t>> _marches;  // owner and unit id
};

}
