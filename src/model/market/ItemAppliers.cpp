#include "base/Number.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/map/UserRaidData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

static constinit Logger Log("ItemApplier");

namespace {

using Item = const BlackMarketItem&;
using Undo = BlackMarketWrapper::Undo;

/// Applies one kind of item. The first element of `Appliers` that matches an item applies it.
struct ItemApplier {
    bool (*IsApplicable)(Item item);
    /// Applies the effects of `count` items together, and returns the undo step.
    Undo (*Apply)(UserEditGuard& user, Item item, int32_t count);
    void (*Validate)(const UserReadGuard& user, Item item, int32_t count) = nullptr;
};

template <auto Part>
bool Has(Item item) {
    return static_cast<bool>(item.*Part);
}

Undo Nothing() {
    return [](UserEditGuard&) {};
}

void Refuse(ErrorCode code, const char* message) { throw ClientLogicException(code, message); }

// Construction blocks.

/// Adds the construction blocks (`ConstructionPoints`) that the items contain, and returns the undo step. The player
/// can own only a limited number of blocks. If there isn't room for all new blocks, adds none of them. The server may
/// then accept only some of the items, and its answer says how many.
Undo AddConstructionPoints(UserEditGuard& user, Item item, int32_t count) {
    const int32_t points = item.ConstructionPointsData->ConstructionPoints * count;
    if (user.Invitation().ConstructionBlocks() + points > InvitationWrapper::GetMaxConstructionBlocks())
        return Nothing();
    const auto addBlocks = [](UserEditGuard& user, int32_t count) {
        ConstructionSteps::AddConstructionBlocks(user, count);
        user.BlackMarket().ItemsChanged.Enqueue();
    };
    addBlocks(user, points);
    return [=](UserEditGuard& user) { addBlocks(user, -points); };
}

// Temporary workers.

using LeavingTimes = List<DateTime> ConstructionData::*;

template <auto Wrapper>
void UpdateWorkers(UserEditGuard& user) {
    (user.*Wrapper)().TryUpdate();
}

// The following functions return the undo step. `listOfTimes` contains the times when the workers leave.
// `updateWorkers` is called after each change.

/// Adds a temporary worker who leaves after `duration`, and returns the undo step. `ConstructionData` has a list of
/// leaving times for each kind of worker. `listOfTimes` is a pointer to the member that contains this list.
Undo AddWorker(UserEditGuard& user, LeavingTimes listOfTimes, TimeSpan duration,
               void (*updateWorkers)(UserEditGuard&)) {
    auto& leavingTimes = (*user.ConstructionData()).*listOfTimes;
    if (!leavingTimes) leavingTimes = List<DateTime>::New();
    const DateTime until = user.Normalization().Time() + duration;
    leavingTimes.Add(until);
    updateWorkers(user);
    return [=](UserEditGuard& user) {
        if (auto& leavingTimes = (*user.ConstructionData()).*listOfTimes) leavingTimes.Remove(until);
        updateWorkers(user);
    };
}

/// Lets the last temporary worker in `listOfTimes` stay longer, and returns the undo step. Does nothing if there is no
/// such worker.
Undo KeepLastWorker(UserEditGuard& user, LeavingTimes listOfTimes, TimeSpan duration,
                    void (*updateWorkers)(UserEditGuard&)) {
    if (((*user.ConstructionData()).*listOfTimes).IsNullOrEmpty()) return Nothing();
    const auto extendLast = [=](UserEditGuard& user, TimeSpan by) {
        if (auto& leavingTimes = (*user.ConstructionData()).*listOfTimes; !leavingTimes.IsNullOrEmpty())
            leavingTimes[leavingTimes.Count() - 1] += by;
        updateWorkers(user);
    };
    extendLast(user, duration);
    return [=](UserEditGuard& user) { extendLast(user, -duration); };
}

/// Adds a temporary worker if there is room for one more (`canAdd`). Otherwise, lets the last worker stay longer if the
/// server's settings allow this (`canProlong`).
Undo AddOrKeepWorker(UserEditGuard& user, LeavingTimes listOfTimes, TimeSpan duration, bool canAdd, bool canProlong,
                     void (*updateWorkers)(UserEditGuard&)) {
    if (canAdd) return AddWorker(user, listOfTimes, duration, updateWorkers);
    return canProlong ? KeepLastWorker(user, listOfTimes, duration, updateWorkers) : Nothing();
}

TimeSpan Times(TimeSpan duration, int32_t count) { return TimeSpan(duration.Ticks() * count); }

const ShopSettings& Shop() { return *Features()->Shop; }

Undo AddConstructionWorker(UserEditGuard& user, Item item, int32_t count) {
    return AddOrKeepWorker(user, &ConstructionData::AdditionalWorkersExpireDateTimes,
                           Times(item.ConstructionWorkersData->Duration, count),
                           !user.Workers().MaxAdditionalWorkersCountReached(),
                           Shop().TemporaryWorkerProlongationEnabled, UpdateWorkers<&UserEditGuard::Workers>);
}
void ValidateConstructionWorker(const UserReadGuard& user, Item, int32_t) {
    if (user.Workers().MaxAdditionalWorkersCountReached() && !Shop().TemporaryWorkerProlongationEnabled)
        Refuse(ErrorCode::BlackMarket_ConstructionWorkersCountReached, "Construction workers count limit reached");
}

Undo AddResearcher(UserEditGuard& user, Item item, int32_t count) {
    return AddOrKeepWorker(user, &ConstructionData::AdditionalResearchersExpireDateTimes,
                           Times(item.ResearcherData->Duration, count),
                           !user.Researchers().MaxAdditionalResearchersCountReached(),
                           Shop().TemporaryResearcherProlongationEnabled, UpdateWorkers<&UserEditGuard::Researchers>);
}
void ValidateResearcher(const UserReadGuard& user, Item, int32_t) {
    if (user.Researchers().MaxAdditionalResearchersCountReached() && !Shop().TemporaryResearcherProlongationEnabled)
        Refuse(ErrorCode::BlackMarket_ResearchersCountReached, "Researchers count limit reached");
}

Undo AddDestroyer(UserEditGuard& user, Item item, int32_t) {
    // A destroyer is a worker who dismantles inventory items. ValidateDestroyer() has already checked that the player
    // can get one more.
    return AddWorker(user, &ConstructionData::AdditionalInventoryDestroyerExpireDateTimes,
                     item.InventoryItemDestroyerData->Duration, UpdateWorkers<&UserEditGuard::InventoryDestroyers>);
}
void ValidateDestroyer(const UserReadGuard& user, Item, int32_t) {
    if (user.InventoryDestroyers().MaxAdditionalDestroyersCountReached())
        Refuse(ErrorCode::BlackMarket_InventoryItemDestroyersCountReached, "Destroyers count limit reached");
}

// Boosts of resources. An item can have a percentage for each resource.

struct Boost {
    BoostTypeId TypeId;
    int32_t Percentage;
};

/// Returns the resources whose production the item increases, and by how many percent. The result is empty for items of
/// other kinds.
List<Boost> MiningBoostsOf(Item item) {
    static constexpr std::pair<BoostTypeId, double Resources::*> AmountsByType[] = {
        {BoostTypeId::ResourcesTitanite, &Resources::Titanite},
        {BoostTypeId::ResourcesUranium, &Resources::Uranium},
        {BoostTypeId::ResourcesMoney, &Resources::Money},
        {BoostTypeId::ResourcesFuturePlasma, &Resources::FuturePlasma},
    };
    auto boosts = List<Boost>::New();
    if (!item.ResourcesBoostData) return boosts;
    for (const auto& [typeId, amount] : AmountsByType)
        // For an item that boosts production, the amounts in `Resources` are percentages.
        if (const double percent = (*item.ResourcesBoostData->Resources).*amount; percent > 0)
            boosts.Add({typeId, ToInt32(percent)});
    return boosts;
}

void ValidateBoost(const UserReadGuard& user, Boost boost, double seconds, std::optional<BoostSource> source) {
    if (!user.ConstructionData()->ValidateBoostActivation(user.Normalization().Time(), boost.TypeId, boost.Percentage,
                                                          TimeSpan::FromSeconds(seconds), source,
                                                          BoostBehaviourType::Prolong))
        Refuse(ErrorCode::BlackMarket_ResourceBoostLimitReached, "Resource boost limit reached");
}

/// Adds the boost, or extends a running boost.
void AddBoost(UserEditGuard& user, Boost boost, double seconds) {
    user.ConstructionData()->AddOrProlongBoost(user.Normalization().Time(), boost.TypeId, boost.Percentage,
                                               TimeSpan::FromSeconds(seconds), BoostSource::BlackMarketItem,
                                               BoostBehaviourType::Prolong);
}

/// Returns a copy of the list with copies of all boosts. Returns an empty list if `boosts` is null.
template <class T>
List<Ref<T>> Copy(const List<Ref<T>>& boosts) {
    return boosts ? boosts.Select([](const auto& boost) { return boost->Clone(); }) : List<Ref<T>>::New();
}

/// Raises the production of the player's mines for some time. Returns the undo step. Doesn't need `count`, because the
/// player uses such items one at a time.
Undo BoostMining(UserEditGuard& user, Item item, int32_t /*count*/) {
    const auto oldBoosts = Copy(user.ConstructionData()->ResourceMiningBoosts);
    for (const auto& boost : MiningBoostsOf(item)) AddBoost(user, boost, item.ResourcesBoostData->DurationSeconds);
    user.Effect().MarkAsDirtyAdditionalEffects();  // boosts count as effects too
    return [oldBoosts](UserEditGuard& user) {
        user.ConstructionData()->UpdateResourceMiningBoosts(oldBoosts);
        user.Effect().MarkAsDirtyAdditionalEffects();
    };
}
void ValidateMining(const UserReadGuard& user, Item item, int32_t) {
    for (const auto& boost : MiningBoostsOf(item))
        ValidateBoost(user, boost, item.ResourcesBoostData->DurationSeconds, std::nullopt);
}

Boost UpkeepBoostOf(Item item) {
    return {BoostTypeId::ResourcesConsumptionMoney, ToInt32(item.ResourceConsumptionData->Resources->Money)};
}

/// Lowers the upkeep for some time, which is the money that the player's troops cost. Returns the undo step. Doesn't
/// need `count`, because the player uses such items one at a time.
Undo LowerUpkeep(UserEditGuard& user, Item item, int32_t /*count*/) {
    const auto oldBoosts = Copy(user.ConstructionData()->ResourceConsumptionBonusBoosts);
    if (const auto boost = UpkeepBoostOf(item); boost.Percentage > 0)
        AddBoost(user, boost, item.ResourceConsumptionData->DurationSeconds);
    user.Effect().MarkAsDirtyAdditionalEffects();  // boosts count as effects too
    return [oldBoosts](UserEditGuard& user) {
        user.ConstructionData()->UpdateResourceConsumptionBoosts(oldBoosts);
        user.Effect().MarkAsDirtyAdditionalEffects();
    };
}
void ValidateUpkeep(const UserReadGuard& user, Item item, int32_t) {
    if (item.ResourceConsumptionData->Resources->Money <= 0)
        Refuse(ErrorCode::BlackMarket_CannotActivateBoughtItem, "Unknown item type");
    ValidateBoost(user, UpkeepBoostOf(item), item.ResourceConsumptionData->DurationSeconds,
                  BoostSource::BlackMarketItem);
}

// Rewards.

Undo AddResources(UserEditGuard& user, Item item, int32_t count) {
    const auto resources = Resources::Scale(*item.ResourcesData->Resources, count);
    user.Resources().Add(*resources);
    return [resources](UserEditGuard& user) { user.Resources().Subtract(*resources); };
}

Undo GivePrize(UserEditGuard& user, const Ref<const UserPrize>& prize) {
    return [prize, state = user.Shop().GivePrize(*prize)](UserEditGuard& user) {
        user.Shop().UndoGivePrize(*state, *prize);
    };
}

Ref<const UserPrize> PrizeOfPack(Item item) {
    const auto& packs = StaticData::Current()->BlackMarketData->StaticBonusPacks;
    return packs ? packs.GetValueOrDefault(item.Id) : nullptr;
}

Undo GiveBonusPack(UserEditGuard& user, Item item, int32_t count) {
    if (const auto prize = PrizeOfPack(item)) return GivePrize(user, prize->Scale(count));
    Log.Warn("No such bonus pack");
    return Nothing();
}
void ValidateBonusPack(const UserReadGuard&, Item item, int32_t) {
    if (!PrizeOfPack(item)) throw ClientLogicException("No such fixed bonus pack");
}

Undo GiveBluelightPack(UserEditGuard& user, Item item, int32_t) {
    return GivePrize(user, item.BluelightBonusData->Prize);
}
void ValidateBluelightPack(const UserReadGuard&, Item item, int32_t) {
    if (!item.BluelightBonusData->Prize) throw ClientLogicException(Format("Invalid bonus pack {0}", item.Id));
}

Undo AddVipTime(UserEditGuard& user, Item item, int32_t) {
    return [state = user.Vip().ActivateOrProlongVipStateItem(item), item = Ref(&item)](UserEditGuard& user) {
        user.Vip().UndoActivateOrProlongVipStateItem(*state, *item);
    };
}
void ValidateVipTime(const UserReadGuard& user, Item, int32_t) {
    if (user.Vip().VipLevel() == 0 || user.Experience().Level() < Features()->Vip->RequiredUserLevel)
        Refuse(ErrorCode::BlackMarket_CannotActivateBoughtItem, "Cannot activate item");
}

Undo AddVipPoints(UserEditGuard& user, Item item, int32_t count) {
    const int32_t points = item.VipPointsData->Points * count;
    return [points, state = user.Vip().AddPoints(points)](UserEditGuard& user) {
        user.Vip().UndoAddPoints(*state, points);
    };
}

Undo AddRaids(UserEditGuard& user, Item, int32_t) {
    const auto raids = user.RawGameData()->RaidData;
    if (!raids) return Nothing();
    ++raids->TodayBonusRefreshesCount;
    return [raids](UserEditGuard&) { --raids->TodayBonusRefreshesCount; };
}
void ValidateRaids(const UserReadGuard&, Item item, int32_t) {
    if (item.RaidLocationsBonusData.IsNullOrEmpty())
        Refuse(ErrorCode::BlackMarket_CannotActivateBoughtItem, "Cannot activate boost with no context");
}

/// Adds screws, with which the player repairs outposts, and returns the undo step. Screws that don't fit into the
/// storage are lost, but they still count for quests.
Undo AddScrews(UserEditGuard& user, Item item, int32_t count) {
    const double screws = item.ExternalBuildingPrizeData->Screws * count;
    const double addedScrews = user.ExternalBuildings().AddScrews(screws, /*tryCompletePeriodicQuests=*/true);
    return [=](UserEditGuard& user) {
        user.ExternalBuildings().SubtractScrews(addedScrews);
        ExternalBuildingsWrapper::CountCollectedScrews(user, -screws);
    };
}

/// Lets the player build more outposts (`ExternalSlots`) on the map, and returns the undo step.
Undo AddExternalSlots(UserEditGuard& user, Item item, int32_t count) {
    const auto addSlots = [](UserEditGuard& user, int32_t slots) {
        auto& buildings = user.ExternalBuildings();
        buildings.SetItemAdditionalSlotsCount(buildings.GetItemAdditionalSlotsCount() + slots);
        buildings.OnChanged.Enqueue();
    };
    const int32_t slots = item.AdditionalExternalSlotsData->Count * count;
    addSlots(user, slots);
    return [=](UserEditGuard& user) { addSlots(user, -slots); };
}
void ValidateExternalSlots(const UserReadGuard& user, Item item, int32_t count) {
    if (!user.ExternalBuildings().IsExternalSlotsAvailable())
        Refuse(ErrorCode::ExternalSlot_UserLowLevel, "User level is too low for activating additional slot");
    if (user.ExternalBuildings().GetItemAdditionalSlotsCount() + item.AdditionalExternalSlotsData->Count * count >
        Features()->ExternalSlots->AdditionalSlotsCountLimit)
        Refuse(ErrorCode::ExternalSlot_AdditionalSlotsLimitReached, "Additional external slots count limit reached");
}

/// Adds points with which the player can improve troops, and returns the undo step. Doesn't need `count`, because the
/// player uses such items one at a time.
Undo AddLevelUpPoints(UserEditGuard& user, Item item, int32_t /*count*/) {
    const int32_t points = item.LevelUpPointsData->LevelUpPoints;
    user.TroopsLevels().AddLevelUpPoints(points);
    user.TroopsLevels().OnChanged.Enqueue();
    return [points](UserEditGuard& user) {
        user.TroopsLevels().RemoveLevelUpPoints(points);
        user.TroopsLevels().OnChanged.Enqueue();
    };
}

Undo AddDust(UserEditGuard& user, Item item, int32_t count) {
    const double amount = item.DustBonusData->Amount * count;
    user.Inventory().AddDust(amount);
    return [amount](UserEditGuard& user) { user.Inventory().AddDust(-amount); };
}

Undo AddSkin(UserEditGuard& user, Item item, int32_t count) {
    user.Sector().AddTemporarySkin(item.TemporarySkinData, count);
    return [id = item.TemporarySkinData->SkinTemplateId, count](UserEditGuard& user) {
        user.Sector().RemoveTemporarySkin(id, count);
    };
}

Undo RefillGeneralsEnergy(UserEditGuard& user, Item, int32_t) {
    auto& monsters = user.Generals().Monsters();
    const double before = monsters.EnergyPoints();
    monsters.SetEnergyPoints(StaticData::Current()->MonsterData->MaxEnergyPoints);
    return [before](UserEditGuard& user) { user.Generals().Monsters().SetEnergyPoints(before); };
}

/// Changes nothing, because only the server knows this month's prize. The prize comes with the server's answer.
Undo AskForSubscriptionBonus(UserEditGuard&, Item, int32_t) { return Nothing(); }
void ValidateSubscriptionBonus(const UserReadGuard& user, Item item, int32_t) {
    if (!user.BlackMarket().HasItems(item.Id))
        throw ClientLogicException(Format("User has no items of type {0}.", item.Id));
    if (!user.Subscriptions().IsActive())
        throw ClientLogicException("Cannot activate subscription bonus without active subscription.");
}

constexpr ItemApplier Appliers[] = {
    {Has<&BlackMarketItem::ConstructionPointsData>, AddConstructionPoints},
    {Has<&BlackMarketItem::ConstructionWorkersData>, AddConstructionWorker, ValidateConstructionWorker},
    {Has<&BlackMarketItem::ResourceConsumptionData>, LowerUpkeep, ValidateUpkeep},
    {Has<&BlackMarketItem::ResourcesData>, AddResources},
    {Has<&BlackMarketItem::ResourcesBoostData>, BoostMining, ValidateMining},
    {Has<&BlackMarketItem::StaticBonusPackData>, GiveBonusPack, ValidateBonusPack},
    {Has<&BlackMarketItem::VipActivatorData>, AddVipTime, ValidateVipTime},
    {Has<&BlackMarketItem::VipPointsData>, AddVipPoints},
    {Has<&BlackMarketItem::BluelightBonusData>, GiveBluelightPack, ValidateBluelightPack},
    {Has<&BlackMarketItem::RaidLocationsBonusData>, AddRaids, ValidateRaids},
    {Has<&BlackMarketItem::ResearcherData>, AddResearcher, ValidateResearcher},
    {Has<&BlackMarketItem::InventoryItemDestroyerData>, AddDestroyer, ValidateDestroyer},
    {Has<&BlackMarketItem::ExternalBuildingPrizeData>, AddScrews},
    {Has<&BlackMarketItem::AdditionalExternalSlotsData>, AddExternalSlots, ValidateExternalSlots},
    {Has<&BlackMarketItem::LevelUpPointsData>, AddLevelUpPoints},
    {Has<&BlackMarketItem::DustBonusData>, AddDust},
    {Has<&BlackMarketItem::TemporarySkinData>, AddSkin},
    {Has<&BlackMarketItem::GeneralsEnergyRefillData>, RefillGeneralsEnergy},
    {Has<&BlackMarketItem::SubscriptionBonusData>, AskForSubscriptionBonus, ValidateSubscriptionBonus},
};

}

void BlackMarketWrapper::ValidateItem(const BlackMarketItem& item, int32_t count) const {
    for (const auto& applier : Appliers)
        if (applier.Validate && applier.IsApplicable(item)) applier.Validate(*UserReadGuard::Current(), item, count);
}

BlackMarketWrapper::Undo BlackMarketWrapper::ActivateItem(const BlackMarketItem& item, int32_t count) {
    for (const auto& applier : Appliers)
        if (applier.IsApplicable(item)) return applier.Apply(*UserEditGuard::Current(), item, count);
    return nullptr;
}

BoostTypeId BlackMarketWrapper::GetBoostType(const BlackMarketItem& item, int32_t* percentage) {
    const auto boosts = MiningBoostsOf(item);
    if (boosts.Count() == 0) throw ArgumentException("Not a boost of resources");
    if (percentage) *percentage = boosts.First().Percentage;
    return boosts.First().TypeId;
}

}
