#include "model/market/UserDailyRewardData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserDailyRewardData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserDailyRewardData")

}
