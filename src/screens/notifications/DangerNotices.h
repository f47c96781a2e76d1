#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <utility>

#include "base/List.h"
#include "base/Ref.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

class UserReadGuard;

/// The protection of new players has ended, so other players can attack now.
class NoviceProtectionEndedNotification : public BaseNotification {};
/// The hospital has healed troops. They wait there until the player collects them.
class TroopsHealedNotification : public BaseNotification {};

/// Finds events that the server doesn't announce: enemies who march to the player, the end of the protection of new
/// players, shields that have ended while the game was closed, and healed troops that wait in the hospital.
class DangerWatch {
public:
    /// Returns a notification for each event that has happened since the last call. The first call also returns
    /// notifications for marches that were already on their way, and for troops that were already healed.
    List<Ref<BaseNotification>> FindNew(const UserReadGuard& user);

private:
    bool HasNewHealedTroops(const UserReadGuard& user);

    std::set<std::pair<int64_t, int64_t>> _marches;  // owner and unit id
    std::optional<int64_t> _healedGroupId;  // the last group of healed troops that was announced
};

}
