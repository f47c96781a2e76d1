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
    /// For example "Use (3 owned)".
    StringProperty UseText;
    BoolProperty IsItemAvailable;
    BoolProperty HasPrice;

    /// `onAction` is called when the player taps a button of this row, before the item is used or bought. The popup
    /// uses it to close. One tap uses `useCount` of the player's items.
    void Set(const UserReadGuard& user, const MarketStock& stock, const Ref<BuyAndUseItemState>& state,
             Action<> onAction, int32_t useCount = 1);
    void Use();
    void BuyAndUse();

private:
    void Confirm(const Ref<const BlackMarketItem>& item, const Action<>& goOn);

    Ref<const BlackMarketItem> _item, _ownedItem;
    Ref<BuyAndUseItemState> _state;
    Action<> _onAction;
    int32_t _useCount = 1;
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
