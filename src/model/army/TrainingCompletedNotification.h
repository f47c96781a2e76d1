#pragma once

#include <cstdint>
#include <optional>

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class TroopsOrder;

/// Notifies the player that all troops of a training order are trained. On some servers, the player must then claim the
/// troops. On the others, they have already joined the army.
class TrainingCompletedNotification : public BaseNotification {
public:
    explicit TrainingCompletedNotification(const UserRef<vantrel::TroopsOrder>& order) : TroopsOrder(order) {}

    const UserRef<vantrel::TroopsOrder> TroopsOrder;
};

/// Notifies the player that a command for a training order has succeeded: the player has claimed its trained troops, or
/// has paid to finish the training at once.
class TrainingOrderCompletedNotification : public BaseNotification {
public:
    explicit TrainingOrderCompletedNotification(const UserRef<vantrel::TroopsOrder>& order,
                                                std::optional<int64_t> addedTroopsCount = std::nullopt)
        : TroopsOrder(order), AddedTroopsCount(addedTroopsCount) {}

    const UserRef<vantrel::TroopsOrder> TroopsOrder;
    const std::optional<int64_t> AddedTroopsCount;
};

class EntireTrainingOrderCompletedNotification : public BaseNotification {};

/// Notifies the player that the mutation of their troops in a tower on the map has succeeded. Mutated troops are
/// stronger.
class TroopsMutatedNotification : public BaseNotification {};

}
