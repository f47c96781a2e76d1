/*
 * Declares data records for bonuses, special offers and the loyalty program, which share no state
 * with each other.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class LoyaltyProgramDay;
class Resources;

class BonusType : public Object {
    VANTREL_OBJECT(BonusType)
    int32_t Id = 0;
    Ref<const Resources> Reward;
};

class StaticBonusData : public Object {
    VANTREL_OBJECT(StaticBonusData)
    List<Ref<const BonusType>> BonusTypes;
};

class StaticSpecialOfferData : public Object {
    VANTREL_OBJECT(StaticSpecialOfferData)
    int32_t SpecialOffersNumber = 0;
    int32_t MaxBoughtOffers = 0;
    int32_t SpecialOfferBuyPeriodDays = 0;
    /* The limits are 64-bit although the type ids are 32-bit, so storing a limit in an `int32_t`
       could cut it off. */
    Dictionary<int32_t, int64_t> ObjectLimitByTypeId;
    Ref<const Resources> OffersChangePrice;
    int32_t MinimumUserLevel = 0;
};

class StaticLoyaltyProgramData : public Object {
    VANTREL_OBJECT(StaticLoyaltyProgramData)
    List<Ref<const LoyaltyProgramDay>> LoyaltyProgramDays;
    /* Stored apart from `LoyaltyProgramDays`, and nothing here keeps it equal to the length of
       that list, so check the bounds before using it as an index. */
    int32_t MaxLoyaltyProgramDay = 0;
};

}
