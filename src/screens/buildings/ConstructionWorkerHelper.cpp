/*
 * Finds out how the player can get one more builder, researcher or item destroyer, and carries out
 * the hire. The questions take a read guard and a worker type, and most of them start from the
 * wrapper that belongs to the type or from the additional worker items it names. `Source` collects
 * the ways to hire a temporary worker, so the checks, the button text and the purchase agree on
 * what is on offer. The hiring methods open their own guard, ask for a confirmation where
 * something is paid, and then run a command. They don't repeat the checks for a free place or for
 * work, so callers should ask `HasAdditionalWorker` or `CanHire` first.
 */
#include "screens/buildings/ConstructionWorkerHelper.h"

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/BuyConstructionWorkerCmd.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/forms/BankStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/ItemPower.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

// The three wrappers share a base class, so the code below can count places and items without
// knowing the type. A value outside the three cases leaves the switch and throws.
const BaseWorkerWrapper& ConstructionWorkerHelper::WorkersOf(const UserReadGuard& user, WorkerTypes type) {
    switch (type) {
    case WorkerTypes::BuildWorker: return user.Workers();
    case WorkerTypes::ResearchWorker: return user.Researchers();
    case WorkerTypes::DestroyWorker: return user.InventoryDestroyers();
    }
    throw ArgumentException("Invalid worker TypeId!");
}

// Returns one index per place, whether a worker fills it or not. With a `MaxCount` of 3 the list
// is 0, 1, 2.
List<int32_t> ConstructionWorkerHelper::GetPlaces(const UserReadGuard& user, WorkerTypes type) {
    auto places = List<int32_t>::New();
    for (int32_t i = 0; i < WorkersOf(user, type).MaxCount(); ++i) places.Add(i);
    return places;
}

// Keeps the order of `AdditionalWorkerIds`. This order matters, because `Source` takes the first
// item that fits.
List<Ref<const BlackMarketItem>> ConstructionWorkerHelper::GetAdditionalWorkers(const UserReadGuard& user,
                                                                                WorkerTypes type) {
    auto items = List<Ref<const BlackMarketItem>>::New();
    // An id without an entry in the static data is skipped, so the returned items are never null.
    for (const auto id : WorkersOf(user, type).AdditionalWorkerIds())
        if (const auto item = StaticData::Current()->BlackMarketData->GetType(id)) items.Add(item);
    return items;
}

// Tells whether one more temporary worker fits. It doesn't look at whether the player has a way to
// hire one.
bool ConstructionWorkerHelper::HasPlaceForTemporary(const UserReadGuard& user, WorkerTypes type) {
    switch (type) {
    case WorkerTypes::BuildWorker: return !user.Workers().MaxAdditionalWorkersCountReached();
    case WorkerTypes::ResearchWorker:
        // With the double queue, one upgrade and one new research can run at a time. More researchers don't help.
        return !Features()->Technology->TechnologyDoubleQueueEnabled &&
               !user.Researchers().MaxAdditionalResearchersCountReached();
    case WorkerTypes::DestroyWorker: return !user.InventoryDestroyers().MaxAdditionalDestroyersCountReached();
    }
    throw ArgumentException("Invalid worker TypeId!");
}

// Adds up the owned pieces of all items for this type: 2 of one item and 1 of another give 3. Free
// places play no role here, unlike in `GetItemsCount`.
static int32_t CountOwnedItems(const UserReadGuard& user, WorkerTypes type) {
    return ConstructionWorkerHelper::GetAdditionalWorkers(user, type).Sum([&](const auto& item) {
        return user.BlackMarket().GetItemsCount(item->Id);
    });
}

// Counts the items that can be used for a new worker now. A player who owns 3 items but has no
// free place gets 0.
int32_t ConstructionWorkerHelper::GetItemsCount(const UserReadGuard& user, WorkerTypes type) {
    return HasPlaceForTemporary(user, type) ? CountOwnedItems(user, type) : 0;
}

// The dialog gets its own copy of the price, because `price` is shared and const.
static void AskToPay(const Ref<const Resources>& price, const String& question, Action<> onOk) {
    MiniBankHelper::ValidatePurchase({.Price = price->Clone(),
                                      .OnOkCallback = std::move(onOk),
                                      .DescriptionText = question,
                                      .ButtonText = Localized("popups-purchaseConformationPopup-button-confirm"),
                                      .AlwaysAsks = true});
}

/// Some servers limit the number of all builders, permanent and temporary ones together. Returns true if this limit is
/// reached, so that a new permanent builder would replace a temporary one.
static bool WouldReplaceTemporaryWorker(const WorkerWrapper& workers) {
    // All three conditions are needed: the limit is shared, there is a temporary builder to lose,
    // and no place is left.
    return !Features()->Shop->SeparatedConstructionWorkers && workers.GetAdditional().Count() > 0 &&
           workers.MaxAdditionalWorkersCountReached();
}

