#pragma once

#include <cstdint>
#include <optional>

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class TroopsOrder;

/// All troops in an order are trained. Depending on the server's settings, they are in the army now or wait until the
/// player claims them.
class TrainingCompletedNotification : public BaseNotification {
public:
    explicit TrainingCompletedNotification(const UserRef<vantrel::TroopsOrder>& order) : TroopsOrder(order) {}

    const UserRef<vantrel::TroopsOrder> TroopsOrder;
};

/// The player has claimed trained troops, or has finished the training at once.
class TrainingOrderCompletedNotification : public BaseNotification {
public:
    explicit TrainingOrderCompletedNotification(const UserRef<vantrel::TroopsOrder>& order,
                                                std::optional<int64_t> addedTroopsCount = std::nullopt)
        : TroopsOrder(order), AddedTroopsCount(addedTroopsCount) {}

    const UserRef<vantrel::TroopsOrder> TroopsOrder;
    const std::optional<int64_t> AddedTroopsCount;
};

class EntireTrainingOrderCompletedNotification : public BaseNotification {};

/// The player's troops in a tower on the map were replaced by stronger, mutated troops.
class TroopsMutatedNotification : public BaseNotification {};

}
