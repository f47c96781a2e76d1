#include "model/market/UserPromotionOfferData.h"

#include "base/Register.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserPromotionOfferData, Object,
    FIELD(NextOfferId, "n"),
    FIELD(PromotionOffers, "e"),
    FIELD(CompletedOffersByTypeId, "c"))

/// Replaces the player's offers by a newer version from the server. Requests the texts and images of the offers that
/// the client doesn't have yet.
void UserPromotionOfferData::Update(UserEditGuard& user, const Ref<UserPromotionOfferData>& other) {
    NextOfferId = other->NextOfferId;
    bool isAnyNew = false;
    UpdatableUtils::UpdateAll(user, PromotionOffers, other->PromotionOffers, &UserPromotionOffer::OfferId,
                              [&](const auto&...) { isAnyNew = true; });
    // With `isAnyNew`, RefreshContent() sends its request even if the last one was only seconds ago. It raises
    // `OnChanged` after the texts and images have arrived. If it sends no request, raise `OnChanged` now.
    if (!user.Promotions().RefreshContent(isAnyNew)) user.Promotions().OnChanged.Enqueue();
}

}
