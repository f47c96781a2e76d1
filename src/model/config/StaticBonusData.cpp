#include "model/config/StaticBonusData.h"

#include "base/Register.h"
#include "model/market/LoyalityProgramDay.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(BonusType, Object, "Assets.Core.Model.Static.BonusType",
    FIELD(Id, "i"),
    FIELD(Reward, "r"))

VANTREL_TYPE(StaticBonusData, Object, "Assets.Core.Model.Static.StaticBonusData",
    FIELD(BonusTypes, "t"))

VANTREL_TYPE(StaticSpecialOfferData, Object, "Assets.Core.Model.Static.StaticSpecialOfferData",
    FIELD(SpecialOffersNumber, "n"),
    FIELD(MaxBoughtOffers, "m"),
    FIELD(SpecialOfferBuyPeriodDays, "d"),
    FIELD(ObjectLimitByTypeId, "l"),
    FIELD(OffersChangePrice, "p"),
    FIELD(MinimumUserLevel, "u"))

VANTREL_TYPE(StaticLoyalityProgramData, Object, "Assets.Core.Model.Static.StaticLoyalityProgramData",
    FIELD(LoyalityProgramDays, "p"),
    FIELD(MaxLoyalityProgramDay, "d"))

}
