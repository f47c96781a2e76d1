#pragma once

#include "model/market/PromotionCommands.h"

namespace vantrel {

/// Tells the server what the player did with offers: in the bank each thing once, until he leaves it.
///
///     AppViewModelOf<OffersLog>::Impl()->Add(offerId, PromotionOfferStateId::IsRead, ExposureLocation::Popup);
class OffersLog : public Object {
public:
    /// Where the offer stood in the bank, and whether the player wanted to know more.
    struct Details {
        int32_t TabId = 0;
        std::optional<int32_t> Position;
        bool ClickedMore = false;
    };
    void Add(int64_t offerId, PromotionOfferStateId state, ExposureLocation location) {
        Add(offerId, state, location, {});
    }
    void Add(int64_t offerId, PromotionOfferStateId state, ExposureLocation location, const Details& details);
    void Clear() { _marked.Clear(); }

private:
    void Send();

    List<Ref<OfferMark>> _marked = List<Ref<OfferMark>>::New();
    List<Ref<OfferMark>> _waiting = List<Ref<OfferMark>>::New();
    bool _isSending = false;
};

}
