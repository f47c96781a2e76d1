#include "screens/scene/sector/TroopsClickers.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/HospitalCommands.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

// Training.

/// A building that trains troops.
struct TrainingPlace {
    int32_t buildingTypeId;
    UnitShopTab tab;
    // The building trains all groups of troops from `first` to `last`.
    TroopsGroupId first, last;
};
static constexpr TrainingPlace TrainingPlaces[] = {
    {BuildingTypeId::BuildingIdBarracks, UnitShopTab::Infantry, TroopsGroupId::Infantry, TroopsGroupId::Infantry2},
    {BuildingTypeId::BuildingIdMotorizedInfantryFactory, UnitShopTab::Armoured, TroopsGroupId::Armoured,
     TroopsGroupId::Armoured},
    {BuildingTypeId::BuildingIdArtillerySystemsCenter, UnitShopTab::Artillery, TroopsGroupId::Artillery,
     TroopsGroupId::Artillery},
    {BuildingTypeId::BuildingIdAirbase, UnitShopTab::Aerospace, TroopsGroupId::Aerospace, TroopsGroupId::Aerospace},
    {BuildingTypeId::FutureBarracks, UnitShopTab::Queue, TroopsGroupId::FutureUnits1, TroopsGroupId::FutureUnits1}};

Ref<TrainingClicker> TrainingClicker::TryMake(int32_t buildingTypeId) {
    const auto place = std::ranges::find(TrainingPlaces, buildingTypeId, &TrainingPlace::buildingTypeId);
    return place != std::end(TrainingPlaces) ? New<TrainingClicker>(*place) : nullptr;
}

std::optional<UnitShopTab> TrainingClicker::TabOf(int32_t buildingTypeId) {
    const auto place = std::ranges::find(TrainingPlaces, buildingTypeId, &TrainingPlace::buildingTypeId);
    return place != std::end(TrainingPlaces) ? std::optional(place->tab) : std::nullopt;
}

void TrainingClicker::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}

/// Returns how many troops of the order are already trained.
static int64_t GetReadyCount(const TroopsOrder& order) { return order.TotalCount - order.PendingCount; }

namespace {

struct Training {
    /// True if the player can already train at least one group of troops in the building.
    bool CanTrain = false;
    /// The order to show, or null if there is none.
    Ref<TroopsOrder> Order;
    /// True if all troops of `Order` are trained.
    bool IsFinished = false;
};

}

/// Returns whether the player can train troops in the building, and which order the bubble of the building shows. If
/// there are several orders, chooses a finished one. If there is none, chooses an order from which the player can
/// already collect some troops. If there is none either, chooses the order that ends next.
static Training FindTraining(const TroopsFactoryWrapper& factory, const TrainingPlace& place) {
    // `MustClaimTroops` is a setting of the server. If it is on, the player can collect each soldier or vehicle as soon
    // as it is trained. If it is off, the player can only collect whole orders.
    const bool canCollectPart = TroopsFactoryWrapper::MustClaimTroops();
    Training training;
    auto running = List<Ref<TroopsOrder>>::New();
    for (auto group = static_cast<int32_t>(place.first); group <= static_cast<int32_t>(place.last); ++group) {
        const auto first = factory.GetFirstOrder(group);
        if (!first && !factory.IsOrderEnabled(group)) continue;
        training.CanTrain = true;
        Ref<TroopsOrder> finished;
        if (!canCollectPart)
            finished = factory.GetCompleteOrder(group);
        else if (first && first->PendingCount == 0)
            finished = first;
        if (finished) return {.CanTrain = true, .Order = finished, .IsFinished = true};
        if (first) running.Add(first);
    }
    if (canCollectPart)
        training.Order = factory.GetOrderWithMinimalTotalTimeLeft(
            running.Where([](const auto& each) { return GetReadyCount(*each) > 0; }));
    if (!training.Order) training.Order = factory.GetOrderWithMinimalTotalTimeLeft(running);
    return training;
}

