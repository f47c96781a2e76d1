#include "screens/purchase/BuyAndUseItemContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

VANTREL_TYPE(BuyAndUseItemListItemContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Popups.BuyAndUseItemListItemContext",
    FIELD(ItemContext), FIELD(ItemPrice), FIELD(AvailableAmount), FIELD(IsItemAvailable), FIELD(HasPrice), METHOD(Use),
    METHOD(BuyAndUse))
VANTREL_TYPE(BuyAndUseItemContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.BuyAndUseItemContext",
    FIELD(HeaderText), FIELD(DescriptionText), FIELD(InfoText), FIELD(OtherText), FIELD(Items),
    METHOD(OnOtherClick))

void BuyAndUseItemListItemContext::Set(const UserReadGuard& user, const Ref<const BlackMarketItem>& item,
                                       const Ref<BuyAndUseItemState>& state, Action<> onAction) {
    _item = item;
    _state = state;
    _onAction = std::move(onAction);
    const auto price = item->CanBePurchased() ? user.Shop().GetBlackMarketItemPrice(item->Id) : nullptr;
    const auto count = user.BlackMarket().GetItemsCount(item->Id);
    ItemContext->Set(TrophyDataFactory::Get(user, {{item->Id, 1}}, {.CountVisibilityThreshold = 1}).FirstOrDefault());
    ItemPrice->Set(price);
    HasPrice.Set(price != nullptr);
    AvailableAmount.Set(count);
    IsItemAvailable.Set(count > 0);
}

void BuyAndUseItemListItemContext::Confirm(const Action<>& goOn) {
    const auto item = _item;
    const auto confirm = _state->Confirm;
    _onAction.SafeInvoke();
    confirm ? confirm(item, goOn) : goOn();
}

void BuyAndUseItemListItemContext::Use() {
    Confirm([item = _item, use = _state->Use] { use ? use(item) : ItemPurchase::Use(item); });
}

void BuyAndUseItemListItemContext::BuyAndUse() {
    Confirm([item = _item, use = _state->Use] { ItemPurchase::BuyAndUse(item, use ? Action<>([item, use] { use(item); }) : nullptr); });
}

void BuyAndUseItemContext::Set() {
    const auto& state = CurrentState();
    HeaderText.Set(state->Header);
    DescriptionText.Set(state->Description);
    InfoText.Set(state->Info);
    OtherText.Set(state->OtherText);
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto items = state->Items.OrderBy([&](const auto& item) { return !user.BlackMarket().HasItems(item->Id); });
    Items->Fill<BuyAndUseItemListItemContext>(items, false, [&](auto& row, const auto& item) {
        row.Set(user, item, state, {this, &BuyAndUseItemContext::ClosePopup});
    });
}

void BuyAndUseItemContext::OnOtherClick() {
    ClosePopup();
    CurrentState()->Other();
}

}
