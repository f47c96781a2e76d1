/*
 * Tells the message system which tier has finished its upgrade, by the tier's id.
 */
#pragma once

#include <cstdint>

#include "model/messages/BaseNotification.h"

namespace vantrel {

class TroopsTierUpgradeFinishedNotification : public BaseNotification {
public:
    explicit TroopsTierUpgradeFinishedNotification(int32_t tierId) : TierId(tierId) {}

    const int32_t TierId;
};

}
