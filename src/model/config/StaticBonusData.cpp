/*
 * Registers four independent kinds of configuration: a bonus with its reward, the list of bonuses,
 * the special offers and the loyalty program.
 */
#include "model/config/StaticBonusData.h"

#include "base/Register.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/player/Resources.h"

namespace vantrel {

// Keys are reused between these types: "p" is `OffersChangePrice` for special offers but
// `LoyaltyProgramDays` for the loyalty program, and "d" also differs between the two.
VANTREL_TYPE(BonusType, Object,
    FIELD(Id, "i"),
    FIELD(Reward, "r"))

VANTREL_TYPE(StaticBonusData, Object,
    FIELD(BonusTypes, "t"))

VANTREL_TYPE(StaticSpecialOfferData, Object,
    FIELD(SpecialOffersNumber, "n"),
    FIELD(MaxBoughtOffers, "m"),
    FIELD(SpecialOfferBuyPeriodDays, "d"),
    FIELD(ObjectLimitByTypeId, "l"),
    FIELD(OffersChangePrice, "p"),
    FIELD(MinimumUserLevel, "u"))

VANTREL_TYPE(StaticLoyaltyProgramData, Object,
    FIELD(LoyaltyProgramDays, "p"),
    FIELD(MaxLoyaltyProgramDay, "d"))

}
