#pragma once

#include "model/market/PromotionCommands.h"

namespace vantrel {

/// Informs the server about what the player does with offers. Inside the shop, each action is reported only once until
/// the player leaves.
///
///     Service<OffersLog>()->Add(offerId, PromotionOfferStateId::IsRead, ExposureLocation::Popup);
class OffersLog : public Object {
public:
    /// The position of the offer in the shop, and whether the player has opened its details.
    struct Details {
        int32_t TabId = 0;
        std::optional<int32_t> Position;
        bool ClickedMore = false;
    };
    void Add(int64_t offerId, PromotionOfferStateId state, ExposureLocation location) {
        Add(offerId, state, location, {});
    }
    void Add(int64_t offerId, PromotionOfferStateId state, ExposureLocation location, const Details& details);
    void Clear() { _reportedInShop.Clear(); }

private:
    void Send();

    List<Ref<OfferMark>> _reportedInShop = List<Ref<OfferMark>>::New();
    List<Ref<OfferMark>> _unsentMarks = List<Ref<OfferMark>>::New();
    bool _isSending = false;
};

}
