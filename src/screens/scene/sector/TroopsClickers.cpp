#include "screens/scene/sector/TroopsClickers.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TroopsGroupId.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/TroopsCommands.h"
#include "model/heroes/HospitalCommands.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/LossesType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/TroopsLevelWrapper.h"
#include "model/sector/TroopsTierObjLevelInfo.h"
#include "model/sector/TroopsTypeId.h"
#include "model/sector/UserTroopsData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

// Training.

struct TrainingPlace {
    int32_t buildingTypeId;
    UnitShopTab tab;
    // The groups of troops that are trained in this building.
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

/// Returns how many troops of the order are ready. They can be collected before the whole order is done.
static int64_t ReadyOf(const TroopsOrder& order) { return order.TotalCount - order.PendingCount; }

void TrainingClicker::Show(const UserReadGuard& user, const SceneObject&) {
    const auto& factory = user.Troops().Factory();
    const bool oneByOne = TroopsFactoryWrapperReadOnly::AreTroopsClaimed();
    auto orders = List<Ref<TroopsOrder>>::New();
    Ref<TroopsOrder> done;
    bool canTrain = false;
    for (auto group = static_cast<int32_t>(_place.first); group <= static_cast<int32_t>(_place.last) && !done;
         ++group) {
        const auto first = factory.GetFirstOrder(group);
        if (!first && !factory.IsOrderEnabled(group)) continue;
        canTrain = true;
        if (!oneByOne)
            done = factory.GetCompleteOrder(group);
        else if (first && first->PendingCount == 0)
            done = first;
        if (first) orders.Add(first);
    }
    auto order = done;
    if (!order && oneByOne)
        order =
            factory.GetOrderWithMinimalTotalTimeLeft(orders.Where([](const auto& each) { return ReadyOf(*each) > 0; }));
    if (!order) order = factory.GetOrderWithMinimalTotalTimeLeft(orders);
    _order.Set(user, order);
    ClickerVisibility.Set(canTrain);
    UnitType.Set(order ? order->TypeId : 0);
    FreeQueueIcon.Set(order ? -1 : static_cast<int32_t>(_place.tab));
    Done.Set(done != nullptr);
    if (done || !order)
        ShowProgress({}, {});
    else
        ShowProgress(factory.GetOrderTotalProgress(order), factory.GetOrderTotalTimeLeft(order, false));
    ClickerCount.Set(oneByOne && order && ReadyOf(*order) > 0 ? vantrel::ToString(ReadyOf(*order)) : String(""));
}

/// Moves the trained troops to the army, or opens the shop if none are ready.
void TrainingClicker::OnClickClicker() {
    if (!Done && String::IsNullOrEmpty(ClickerCount)) {
        const auto tab = IsLoading ? UnitShopTab::Queue : _place.tab;
        return AppViewModel::Forms()->Open(FormType::UnitShopForm, FormNavigation::OpenTab(static_cast<int32_t>(tab)));
    }
    int64_t count = 0;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto& order = _order.Get(user);
        if (!order) return;
        count = TroopsFactoryWrapperReadOnly::AreTroopsClaimed() ? ReadyOf(*order) : order->TotalCount;
    }
    ClickerAnimationTrigger.Set(false);
    Do(New<ClaimTroopsPackCmd>(_order), [this, count] {
        ClickerTextValue.SetFormat("+{0}", FormatHelper::Amount(count));
        ClickerAnimationTrigger.Set(true);
    });
}

// The wounded.

static Ref<TroopsHealing> FirstHealing(const UserReadGuard& user) {
    const auto& healing = user.Troops().Healing();
    return healing ? healing.FirstOrDefault() : nullptr;
}

/// Returns true if the troops are healed and wait to be collected.
static bool IsHealed(const Ref<TroopsHealing>& healing) {
    const auto left = healing && healing->ConstructionInfo ? healing->ConstructionInfo->LeftTime() : std::nullopt;
    return left && *left <= TimeSpan();
}

/// Returns true if the hospital is built and the player has reached its level.
static bool CanHeal(const UserReadGuard& user) {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdHospital);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    const auto hospital = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdHospital, 0);
    return sale && hospital && hospital->IsBuilt() && user.Experience().Level() >= sale->RequiredUserLevel;
}

void HospitalClicker::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Resurrection().OnLossesChanged);
    Subscriber.Enable(user.Subscriptions().OnStatusChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
}

