#include "model/market/UserLoyalityProgramData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserLoyalityProgramData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserLoyalityProgramData")

}
