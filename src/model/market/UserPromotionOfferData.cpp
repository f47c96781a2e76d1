#include "model/market/UserPromotionOfferData.h"

#include "base/Register.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"

namespace vantrel {

VANTREL_TYPE(UserPromotionOfferData, Object, "Assets.Core.Model.Gameplay.PromotionOffers.Data.UserPromotionOfferData",
    FIELD(NextOfferId, "n"),
    FIELD(PromotionOffers, "e"),
    FIELD(CompletedOffersByTypeId, "c"))

VANTREL_TYPE(RetentionPackage, Object, "Assets.Core.Model.Gameplay.PromotionOffers.Data.RetentionPackage",
    FIELD(PrizeByDay, "d"),
    FIELD(InterfaceSettingsJson, "s"))

}
