#include "model/market/UserSessionChestData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserSessionChestData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserSessionChestData")

}
