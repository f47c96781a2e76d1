/*
 * Compares the price of an upgrade with the player's dust and takes one of four ways: upgrade at
 * once, a popup with packs, a way to a gift or bank offer, or a message that the upgrade is
 * impossible. Using a pack from the popup leads back into `UpgradeItem` with the same id, so price
 * and dust are read again before anything else happens.
 */
#include "screens/purchase/DustUsage.h"

#include <cmath>

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

using Packs = List<Ref<const BlackMarketItem>>;

static bool IsDust(const BlackMarketItem& item) { return item.DustBonusData != nullptr; }

/// Returns the smallest pack that contains at least the missing amount of dust. If there is none, returns the largest
/// pack.
static Ref<const BlackMarketItem> FindBest(const Packs& packs, double missing) {
    const auto sorted = packs.OrderBy([](const auto& pack) { return pack->DustBonusData->Amount; });
    // With packs of 50, 100 and 500, a lack of 80 gives the pack of 100, and a lack of 700 finds
    // nothing.
    const auto enough =
        sorted.FirstOrDefault([missing](const auto& pack) { return pack->DustBonusData->Amount >= missing; });
    // `packs` must not be empty, because the index would then be -1.
    return enough ? enough : sorted[sorted.Count() - 1];
}

/// Upgrades an item of the player's hero, which costs dust. If the player lacks dust, offers a pack of dust or, if none
/// can be used or bought, an offer of the bank that contains dust.
void DustUsage::UpgradeItem(int64_t itemId) {
    const auto user = AppModel::ReadUser();
    const auto item = user.Inventory().GetInventoryItem(itemId);
    if (!item || !item->Type()) return;
    const auto price = user.Inventory().GetUpgradePrice(*item);
    // Without a price this is zero or negative, as if there were enough dust, so each branch below
    // that acts on it also tests `price`.
    const double missing = price.value_or(0) - user.Inventory().DustAmount();
    Packs packs = BuyAndUseItemParamsBuilder::FindItems(user, IsDust);
    const auto owned = packs.Where([&](const auto& pack) { return user.BlackMarket().HasItems(pack->Id); });
    // Packs that the player already owns take precedence and are narrowed down to one. Otherwise
    // the popup shows all packs found.
    if (owned.Count() > 0) packs = Packs{FindBest(owned, missing)};
    const auto all = StaticData::Current()
                         ->BlackMarketData->Items.Where([](const auto& each) { return IsDust(*each); })
                         .Select(&BlackMarketItem::Id);
    const UserRef offer(user, OfferPacksHelper::GetFilteredOfferWithBmi(user, all));
    const bool isGift = user.Promotions().GetFreeRetentionIntersectionItem(all).has_value();
    // Rounded up, so that a lack of 74.5 is shown as 75 and not as 74.
    const auto description =
        Localized("popups-useDustKitPopup-DustKitDescription", static_cast<int64_t>(std::ceil(missing)));
    if (price && missing <= 0) {
        New<UpgradeInventoryItemCmd>(itemId)->Execute();
    } else if (price && packs.Count() > 0) {
        const auto state = New<BuyAndUseItemState>();
        state->Header = Localized("popups-useDustKitPopup-DustKitHeader");
        state->Description = description;
        state->Items = packs;
        state->Use = [itemId](const auto& pack) {
            // One pack may not be enough: if 700 is missing and the largest owned pack has 500,
            // the next call finds 200 still missing and offers dust again.
            New<ActivateBlackMarketItemCmd>(pack->Id, 1)->IfOk([itemId] { UpgradeItem(itemId); })->Execute();
        };
        AppViewModel::Popups()->Open(state);
    } else if (price && (isGift || !offer.IsNull())) {
        Ask(Choice(description, Localized("forms-temporarySkin-toOffer")), [isGift, offer] {
            // The gift comes first, and `offer` may be null in that case.
            if (isGift) return AppViewModel::Forms()->Open(FormType::FreeRetentionPackForm);
            AppViewModel::Forms()->Open(New<BankState>(offer));
        });
    } else {
        AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-formHero_inventoryControlDescription_canNotUpgrade"));
    }
}

}