/// Shows trained troops that the player can collect, and the progress of the order that `FindTraining` has chosen. If
/// the player can collect each soldier or vehicle separately, this is the progress of the next one. If nothing is being
/// trained, shows that the queue is free.
void TrainingClicker::Show(const UserReadGuard& user, const SceneObject&) {
    const auto& factory = user.Troops().Factory();
    const auto [canTrain, order, isFinished] = FindTraining(factory, _place);
    _order.Set(user, order);
    ClickerVisibility.Set(canTrain);
    UnitType.Set(order ? order->TypeId : 0);
    constexpr int32_t NoFreeQueue = -1;
    FreeQueueIcon.Set(order ? NoFreeQueue : static_cast<int32_t>(_place.tab));
    Done.Set(isFinished);
    const bool canCollectPart = TroopsFactoryWrapper::MustClaimTroops();
    if (isFinished || !order)
        HideProgress();
    else if (canCollectPart)
        ShowProgress(order->ConstructionInfo->Progress(), order->ConstructionInfo->LeftTime());
    else
        ShowProgress(factory.GetOrderTotalProgress(order),
                     factory.GetOrderTotalTimeLeft(order, /*includeWaiting=*/false));
    const bool hasReadyTroops = canCollectPart && order && GetReadyCount(*order) > 0;
    ClickerCount.Set(hasReadyTroops ? vantrel::ToString(GetReadyCount(*order)) : String(""));
}

/// Moves the trained troops to the army. If none are ready, opens the shop for troops, or the queue if some are being
/// trained.
void TrainingClicker::OnClickClicker() {
    const bool areTroopsReady = Done || !String::IsNullOrEmpty(ClickerCount);
    if (!areTroopsReady) {
        const auto tab = IsLoading ? UnitShopTab::Queue : _place.tab;
        return AppViewModel::Forms()->Open(FormType::UnitShopForm, FormNavigation::OpenTab(tab));
    }
    const auto user = AppModel::ReadUser();
    const auto& order = _order.Get(user);
    if (!order) return;
    const bool canCollectPart = TroopsFactoryWrapper::MustClaimTroops();
    const int64_t count = canCollectPart ? GetReadyCount(*order) : order->TotalCount;
    Do(New<ClaimTroopsPackCmd>(_order), [this, count] { ShowCollected(count); });
}

// The wounded.

/// Returns true if the hospital is built and the player has reached the level that the hospital requires.
static bool CanHeal(const UserReadGuard& user) {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdHospital);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    constexpr int32_t AnyLevel = 0;
    const auto hospital = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdHospital, AnyLevel);
    return sale && hospital && hospital->IsBuilt() && user.Experience().Level() >= sale->RequiredUserLevel;
}

void HospitalClicker::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Hospital().OnLossesChanged);
    Subscriber.Enable(user.Subscriptions().OnStatusChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
}

/// In the hospital, the player can bring back troops that were lost in battles. Shows the number of these troops and
/// the progress of the current healing. If troops are already healed, sets `Done`, so that a tap collects them.
void HospitalClicker::Show(const UserReadGuard& user, const SceneObject&) {
    const auto& losses = user.Hospital();
    const auto& groups = user.Troops().Healing();
    const auto healing = groups ? groups.FirstOrDefault() : nullptr;
    auto count = losses.GetTotalTroopsLossesCount();
    // The player needs a subscription to bring back some of the lost troops. Without it, don't count these troops.
    if (!user.Subscriptions().IsActive())
        count -= losses.GetLossesByType(LossesType::PvPSubscription)->GetAllTroopsCount();
    ShowCount(count);
    constexpr int32_t FreeHealingIcon = 5;
    if (!losses.IsEmpty(LossesType::Free)) CounterIconIndex.Set(FreeHealingIcon);
    ClickerVisibility.Set(CanHeal(user) &&
                          (healing || !losses.IsEmpty(LossesType::Free) || !losses.IsEmpty(LossesType::Paid)));
    Done.Set(losses.GetHealedGroup() != nullptr);
    if (Done || !healing || !healing->ConstructionInfo)
        HideProgress();
    else
        ShowProgress(healing->ConstructionInfo->Progress(), healing->ConstructionInfo->LeftTime());
}

/// Moves the healed troops to the army. If none are healed yet, opens the hospital.
void HospitalClicker::OnClickClicker() {
    const auto healed = AppModel::ReadUser().Hospital().GetHealedGroup();
    if (!healed) return AppViewModel::Forms()->Open(FormType::HospitalForm);
    const auto count = healed->Troops->GetAllTroopsCount();
    Do(New<EndHealingCmd>(healed->Id), [this, count] { ShowCollected(count); });
}

// The levels of troops.

void TroopsTierClicker::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.TroopsLevels().OnChanged); }

