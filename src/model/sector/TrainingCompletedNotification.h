#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class TroopsOrder;

/// All troops of an order are trained.
class TrainingCompletedNotification : public BaseNotification {
public:
    explicit TrainingCompletedNotification(const UserRef<vantrel::TroopsOrder>& order) : TroopsOrder(order) {}

    const UserRef<vantrel::TroopsOrder> TroopsOrder;
};

}
