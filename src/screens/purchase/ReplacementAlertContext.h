#pragma once

#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class BlackMarketItem;

/// `PopupType::ReplacementAlertPopup`: an item would take the place of another one, whose effect is still at work.
class ReplacementAlertState : public Object {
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

/// Shows both, and asks.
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