namespace {

/// Some buildings upgrade troops to a higher level. Types of troops that share a level are called a tier. This struct
/// says what the player can do in such a building now.
struct TroopsUpgrades {
    Ref<ConstructionObjInfo> Running;  // the current upgrade, or null if there is none
    int32_t UpgradedTroopsId = 0;      // the type of the troops in this upgrade
    bool HasUnspentPoints = false;
    bool CanStart = false;  // true if a tier fulfils all requirements of its next level
};

}

/// Finds out whether this building is upgrading a tier of troops, and whether the player can start an upgrade. Each new
/// level also brings points. The player can spend them to improve the attack or the defence of the troops.
static TroopsUpgrades FindUpgrades(const UserReadGuard& user, const SceneObject& building) {
    const auto& levels = user.TroopsLevels();
    const auto troops =
        Features()->TroopsLevels->Enabled ? levels.GetAffectedTroops(building, /*includeMutants=*/false) : nullptr;
    TroopsUpgrades upgrades;
    if (!troops) return upgrades;
    for (const int32_t typeId : troops) {
        const auto tier = levels.GetLevelInfoByTroopsId(typeId);
        if (tier && tier->UnappliedPoints != 0) upgrades.HasUnspentPoints = true;
        if (levels.IsTroopUpdateInProgress(tier)) {
            upgrades.Running = tier->ConstructionInfo;
            upgrades.UpgradedTroopsId = typeId;
        } else {
            const int32_t nextLevel = (tier ? tier->Level() : 1) + 1;  // troops without a record have level 1
            if (levels.IsTroopCanUpgradeRightNow(nextLevel, typeId)) upgrades.CanStart = true;
        }
    }
    return upgrades;
}

/// Shows the progress while the building upgrades troops. If the player can start an upgrade or spend points, sets
/// `Done` instead. The bubble then has a mark, because it needs the player.
void TroopsTierClicker::Show(const UserReadGuard& user, const SceneObject& building) {
    const auto upgrades = FindUpgrades(user, building);
    Done.Set(upgrades.HasUnspentPoints || (upgrades.CanStart && !upgrades.Running));
    ClickerVisibility.Set(Done || upgrades.Running);
    ShowTroops(Done ? 0 : upgrades.UpgradedTroopsId);
    if (Done || !upgrades.Running)
        HideProgress();
    else
        ShowProgress(upgrades.Running->Progress(), upgrades.Running->LeftTime());
}

void TroopsTierClicker::OnClickClicker() { AppViewModel::Forms()->Open(New<BattleExpState>(Building())); }

// Traps.

void TrapsClicker::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}

/// Returns how many traps the base can have. This is the sum of the limits for all types of traps that the player can
/// produce. Types with a 2 in their name require a technology.
static int64_t GetTrapsLimit(const UserReadGuard& user) {
    using enum TroopsTypeId;
    int64_t limit = 0;
    const auto addLimits = [&](std::initializer_list<TroopsTypeId> types) {
        for (const auto type : types) limit += user.Troops().GetTroopsLimit(static_cast<int32_t>(type));
    };
    addLimits({UniversalTrap1, InfantryTrap1, ArmouredTrap1, ArtilleryTrap1, AirTrap1});
    if (user.Technologies().HasActiveTechnology(static_cast<int32_t>(TechnologyTypeId::TechOpenTrapsMark2)))
        addLimits({UniversalTrap2, InfantryTrap2, ArmouredTrap2, ArtilleryTrap2, AirTrap2});
    return limit;
}

/// Shows the progress of the current order for traps. If there is no order, the bubble reminds the player to produce
/// more traps. It is hidden when the base has as many traps as allowed.
void TrapsClicker::Show(const UserReadGuard& user, const SceneObject& building) {
    if (!Features()->Unit->SectorTrapsEnabled) return;
    const auto& troops = user.Troops();
    const auto& traps = troops.GetTraps();
    const bool isFull = (traps ? traps->Capacity() : 0) == GetTrapsLimit(user);
    const auto order = isFull ? nullptr : troops.Factory().GetFirstOrder(static_cast<int32_t>(TroopsGroupId::Traps));
    ClickerVisibility.Set(building.IsBuilt() && !isFull);
    ShowTroops(order ? order->TypeId : 0);
    if (order)
        ShowProgress(troops.Factory().GetOrderTotalProgress(order),
                     troops.Factory().GetOrderTotalTimeLeft(order, /*includeWaiting=*/false));
    else
        HideProgress();
}

void TrapsClicker::OnClickClicker() {
    AppViewModel::Forms()->Open(
        New<DefenseCenterState>(IsLoading ? DefenseCenterTab::Queues : DefenseCenterTab::Traps));
}

}
