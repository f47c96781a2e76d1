/*
 * Maps the player's future city flag to its short field name.
 */
#include "model/economy/UserFutureCityData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserFutureCityData, Object,
    FIELD(FutureCityAvailable, "fc"))

}
