/*
 * Answers how many worker places of a kind there are and which market items add more, and runs the
 * purchase and upgrade of workers. Every question goes through one lookup that maps the worker
 * type to its wrapper, so the rest of the code need not tell the kinds apart. The buying methods
 * first collect what they need under a read guard, let the guard go, and only then start a
 * purchase, a command or a form. Commands that cost something run from a confirmation callback.
 */
#include "screens/rules/ConstructionWorkerHelper.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExtensionCommands.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "screens/forms/BankStates.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/OfferPacksHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

// The result refers to a wrapper obtained from user, so use it only while that guard is held. A
// new worker type needs a case here, or every method that comes through this lookup will throw for
// it.
const BaseWorkerWrapper& ConstructionWorkerHelper::WorkersOf(const UserReadGuard& user, WorkerTypes type) {
    switch (type) {
        case WorkerTypes::BuildWorker: return user.Workers();
        case WorkerTypes::ResearchWorker: return user.Researchers();
        case WorkerTypes::DestroyWorker: return user.InventoryDestroyers();
    }
    throw ArgumentException("Invalid worker TypeId!");
}

// Places are zero-based indices: a MaxCount of 3 gives 0, 1, 2, and 0 gives an empty list.
List<int32_t> ConstructionWorkerHelper::GetPlaces(const UserReadGuard& user, WorkerTypes type) {
    auto places = List<int32_t>::New();
    for (int32_t i = 0; i < WorkersOf(user, type).MaxCount(); ++i) places.Add(i);
    return places;
}

// Ids without an entry in the static data are skipped. The order of the ids is kept, and
// BuyAdditionalWorker relies on it when it takes the first match.
List<Ref<const BlackMarketItem>> ConstructionWorkerHelper::GetAdditionalWorkers(const UserReadGuard& user, WorkerTypes type) {
    auto items = List<Ref<const BlackMarketItem>>::New();
    for (const auto id : WorkersOf(user, type).AdditionalWorkerIds())
        if (const auto item = StaticData::Current()->BlackMarketData->GetType(id)) items.Add(item);
    return items;
}

// Counts pieces, not kinds: two of one item and one of another make 3.
int32_t ConstructionWorkerHelper::GetItemsCount(const UserReadGuard& user, WorkerTypes type) {
    return GetAdditionalWorkers(user, type).Sum([&](const auto& item) { return user.BlackMarket().GetItemsCount(item->Id); });
}

// The price must not be null, as it is cloned here; the purchase gets its own copy and the
// caller's const price stays untouched. onOk holds the real action, so nothing is sent before the
// player agrees.
static void Ask(const Ref<const Resources>& price, const char* question, Action<> onOk) {
    const auto texts = Localizer::Instance();
    MiniBankHelper::ValidatePurchase({.Price = price->Clone(),
                                      .OnOkCallback = std::move(onOk),
                                      .DescriptionText = texts->Localize(question),
                                      .ButtonText = texts->Localize("popups-purchaseConformationPopup-button-confirm"),
                                      .ForceConfirmGoldMoney = true});
}

void ConstructionWorkerHelper::BuyWorker(WorkerTypes type) {
    // Only builders stay.
    const auto price = type == WorkerTypes::BuildWorker ? AppModel::ReadUserOrUseCurrent().Workers().GetWorkerNextPrice() : nullptr;
    // Reached with no price for the other worker types, and for builders when the wrapper has no
    // next price to give.
    if (!price) return BuyAdditionalWorker(type);
    Ask(price, "forms-buildingShop-workers_buyAlert", [] { New<BuyConstructionWorkerCmd>()->BlockUi()->Execute(); });
}

// Tries the cheapest way for the player first: use an item already owned, then buy and use one
// that is for sale, then show an offer containing one of the items. If none exists, nothing
// happens.
void ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes type) {
    Ref<const BlackMarketItem> owned, sold;
    UserRef<UserPromotionOffer> offer;
    {
        // The guard ends with this block; the three results are declared outside it so that they
        // outlive it.
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto items = GetAdditionalWorkers(user, type);
        owned = items.FirstOrDefault([&](const auto& item) { return user.BlackMarket().HasItems(item->Id); });
        sold = items.FirstOrDefault([](const auto& item) { return item->HasPrice() && item->CanBePurchased(); });
        offer.Set(user, OfferPacksHelper::GetFilteredOfferWithBmi(user, items.Select(&BlackMarketItem::Id)));
    }
    if (owned) return ItemPurchase::Use(owned);
    if (sold) return ItemPurchase::BuyAndUse(sold);
    if (!offer.IsNull()) AppViewModel::Forms()->Open(FormType::BankForm, New<BankState>(offer));
}

// Returns the lowest matching position in the worker list, not an id, or -1 when upgrades are
// unavailable, the limit is reached or no worker fits. If worker 0 is busy, 1 is upgraded and 2 is
// ready and permanent, the result is 2.
int32_t ConstructionWorkerHelper::GetUpgradableWorker(const UserReadGuard& user) {
    if (!user.FutureCity().FutureCityAvailable() || user.Workers().MaxWorkersUpgradeCountReached()) return -1;
    const auto& workers = user.Workers().Workers();
    for (int32_t i = 0; i < workers.Count(); ++i)
        if (workers[i]->State == WorkerState::Ready && !workers[i]->IsUpgraded && !workers[i]->IsTemporary()) return i;
    return -1;
}

void ConstructionWorkerHelper::UpgradeWorker() {
    Ref<const Resources> price;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto index = GetUpgradableWorker(user);
        if (index < 0) return;
        // The index serves to make sure there is a candidate and to read its price; the command
        // below is created without it.
        price = user.Workers().Workers()[index]->Price;
    }
    const Action<> upgrade = [] { New<UpgradeConstructionWorkerCmd>()->BlockUi()->Execute(); };
    // A missing or empty price skips the confirmation, since there is nothing to pay.
    if (price && !price->IsEmpty())
        Ask(price, "forms-buildingShop-workers_convertAlert", upgrade);
    else
        upgrade();
}

}
