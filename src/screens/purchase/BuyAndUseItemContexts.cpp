#include "screens/purchase/BuyAndUseItemContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

VANTREL_TYPE(BuyAndUseItemListItemContext, SimpleContext,
    "Assets.Mobile.ViewModel.Base.Popups.BuyAndUseItemListItemContext",
    FIELD(ItemContext), FIELD(ItemPrice), FIELD(AvailableAmount), FIELD(IsItemAvailable), FIELD(HasPrice), METHOD(Use),
    METHOD(BuyAndUse))
VANTREL_TYPE(BuyAndUseItemContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.BuyAndUseItemContext",
    FIELD(HeaderText), FIELD(DescriptionText), FIELD(InfoText), FIELD(OtherText), FIELD(Items),
    METHOD(OnOtherClick))

/// Shows an item that the player can use or buy here.
void BuyAndUseItemListItemContext::Set(const UserReadGuard& user, const MarketStock& stock,
                                       const Ref<BuyAndUseItemState>& state, Action<> onAction) {
    const auto& item = _item = stock.Item;
    _owned = BlackMarketItemsProvider::GetOwn(user, *item).Item;
    _state = state;
    _onAction = std::move(onAction);
    const auto price = item->CanBePurchased() && ItemChecks::FindObstacle(user, *item) == ""
                           ? user.Shop().GetBlackMarketItemPrice(item->Id)
                           : nullptr;
    ItemContext->Set(TrophyDataFactory::GetIcon(user, *item));
    ItemPrice->SetPrice(price);
    HasPrice.Set(price != nullptr);
    AvailableAmount.Set(stock.Count);
    IsItemAvailable.Set(stock.Count > 0);
}

void BuyAndUseItemListItemContext::Confirm(const Ref<const BlackMarketItem>& item, const Action<>& goOn) {
    const auto confirm = _state->Confirm;
    _onAction.SafeInvoke();
    confirm ? confirm(item, goOn) : goOn();
}

void BuyAndUseItemListItemContext::Use() {
    const auto item = _owned;
    Confirm(item, [item, use = _state->Use] { use ? use(item) : ItemPurchase::Use(item); });
}

void BuyAndUseItemListItemContext::BuyAndUse() {
    const auto item = _item;
    Confirm(item, [item, use = _state->Use, deadline = _state->ClosingTime] {
        ItemPurchase::BuyAndUse(item, use ? Action<>([item, use] { use(item); }) : nullptr, deadline);
    });
}

/// Puts the player's own items first. Items with the same effect are merged.
static List<MarketStock> Merge(const UserReadGuard& user, const List<Ref<const BlackMarketItem>>& items) {
    auto owned = List<MarketStock>::New();
    const auto find = [&](const Ref<const BlackMarketItem>& item) {
        return std::ranges::find_if(
            owned, [&](const MarketStock& each) { return BlackMarketItemsProvider::DoTheSame(*each.Item, *item); });
    };
    for (const auto& item : items) {
        const int32_t count = user.BlackMarket().GetItemsCount(item->Id);
        if (count == 0) continue;
        if (const auto same = find(item); same != owned.end())
            same->Count += count;
        else
            owned.Add({item, count});
    }
    const auto others = items.Where([&](const auto& item) { return find(item) == owned.end(); });
    owned.AddRange(others.Select([](const auto& item) { return MarketStock{item}; }));
    return owned;
}

/// Lists the items that help in this situation.
void BuyAndUseItemContext::Set() {
    const auto& state = CurrentState();
    HeaderText.Set(state->Header);
    DescriptionText.Set(state->Description);
    InfoText.Set(state->Info);
    OtherText.Set(state->OtherText);
    const auto user = AppModel::ReadUserOrUseCurrent();
    Items->Fill<BuyAndUseItemListItemContext>(
        Merge(user, state->Items), false, [&](auto& row, const MarketStock& stock) {
            row.Set(user, stock, state, {this, &BuyAndUseItemContext::ClosePopup});
        });
}

void BuyAndUseItemContext::OnOtherClick() {
    ClosePopup();
    CurrentState()->Other();
}

}
