/*
 * Fills the popup once from its state, with a message and an icon for each of two items, and runs
 * the state's callback only on confirmation.
 */
#include "screens/purchase/ReplacementAlertContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

VANTREL_TYPE(ReplacementAlertPopupContext, PopupContextBase,
    FIELD(Message), FIELD(OldItem), FIELD(NewItem), METHOD(OnOkClick))

/// Asks whether a new item may replace the effect of an active item. Shows both items.
void ReplacementAlertPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    const auto show = [&](TrophyItemContext& context, const BlackMarketItem& item) {
        context.Set(TrophyDataFactory::GetIcon(user, item));
    };
    Message.Set(CurrentState()->Message);
    // Both items are dereferenced without a check, so the state must be created with non-null
    // ones.
    show(*OldItem, *CurrentState()->OldItem);
    show(*NewItem, *CurrentState()->NewItem);
}

void ReplacementAlertPopupContext::OnOkClick() {
    CloseImmediately();
    // The state is read again after closing, so it must still be available then.
    CurrentState()->OnReplace();
}

}
