#include "screens/purchase/ItemPurchase.h"

#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"

namespace vantrel {

void ItemPurchase::Use(const BlackMarketItem& item) {
    if (item.EffectData) return New<ActivateEffectItemCmd>(item.Id, AppModel::UserId())->BlockUi()->Execute();
    MiniBankHelper::ValidatePurchase(
        {.OnOkCallback = [id = item.Id] { New<ActivateBlackMarketItemCmd>(id, 1)->BlockUi()->Execute(); },
         .BuyingItem = Ref(&item),
         .IsBought = true});
}

void ItemPurchase::Buy(const Ref<const BlackMarketItem>& item, Action<> onBought) {
    const auto price = AppModel::ReadUserOrUseCurrent().Shop().GetBlackMarketItemPrice(item->Id);
    MiniBankHelper::ValidatePurchase({.Price = price,
                                      .OnOkCallback = [id = item->Id, onBought] {
                                          New<BuyBlackMarketItemCmd>(id, false, 1)->BlockUi()->IfOk(onBought)->Execute();
                                      },
                                      .ForceConfirmGoldMoney = true});
}

}
