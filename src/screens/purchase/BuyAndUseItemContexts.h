#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

/// A row for an item that the player can use, or buy and use immediately.
class BuyAndUseItemListItemContext : public Context {
    VANTREL_OBJECT(BuyAndUseItemListItemContext)
    Child<TrophyItemContext> ItemContext;
    Child<ResourcesContext> ItemPrice;
    IntProperty AvailableAmount;
    BoolProperty IsItemAvailable;
    BoolProperty HasPrice;
    /// How many of the player's items one tap uses.
    int32_t UseCount = 1;

    /// `onAction` is called when the player taps a button of this row, before the item is used or bought. The popup
    /// uses it to close.
    void Set(const UserReadGuard& user, const MarketStock& stock, const Ref<BuyAndUseItemState>& state,
             Action<> onAction);
    void Use();
    void BuyAndUse();

private:
    void Confirm(const Ref<const BlackMarketItem>& item, const Action<>& goOn);

    Ref<const BlackMarketItem> _item, _ownedItem;
    Ref<BuyAndUseItemState> _state;
    Action<> _onAction;
};

/// A popup that offers items with a certain effect, for example all shields. The player can use or buy them.
class BuyAndUseItemContext : public PopupContext<BuyAndUseItemState> {
    VANTREL_OBJECT(BuyAndUseItemContext)
    StringProperty HeaderText, DescriptionText, InfoText, OtherText;
    Child<ContextList<BuyAndUseItemListItemContext>> Items;

    void ClosePopup() override { CloseImmediately(); }
    void OnOtherClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
