#include "model/market/UserSubscriptionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserSubscriptionData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserSubscriptionData")

}
