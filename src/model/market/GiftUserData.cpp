#include "model/market/GiftUserData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(GiftUserData, Object, "Assets.Core.Model.Gameplay.BlackMarket.GiftUserData")

}
