#include "model/market/UserClanPurchaseData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserClanPurchaseData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserClanPurchaseData")

}
