/*
 * Holds the player's promotion offers and the record of completed ones, and takes over newer
 * server data by matching offers on `OfferId`.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;
class UserPromotionOffer;

class UserPromotionOfferData : public Object {
    VANTREL_OBJECT(UserPromotionOfferData)
    int64_t NextOfferId = 1;
    List<Ref<UserPromotionOffer>> PromotionOffers;
    // The keys are `PromotionOfferTypeId` values cast to `int32_t`.
    Dictionary<int32_t, List<int32_t>> CompletedOffersByTypeId;  // for retention packs, the values are package ids

    void Update(UserEditGuard& user, const Ref<UserPromotionOfferData>& other);
};

}
