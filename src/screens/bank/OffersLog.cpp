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
    New<MarkOffersCmd>(List<Ref<OfferMark>>{mark})
        ->IfError([self = Ref(this), mark] { self->_marked.Remove(mark); })
        ->Execute();
}

}
