#include "screens/bank/OffersLog.h"

#include "base/text/Format.h"
#include "model/market/UserPromotionOffer.h"

namespace vantrel {

/// Tells the server that the player has seen or tapped an offer, by sending an `OfferMark`. Inside the shop, each
/// action is reported only once until the player leaves.
void OffersLog::Add(int64_t offerId, PromotionOfferStateId state, ExposureLocation location, const Details& details) {
    const auto mark = New<OfferMark>();
    mark->PromotionOfferId = offerId;
    mark->StateId = state;
    mark->ExposureLocation = location;
    mark->ClickedMore = details.ClickedMore;
    if (location == ExposureLocation::Bank) {
        const auto isSame = [&](const auto& other) {
            return other->PromotionOfferId == offerId && other->StateId == state &&
                   other->ClickedMore == mark->ClickedMore;
        };
        if (_reportedInShop.Any(isSame)) return;
        _reportedInShop.Add(mark);
        if (state == PromotionOfferStateId::IsRead) {  // the player has seen the offer at this place
            mark->TabId = Format("{0}", details.TabId);
            mark->Position = details.Position;
        }
    }
    _unsentMarks.Add(mark);
    Send();
}

/// Sends all `_unsentMarks`. A mark says what the player has done with an offer. For each offer, the server keeps only
/// the last mark. So the marks must arrive in order, and only one request runs at a time. If a request fails, removes
/// its marks from `_reportedInShop`, so that `Add` accepts the same marks again.
void OffersLog::Send() {
    if (_isSending || _unsentMarks.Count() == 0) return;
    _isSending = true;
    const auto marks = _unsentMarks;
    _unsentMarks = List<Ref<OfferMark>>::New();
    New<MarkOffersCmd>(marks)
        ->DisableErrorPopup()  // this runs in the background, so errors don't concern the player
        ->IfError([self = Ref(this), marks] {
            for (const auto& mark : marks) self->_reportedInShop.Remove(mark);
        })
        ->IfOver([self = Ref(this)] {
            self->_isSending = false;
            self->Send();
        })
        ->Execute();
}

}
