#include "model/economy/UserFutureCityData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserFutureCityData, Object, "Assets.Core.Model.Gameplay.Economy.UserFutureCityData",
    FIELD(FutureCityAvailable, "fc"))

}
