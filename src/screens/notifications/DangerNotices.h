#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "base/List.h"
#include "base/Ref.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

class UserReadGuard;

/// Other players can attack the player from now on.
class NoviceProtectionEndedNotification : public BaseNotification {};

/// Finds dangers that no command or message announces: hostile marches to the player, and the end of the beginner's
/// protection.
class DangerWatch {
public:
    /// Returns a notification for each danger that has appeared since the last call. The first call also returns
    /// notifications for marches that were already on their way.
    List<Ref<BaseNotification>> FindNew(const UserReadGuard& user);

private:
    std::set<std::pair<int64_t, int64_t>> _marches;  // owner and unit id
};

}