/// Shows a warning if a permanent builder would replace a temporary one.
void ConstructionWorkerHelper::BuyWorker(WorkerTypes type) {
    Ref<const Resources> price;
    bool replacesTemporaryWorker = false;
    if (type == WorkerTypes::BuildWorker) {  // only builders can be hired permanently
        // The guard lives only in this block, so it is released before a dialog opens or a command
        // runs. `price` and the flag are declared outside because they are needed afterwards.
        const auto user = AppModel::ReadUser();
        price = user.Workers().GetWorkerNextPrice();
        replacesTemporaryWorker = WouldReplaceTemporaryWorker(user.Workers());
    }
    if (!price) return BuyAdditionalWorker(type);  // no permanent worker is for sale
    // Holds the price by value, because the warning below may call this after the method has
    // returned.
    const Action<> buy = [price] {
        AskToPay(price, Localized("forms-buildingShop-workers_buyAlert"),
                 [] { New<BuyConstructionWorkerCmd>()->BlockUi()->Execute(); });
    };
    // Without a warning the price question comes at once. Otherwise the player confirms twice:
    // first the replacement, then the price.
    if (!replacesTemporaryWorker) return buy();
    Ask(Warning(Localized("popups-additioanalWorker-changeWorker")), buy);
}

namespace {

/// The ways to hire a temporary worker: an item that the player owns, an item on the black market, or an offer.
struct Source {
    Ref<const BlackMarketItem> Owned, Sold;
    Ref<UserPromotionOffer> Offer;

    // The three searches are independent, and each result is null if nothing fits. For example, if
    // the first item is for sale and the player owns only the second, `Sold` is the first and
    // `Owned` is the second. The caller decides which one takes precedence.
    Source(const UserReadGuard& user, WorkerTypes type) {
        const auto items = ConstructionWorkerHelper::GetAdditionalWorkers(user, type);
        Owned = items.FirstOrDefault([&](const auto& item) { return user.BlackMarket().HasItems(item->Id); });
        Sold = items.FirstOrDefault([](const auto& item) { return item->HasPrice() && item->CanBePurchased(); });
        Offer = OfferPacksHelper::GetFilteredOfferWithBmi(user, items.Select(&BlackMarketItem::Id));
    }
};

}

// Subscribes to the events that can change the answer of `HasAdditionalWorker`: owned items,
// running offers, and a finished building, since a research center gives researchers work.
void ConstructionWorkerHelper::FollowOffers(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) {
    subscriber.Enable(user.BlackMarket().ItemsChanged);
    subscriber.Enable(user.Promotions().OnChanged);
    subscriber.Enable(user.Sector().OnBuildingFinished);
}

// A temporary worker is offered only if there is something to do: researchers need an active
// research center, and destroyers need at least one item in the inventory.
bool ConstructionWorkerHelper::HasWork(const UserReadGuard& user, WorkerTypes type) {
    switch (type) {
    case WorkerTypes::BuildWorker: return true;
    case WorkerTypes::ResearchWorker:
        return user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdResearchCenter);
    case WorkerTypes::DestroyWorker: return user.Inventory().Items().Count() > 0;
    }
    throw ArgumentException("Invalid worker TypeId!");
}

// With all places taken, a further item can still extend the time of a temporary worker if the
// shop settings allow it. Destroyers have no such setting, so they need a free place. The double
// queue rules out researchers in both checks.
bool ConstructionWorkerHelper::HasPlaceOrCanExtend(const UserReadGuard& user, WorkerTypes type) {
    if (HasPlaceForTemporary(user, type)) return true;
    const auto& shop = *Features()->Shop;
    switch (type) {
    case WorkerTypes::BuildWorker: return shop.TemporaryWorkerProlongationEnabled;
    case WorkerTypes::ResearchWorker:
        return shop.TemporaryResearcherProlongationEnabled && !Features()->Technology->TechnologyDoubleQueueEnabled;
    default: return false;
    }
}

// True can also mean that only an extension is possible. Use `CanHireTemporarily` if a new worker
// is meant.
bool ConstructionWorkerHelper::HasAdditionalWorker(const UserReadGuard& user, WorkerTypes type) {
    if (!HasPlaceOrCanExtend(user, type) || !HasWork(user, type)) return false;
    const Source source(user, type);
    return source.Owned || source.Sold || source.Offer;
}

/// Uses an item that the player owns, and calls `onHired` when the worker is hired.
static void HireWith(const BlackMarketItem& owned, const Action<>& onHired) {
    New<ActivateBlackMarketItemCmd>(owned.Id, /*count=*/1)
        ->BlockUi()
        ->IfOk(onHired)
        ->Execute();
}

