#include "model/market/UserBlackMarketData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserBlackMarketData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserBlackMarketData")

}
