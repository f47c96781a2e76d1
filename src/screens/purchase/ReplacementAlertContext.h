#pragma once

#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class BlackMarketItem;

/// Opens the popup that asks whether a new item may replace the active effect of another item.
class ReplacementAlertState : public StateFor<PopupType::ReplacementAlertPopup> {
public:
    const String Message;
    const Ref<const BlackMarketItem> OldItem, NewItem;
    const Action<> OnReplace;

    ReplacementAlertState(String message, Ref<const BlackMarketItem> oldItem, Ref<const BlackMarketItem> newItem,
                          Action<> onReplace)
        : Message(std::move(message)),
          OldItem(std::move(oldItem)),
          NewItem(std::move(newItem)),
          OnReplace(std::move(onReplace)) {}
};

/// Shows the active item and the new one, and asks whether the new one may replace the effect of the active one.
class ReplacementAlertPopupContext : public PopupContext<ReplacementAlertState> {
    VANTREL_OBJECT(ReplacementAlertPopupContext)
    StringProperty Message;
    Child<TrophyItemContext> OldItem, NewItem;

    void OnOkClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