/// Asks for a confirmation, buys and uses the item, and calls `onHired` when the worker is hired.
static void BuyAndHireWith(const Ref<const BlackMarketItem>& sold, const Ref<const Resources>& price,
                           const Action<>& onHired) {
    const auto duration = FormatHelper::GetDateTimeString(ItemPower(*sold).Time, DateFormatModes::Full,
                                                          {.LongNames = true, .IgnoreWeeks = true});
    // The callback copies `sold` and `onHired`, as it may run after this function has returned.
    // With `activate` set, the purchase also uses the item, so no `ActivateBlackMarketItemCmd` has
    // to follow.
    AskToPay(price, Localized("forms-buildingShop-workers_hireAlert", LocalizedText::TextOf(sold->Name), duration),
             [=] {
                 New<BuyBlackMarketItemCmd>(sold->Id, /*activate=*/true, /*count=*/1)
                     ->BlockUi()
                     ->IfOk(onHired)
                     ->Execute();
             });
}

/// If the player owns no such item, buys one on the black market.
void ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes type, Action<> onHired) {
    // An owned item comes first, as it costs nothing more, then the black market, then an offer.
    // An offer just opens the bank, so `onHired` isn't called on that path. If there is no way to
    // hire, nothing happens.
    const auto user = AppModel::ReadUser();
    const Source source(user, type);  // finds the ways to hire such a worker
    if (source.Owned) return HireWith(*source.Owned, onHired);
    if (source.Sold) return BuyAndHireWith(source.Sold, user.Shop().GetBlackMarketItemPrice(source.Sold), onHired);
    if (!source.Offer) return;
    const Action<> goBack = [] { AppViewModel::Forms()->OpenPrevious(); };
    AppViewModel::Forms()->Open(New<BankState>(UserRef(user, source.Offer), goBack));
}

/// Returns true if the player can hire one more temporary worker. Extending the time of an existing one doesn't count.
static bool CanHireTemporarily(const UserReadGuard& user, WorkerTypes type) {
    // The place is checked again because `HasAdditionalWorker` also accepts an extension.
    return ConstructionWorkerHelper::HasPlaceForTemporary(user, type) &&
           ConstructionWorkerHelper::HasAdditionalWorker(user, type);
}

bool ConstructionWorkerHelper::CanHire(const UserReadGuard& user, WorkerTypes type) {
    const auto& workers = WorkersOf(user, type);
    // With 5 available workers and a `MaxCount` of 5, neither way of hiring is considered.
    if (workers.AvailableWorkersCount() >= workers.MaxCount()) return false;
    if (CanHireTemporarily(user, type)) return true;
    const bool canHirePermanently = type == WorkerTypes::BuildWorker && workers.GetWorkerNextPrice();
    // Swapping a temporary builder for a permanent one adds no worker, so it doesn't count as
    // hiring here, although `BuyWorker` offers it after a warning.
    return canHirePermanently && !WouldReplaceTemporaryWorker(user.Workers());
}

// Follows the same order as `BuyAdditionalWorker`: owned items are shown with their number, then
// the gold price of the item for sale. `withoutPrice` is used if the item costs less than 1 gold,
// or if there is just an offer or nothing at all.
String ConstructionWorkerHelper::GetHireText(const UserReadGuard& user, WorkerTypes type, const char* withPrice,
                                             const char* withoutPrice) {
    if (const auto owned = CountOwnedItems(user, type); owned > 0) return Localized("actionPanel-hireOwned", owned);
    const Source source(user, type);
    const auto price = source.Sold ? user.Shop().GetBlackMarketItemPrice(source.Sold) : nullptr;
    return price && price->GoldMoney >= 1 ? Localized(withPrice, static_cast<int64_t>(price->GoldMoney))
                                          : Localized(withoutPrice);
}

void ConstructionWorkerHelper::BuyAnyWorker(WorkerTypes type) {
    // The guard is a temporary that ends with this statement, before the hiring methods read the
    // user again.
    const bool canHireTemporarily = CanHireTemporarily(AppModel::ReadUser(), type);
    if (canHireTemporarily)
        BuyAdditionalWorker(type);
    else
        BuyWorker(type);
}

// Returns an index into `Workers()`, or -1 if no upgrade is possible. A busy builder isn't chosen,
// so the result can change as soon as work starts or ends.
int32_t ConstructionWorkerHelper::GetUpgradableWorker(const UserReadGuard& user) {
    if (!user.FutureCity().FutureCityAvailable() || user.Workers().MaxWorkersUpgradeCountReached()) return -1;
    return user.Workers().Workers().FindIndex([](const auto& worker) {
        return worker->State == WorkerState::Ready && !worker->IsUpgraded && !worker->IsTemporary();
    });
}

void ConstructionWorkerHelper::UpgradeWorker() {
    const auto user = AppModel::ReadUser();
    const auto index = GetUpgradableWorker(user);
    if (index < 0) return;
    // The index serves to look up the price and isn't passed to the command.
    const auto price = user.Workers().Workers()[index]->Price;
    const Action<> upgrade = [] { New<UpgradeConstructionWorkerCmd>()->BlockUi()->Execute(); };
    // A missing or empty price means that there is nothing to confirm, so the upgrade starts at
    // once.
    if (price && !price->IsEmpty())
        AskToPay(price, Localized("forms-buildingShop-workers_convertAlert"), upgrade);
    else
        upgrade();
}

}