/// Shows how many troops wait in the hospital, and how far the current healing is.
void HospitalClicker::Show(const UserReadGuard& user, const SceneObject&) {
    const auto& losses = user.Resurrection();
    const auto healing = FirstHealing(user);
    auto count = losses.GetTotalTroopsLossesCount();
    // Some of the losses are revived only for subscribers.
    if (!user.Subscriptions().IsActive())
        count -= losses.GetLossesByType(LossesType::PvPSubscription)->GetAllTroopsCount();
    ShowCount(count);
    CounterIndicatorVisibility.Set(CounterIndicatorValue > 0);
    constexpr int32_t ForFree = 5;
    if (!losses.IsEmpty(LossesType::Free)) CounterIconIndex.Set(ForFree);
    ClickerVisibility.Set(CanHeal(user) &&
                          (healing || !losses.IsEmpty(LossesType::Free) || !losses.IsEmpty(LossesType::Paid)));
    Done.Set(IsHealed(healing));
    if (Done || !healing || !healing->ConstructionInfo)
        ShowProgress({}, {});
    else
        ShowProgress(healing->ConstructionInfo->Progress(), healing->ConstructionInfo->LeftTime());
}

/// Moves the healed troops to the army, or opens the hospital if none are ready.
void HospitalClicker::OnClickClicker() {
    const auto healed = [] {
        const auto healing = FirstHealing(AppModel::ReadUserOrUseCurrent());
        return IsHealed(healing) ? std::optional(healing->Id) : std::nullopt;
    }();
    if (healed)
        Do(New<EndHealingCmd>(*healed));
    else
        AppViewModel::Forms()->Open(FormType::HospitalForm);
}

// Ranks.

void TroopsTierClicker::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.TroopsLevels().OnChanged); }

/// Shows that this building raises the rank of troops, or could do so now.
void TroopsTierClicker::Show(const UserReadGuard& user, const SceneObject& building) {
    const auto& levels = user.TroopsLevels();
    const auto troops = Features()->TroopsLevels->Enabled ? levels.GetAffectedTroops(building, false) : nullptr;
    Ref<ConstructionObjInfo> work;
    int32_t workedOn = 0;
    bool hasPoints = false, canUpgrade = false;
    if (troops)
        for (const int32_t typeId : troops) {
            const auto tier = levels.GetLevelInfoByTroopsId(typeId);
            if (tier && tier->UnappliedPoints != 0) hasPoints = true;
            if (levels.IsTroopUpdateInProgress(tier)) {
                work = tier->ConstructionInfo;
                workedOn = typeId;
            } else if (levels.IsTroopCanUpgradeRightNow((tier ? tier->Level() : 1) + 1, typeId)) {
                canUpgrade = true;
            }
        }
    Done.Set(hasPoints || (canUpgrade && !work));
    ClickerVisibility.Set(Done || work);
    ShowTroops(Done ? 0 : workedOn);
    if (Done || !work)
        ShowProgress({}, {});
    else
        ShowProgress(work->Progress(), work->LeftTime());
}

void TroopsTierClicker::OnClickClicker() {
    AppViewModel::Forms()->Open(FormType::BattleExpForm, New<BattleExpState>(Building()));
}

// Traps.

void TrapsClicker::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}

/// Shows the progress of new traps, until the base has as many as allowed.
void TrapsClicker::Show(const UserReadGuard& user, const SceneObject&) {
    using enum TroopsTypeId;
    if (!Features()->Unit->SectorTrapsEnabled) return;
    const auto& troops = user.Troops();
    int64_t most = 0;
    const auto add = [&](std::initializer_list<TroopsTypeId> types) {
        for (const auto type : types) most += troops.GetTroopsLimit(static_cast<int32_t>(type));
    };
    add({UniversalTrap1, InfantryTrap1, ArmoredTrap1, ArtilleryTrap1, AirTrap1});
    if (user.Technologies().HasActiveTechnology(static_cast<int32_t>(TechnologyTypeId::TechOpenTrapsMark2), 1))
        add({UniversalTrap2, InfantryTrap2, ArmoredTrap2, ArtilleryTrap2, AirTrap2});
    const auto& traps = troops.GetTraps();
    const bool isFull = (traps ? traps->Capacity() : 0) == most;
    const auto order = isFull ? nullptr : troops.Factory().GetFirstOrder(static_cast<int32_t>(TroopsGroupId::Traps));
    ClickerVisibility.Set(!isFull);
    ShowTroops(order ? order->TypeId : 0);
    if (order)
        ShowProgress(troops.Factory().GetOrderTotalProgress(order),
                     troops.Factory().GetOrderTotalTimeLeft(order, false));
    else
        ShowProgress({}, {});
}

void TrapsClicker::OnClickClicker() {
    AppViewModel::Forms()->Open(
        FormType::DefenseCenterForm,
        New<DefenseCenterState>(IsLoading ? DefenseCenterTab::Queues : DefenseCenterTab::Traps));
}

}
