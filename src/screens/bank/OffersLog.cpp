#include "screens/bank/OffersLog.h"

#include "base/text/Format.h"
#include "model/market/UserPromotionOffer.h"

namespace vantrel {

void OffersLog::Add(int64_t offerId, PromotionOfferStateId state, ExposureLocation location, const Details& details) {
    const auto mark = New<OfferMark>();
    mark->PromotionOfferId = offerId;
    mark->StateId = state;
    mark->ExposureLocation = location;
    mark->ClickedMore = details.ClickedMore;
    if (location == ExposureLocation::Bank) {
        const auto isSame = [&](const auto& each) {
            return each->PromotionOfferId == offerId && each->StateId == state &&
                   each->ClickedMore == mark->ClickedMore;
        };
        if (_marked.Any(isSame)) return;
        _marked.Add(mark);
        if (state == PromotionOfferStateId::IsRead) {
            mark->TabId = Format("{0}", details.TabId);
            mark->Position = details.Position;
        }
    }
    _waiting.Add(mark);
    Send();
}

/// Sends one request at a time. The server uses the last mark of each offer, so the requests must arrive in order.
void OffersLog::Send() {
    if (_isSending || _waiting.Count() == 0) return;
    _isSending = true;
    const auto marks = _waiting;
    _waiting = List<Ref<OfferMark>>::New();
    New<MarkOffersCmd>(marks)
        ->DisableErrorPopup()  // this runs in the background, so errors don't concern the player
        ->IfError([self = Ref(this), marks] {
            for (const auto& mark : marks) self->_marked.Remove(mark);
        })
        ->IfOver([self = Ref(this)] {
            self->_isSending = false;
            self->Send();
        })
        ->Execute();
}

}
