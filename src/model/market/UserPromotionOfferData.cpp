#include "model/market/UserPromotionOfferData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserPromotionOfferData, Object, "Assets.Core.Model.Gameplay.BlackMarket.UserPromotionOfferData")

}
