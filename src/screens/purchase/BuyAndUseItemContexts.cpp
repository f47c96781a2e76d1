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
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(BuyAndUseItemListItemContext, Context,
    FIELD(ItemContext), FIELD(ItemPrice), FIELD(UseText), FIELD(IsItemAvailable), FIELD(HasPrice), METHOD(Use),
    METHOD(BuyAndUse))
VANTREL_TYPE(BuyAndUseItemContext, PopupContextBase,
    FIELD(HeaderText), FIELD(DescriptionText), FIELD(InfoText), FIELD(OtherText), FIELD(Items),
    METHOD(OnOtherClick))

/// Shows an item and how many of it the player owns. Also shows the price if the player can buy the item now.
void BuyAndUseItemListItemContext::Set(const UserReadGuard& user, const MarketStock& stock,
                                       const Ref<BuyAndUseItemState>& state, Action<> onAction, int32_t useCount) {
    _item = stock.Item;
    _ownedItem = BlackMarketItemsProvider::GetOwn(user, *_item).Item;
    _state = state;
    _onAction = std::move(onAction);
    _useCount = useCount;
    const bool isForSale = _item->CanBePurchased() && ItemChecks::FindObstacle(user, *_item) == "";
    const auto price = isForSale ? user.Shop().GetBlackMarketItemPrice(_item->Id) : nullptr;
    ItemContext->Set(TrophyDataFactory::GetIcon(user, *_item));
    ItemPrice->SetPrice(price);
    HasPrice.Set(price != nullptr);
    UseText.Set(useCount > 1 ? Localized("popups-buyAndUseItem-useSeveral", useCount, stock.Count)
                             : Localized("popups-buyAndUseItem-use", stock.Count));
    IsItemAvailable.Set(stock.Count > 0);
}

void BuyAndUseItemListItemContext::Confirm(const Ref<const BlackMarketItem>& item, const Action<>& goOn) {
    const auto confirm = _state->Confirm;
    _onAction.SafeInvoke();
    confirm ? confirm(item, goOn) : goOn();
}

void BuyAndUseItemListItemContext::Use() {
    const auto item = _ownedItem;
    Confirm(item, [item, use = _state->Use, count = _useCount] { use ? use(item) : ItemPurchase::Use(item, count); });
}

void BuyAndUseItemListItemContext::BuyAndUse() {
    const auto item = _item;
    Confirm(item, [item, use = _state->Use, deadline = _state->ClosingTime] {
        ItemPurchase::BuyAndUse(item, use ? Action<>([item, use] { use(item); }) : nullptr, deadline);
    });
}

/// Lists the items that the player owns, followed by the other ones. Different items can have the same effect, for
/// example one for sale and one that players win. The owned ones become one entry. If the player owns an item with an
/// effect, leaves out the unowned items with this effect.
static List<MarketStock> Merge(const UserReadGuard& user, const List<Ref<const BlackMarketItem>>& items) {
    auto merged = List<MarketStock>::New();
    const auto findSame = [&](const Ref<const BlackMarketItem>& item) {
        return std::ranges::find_if(merged, [&](const MarketStock& entry) {
            return BlackMarketItemsProvider::DoTheSame(*entry.Item, *item);
        });
    };
    for (const auto& item : items) {
        const int32_t count = user.BlackMarket().GetItemsCount(item->Id);
        if (count == 0) continue;
        if (const auto same = findSame(item); same != merged.end())
            same->Count += count;
        else
            merged.Add({item, count});
    }
    const auto others = items.Where([&](const auto& item) { return findSame(item) == merged.end(); });
    merged.AddRange(others.Select([](const auto& item) { return MarketStock{item}; }));
    return merged;
}

/// Shows the texts that the caller has given, and lists the items that the player can use or buy.
void BuyAndUseItemContext::Set() {
    const auto& state = CurrentState();
    HeaderText.Set(state->Header);
    DescriptionText.Set(state->Description);
    InfoText.Set(state->Info);
    OtherText.Set(state->OtherText);
    const auto user = AppModel::ReadUser();
    Items->Fill<BuyAndUseItemListItemContext>(Merge(user, state->Items), [&](auto& row, const MarketStock& stock) {
        row.Set(user, stock, state, {this, &BuyAndUseItemContext::ClosePopup});
    });
}

void BuyAndUseItemContext::OnOtherClick() {
    ClosePopup();
    CurrentState()->Other();
}

}
