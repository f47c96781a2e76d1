#include "screens/scene/sector/SectorBuildingSpecialClickerContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TroopsGroupId.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/TroopsCommands.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/HospitalCommands.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "model/sector/LossesType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/TroopsLevelWrapper.h"
#include "model/sector/TroopsTierObjLevelInfo.h"
#include "model/sector/TroopsTypeId.h"
#include "model/sector/UserTroopsData.h"
#include "platform/social/FacebookManager.h"
#include "platform/social/SocialManager.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/TroopsStates.h"
#include "services/login/AuthManager.h"
#include "services/login/DeviceAuthState.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "services/settings/features/SectorSettings.h"
#include "services/settings/features/ShopSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(SectorBuildingSpecialClickerContext, SectorBuildingUpgradeableContext,
             "Assets.Mobile.ViewModel.MainScene.Sector.SectorBuildingSpecialClickerContext", FIELD(ClickerVisibility),
             FIELD(ClickerIconIndex), FIELD(Done), FIELD(IsLoading), FIELD(ClickerLoadProgress), FIELD(ClickerTimer),
             FIELD(ClickerCount), FIELD(ClickerTextValue), FIELD(ClickerAnimationTrigger),
             FIELD(CounterIndicatorVisibility), FIELD(CounterIndicatorValue),
             FIELD(CounterIconIndex), METHOD(OnClickClicker))
VANTREL_TYPE(SectorBuildingGeneralHeadquartersContext, SectorBuildingUpgradeableContext,
             "Assets.Mobile.ViewModel.MainScene.Sector.SectorBuildingGeneralHeadquartersContext",
             FIELD(ActiveGeneralsElement), FIELD(IsGeneralEnergyClickerNeeds), METHOD(OnClick))

using Type = SpecialClickerType;

static Type ClickerOf(int32_t buildingTypeId) {
    switch (buildingTypeId) {
    case BuildingTypeId::BuildingIdIndustrialRadar: return Type::Radar;
    case BuildingTypeId::BuildingIdSkillPointCenter: return Type::SkillPointCenter;
    case BuildingTypeId::BuildingIdLogisticsCenter: return Type::LogisticCenter;
    case BuildingTypeId::BuildingIdBioreactor: return Type::Altar;
    case BuildingTypeId::BuildingIdResearchCenter: return Type::ResearchCenter;
    case BuildingTypeId::BuildingIdHospital:
    case BuildingTypeId::BuildingIdMainHospital: return Type::Hospital;
    case BuildingTypeId::BuildingIdCommandCenter: return Type::CommandCenter;
    case BuildingTypeId::BuildingIdBunker: return Type::Bunker;
    case BuildingTypeId::BuildingIdBarracks:
    case BuildingTypeId::BuildingIdMotorizedInfantryFactory:
    case BuildingTypeId::BuildingIdArtillerySystemsCenter:
    case BuildingTypeId::BuildingIdAirbase: return Type::Units;
    case BuildingTypeId::BuildingIdConsulate: return Type::Consulate;
    case BuildingTypeId::BuildingLightBarracksBooster:
    case BuildingTypeId::BuildingHeavyBarracksBooster:
    case BuildingTypeId::BuildingTankDepoBooster:
    case BuildingTypeId::BuildingLightAirfieldBooster: return Type::BattleExp;
    case BuildingTypeId::BuildingIdDefenseCenter: return Type::DefenceCenter;
    default: break;
    }
    const auto& gates = BuildingTypeId::BuildingIdsGates;
    return std::ranges::find(gates, buildingTypeId) != gates.end() ? Type::Gate : Type::None;
}

void SectorBuildingSpecialClickerContext::SubscribeBuilding(const UserReadGuard& user,
                                                            const Ref<SceneObject>& building) {
    SectorBuildingUpgradeableContext::SubscribeBuilding(user, building);
    _typeId = building->TypeId;
    _type = ClickerOf(_typeId);
    switch (_type) {
    case Type::Radar: return Subscriber.Enable(user.Raids().LocationsChanged);
    case Type::LogisticCenter:
        Subscriber.Enable(user.Stats().OnFreeGiftsChanged);
        return Subscriber.Enable(AppModel::Social().Facebook->OnLogInOut);
    case Type::ResearchCenter: return Subscriber.Enable(user.Technologies().OnChanged);
    case Type::Hospital:
        Subscriber.Enable(user.Resurrection().OnLossesChanged);
        Subscriber.Enable(user.Troops().OnTroopsChanged);
        Subscriber.Enable(user.Experience().OnLevelChanged);
        return Subscriber.Enable(user.Sector().OnBuildingFinished);
    case Type::CommandCenter:
    case Type::Bunker:
        Subscriber.Enable(user.Troops().OnTroopsChanged);
        Subscriber.Enable(user.Units().OnUnitAdded);
        Subscriber.Enable(user.Units().OnUnitRemoved);
        return Subscriber.Enable(user.Units().OnUnitStateChanged);
    case Type::Gate: return Subscriber.Enable(user.Sector().OnBuildingFinished);
    case Type::Units: return Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    case Type::Consulate:
        Subscriber.Enable(user.Alliance().Help().OnChanged);
        return Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    case Type::BattleExp: return Subscriber.Enable(user.TroopsLevels().OnChanged);
    case Type::DefenceCenter:
        Subscriber.Enable(user.Technologies().OnChanged);
        Subscriber.Enable(user.Troops().OnTroopsChanged);
        return Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    default: break;
    }
}

void SectorBuildingSpecialClickerContext::UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {
    SectorBuildingUpgradeableContext::UpdateDetails(user, building);
    ClickerIconIndex.Set(static_cast<int32_t>(_type));
    CounterIconIndex.Set(static_cast<int32_t>(_type));
    ShowClicker(user, *building);
    if (IsLoading) Subscriber.EnableOnNormalized(user);
}

void SectorBuildingSpecialClickerContext::RefreshOnNormalized(const UserReadGuard& user) {
    SectorBuildingUpgradeableContext::RefreshOnNormalized(user);
    const auto& building = BuildingRef().Get(user);
    if (!building) return;
    ShowClicker(user, *building);
    if (!IsLoading && !InProgress) Subscriber.DisableOnNormalized();
}

static int64_t TroopsOf(const List<Ref<Unit>>& units) {
    return units.Sum([](const auto& unit) {
        const auto& payload = unit->TroopsPayload;
        return payload && payload->Troops ? payload->Troops->Capacity() : 0;
    });
}

void SectorBuildingSpecialClickerContext::ShowClicker(const UserReadGuard& user, const SceneObject& building) {
    switch (_type) {
    case Type::Radar:
        ShowCount(user.Raids().GetActiveRaidLocationsCount());
        return void(CounterIndicatorVisibility.Set(building.IsBuilt()));
    case Type::LogisticCenter: return ShowGifts(user);
    case Type::ResearchCenter:
        return void(ClickerVisibility.Set(!user.Technologies().IsTechnologyInProgress() &&
                                          !user.Technologies().AllTechnologiesResearched()));
    case Type::Hospital: return ShowWounded(user);
    case Type::CommandCenter: {
        const auto &home = user.Troops().Get(), &missiles = user.Troops().GetMissiles();
        const auto guests =
            UnitIs::TroopsPayload && UnitIs::InThisUserSector && UnitIs::Ally && !UnitIs::InExternalSlot();
        return ShowCount((home ? home->Capacity() : 0) + (missiles ? missiles->Capacity() : 0) +
                         TroopsOf(user.Units().Get().Where(guests)));
    }
    case Type::Bunker: return ShowCount(TroopsOf(user.Units().Get().Where(UnitIs::InBunker)));
    case Type::Gate: return ShowCount(user.Sector().GetSectorDefence({}, SceneLayer::Default));
    case Type::Units: return ShowTraining(user);
    case Type::Consulate: return ShowAllianceRequests(user);
    case Type::BattleExp: return ShowTiers(user, building);
    case Type::DefenceCenter: return ShowTraps(user);
    default: break;
    }
}

void SectorBuildingSpecialClickerContext::ShowCount(int64_t count) {
    CounterIndicatorValue.Set(count);
    CounterIndicatorVisibility.Set(true);
}

void SectorBuildingSpecialClickerContext::ShowProgress(std::optional<int32_t> percent, std::optional<TimeSpan> left) {
    IsLoading.Set(percent.has_value());
    ClickerLoadProgress.Set(static_cast<float>(percent.value_or(0)) / 100);
    ClickerTimer.Set(percent && left && left->TotalSeconds() > 1
                         ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Short)
                         : String(""));
}

void SectorBuildingSpecialClickerContext::ShowProgress(const UserReadGuard& user, const Ref<TroopsOrder>& order) {
    const auto& factory = user.Troops().Factory();
    if (order)
        ShowProgress(factory.GetOrderTotalProgress(order), factory.GetOrderTotalTimeLeft(order, false));
    else
        ShowProgress({}, {});
}

// Troops.

namespace {

struct Training {
    int32_t BuildingTypeId;
    UnitShopTab Tab;
    // The groups that are trained there.
    TroopsGroupId First, Last;
};
constexpr Training Trainings[] = {
    {BuildingTypeId::BuildingIdBarracks, UnitShopTab::Infantry, TroopsGroupId::Infantry, TroopsGroupId::Infantry2},
    {BuildingTypeId::BuildingIdMotorizedInfantryFactory, UnitShopTab::Armoured, TroopsGroupId::Armoured,
     TroopsGroupId::Armoured},
    {BuildingTypeId::BuildingIdArtillerySystemsCenter, UnitShopTab::Artillery, TroopsGroupId::Artillery,
     TroopsGroupId::Artillery},
    {BuildingTypeId::BuildingIdAirbase, UnitShopTab::Aerospace, TroopsGroupId::Aerospace, TroopsGroupId::Aerospace}};

const Training& TrainingIn(int32_t typeId) { return *std::ranges::find(Trainings, typeId, &Training::BuildingTypeId); }

/// Troops are taken as they are ready, not with their whole order.
bool AreTakenOneByOne() { return AppModel::Settings().Features()->Shop->ClaimedTroopsOrders2Enabled; }

int64_t ReadyOf(const TroopsOrder& order) { return order.TotalCount - order.PendingCount; }

}

void SectorBuildingSpecialClickerContext::ShowTraining(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    const bool oneByOne = AreTakenOneByOne();
    auto orders = List<Ref<TroopsOrder>>::New();
    Ref<TroopsOrder> done;
    bool canTrain = false;
    const auto& training = TrainingIn(_typeId);
    for (auto group = static_cast<int32_t>(training.First); group <= static_cast<int32_t>(training.Last) && !done;
         ++group) {
        if (!factory.IsOrderEnabled(group)) continue;
        canTrain = true;
        const auto first = factory.GetFirstOrder(group);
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
    Done.Set(done != nullptr);
    ShowProgress(user, done ? nullptr : order);
    ClickerCount.Set(oneByOne && order && ReadyOf(*order) > 0 ? vantrel::ToString(ReadyOf(*order)) : String(""));
}

void SectorBuildingSpecialClickerContext::OnUnitsClick() {
    if (!Done && String::IsNullOrEmpty(ClickerCount)) {
        const auto tab = IsLoading ? UnitShopTab::Queue : TrainingIn(_typeId).Tab;
        return AppViewModel::Forms()->Open(FormType::UnitShopForm, FormNavigation::OpenTab(static_cast<int32_t>(tab)));
    }
    int64_t count = 0;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto& order = _order.Get(user);
        if (!order) return;
        count = AreTakenOneByOne() ? ReadyOf(*order) : order->TotalCount;
    }
    ClickerAnimationTrigger.Set(false);
    New<ClaimTroopsPackCmd>(_order)
        ->IfOk([self = Ref(this), count] {
            self->ClickerTextValue.SetFormat("+{0}", count);
            self->ClickerAnimationTrigger.Set(true);
        })
        ->IfFinished([self = Ref(this)](const auto&) { self->MarkAsDirty(); })
        ->Execute();
}

// Gifts of friends.

void SectorBuildingSpecialClickerContext::ShowGifts(bool isShown, SpecialClickerType picture) {
    ClickerVisibility.Set(isShown);
    if (isShown) ClickerIconIndex.Set(static_cast<int32_t>(picture));
}

void SectorBuildingSpecialClickerContext::ShowGifts(const UserReadGuard& user) {
    const auto& network = *AppModel::Social().Facebook;
    const auto& achievements = user.Stats().Achievements();
    const bool hasPrize = achievements && achievements.Any([](const auto& achievement) {
        return achievement->IsPrizeAvailable && (achievement->TypeId == AchievementTypeId::FriendsRegistered ||
                                                 achievement->TypeId == AchievementTypeId::FriendsReached15);
    });
    if (hasPrize) return ShowGifts(true, Type::LogisticCenter);
    if (!network.IsConnected()) {
        const auto account = AppModel::Auth().GetCurrent();
        return ShowGifts(account && account->FacebookCredentials, Type::FriendsLogin);
    }
    const auto friends = network.Friends();
    const bool hasFriends =
        friends && friends.Any([](const auto& each) { return !String::IsNullOrEmpty(each->SocialId()); });
    if (!hasFriends && network.CheckInvitationDate()) return ShowGifts(true, Type::GiftsToSend);
    const auto& gifts = user.Stats().FreeGifts();
    if (!gifts) return ShowGifts(false, {});
    constexpr int32_t MostADay = 10;
    const bool canTake = gifts->AcceptedToday < MostADay && !gifts->Gifts.IsNullOrEmpty();
    ShowGifts(canTake || (hasFriends && gifts->SentToSocialIdsToday.IsNullOrEmpty()),
              canTake ? Type::LogisticCenter : Type::GiftsToSend);
}

// The alliance.

void SectorBuildingSpecialClickerContext::ShowAllianceRequests(const UserReadGuard& user) {
    using enum AllianceHelpRequestTypeId;
    const auto& alliance = user.Alliance();
    const auto& attacks = *AppModel::Settings().Features()->Unit->CooperativeAttack;
    const auto firstOf =
        [&](std::initializer_list<AllianceHelpRequestTypeId> types) -> std::optional<AllianceHelpRequestTypeId> {
        for (const auto type : types)
            if (alliance.Help().GetAllianceRequestsCount(type) > 0) return type;
        return {};
    };
    const bool canHelp = alliance.Help().IsEnabled();
    _request = canHelp ? firstOf({Buildings, Technologies, InventoryItemPowder, InventoryItemUpgrade}) : std::nullopt;
    if (_request) return void(ClickerVisibility.Set(true));
    const auto rank = alliance.HasAlliance() ? alliance.UserRankId() : std::nullopt;
    const bool isMember = rank && *rank < AllianceMemberRankId::Trainee;
    if (attacks.Enabled && attacks.ScheduledAttackEnabled && isMember &&
        !alliance.CooperativeAttack().GetAllianceCooperativeAttacks().IsNullOrEmpty())
        return void(ClickerVisibility.Set(true));
    if (canHelp && !_hasSeenAttackRequests) _request = firstOf({AttackTower, AttackAllianceCity});
    ClickerVisibility.Set(_request.has_value());
}

void SectorBuildingSpecialClickerContext::OnConsulateClick() {
    if (_request && !EmbassyNavigation::IsDevelopmentRequest(*_request)) {
        _hasSeenAttackRequests = true;
        MarkAsDirty();
    }
    AppViewModel::Forms()->Open(FormType::EmbassyForm,
                                _request ? EmbassyNavigation::ForRequests(*_request)
                                         : FormNavigation::OpenTab(static_cast<int32_t>(EmbassyTab::JointAttacks)));
}

// Ranks of troops.

void SectorBuildingSpecialClickerContext::ShowTiers(const UserReadGuard& user, const SceneObject& building) {
    const auto& levels = user.TroopsLevels();
    const auto troops =
        AppModel::Settings().Features()->TroopsLevels->Enabled ? levels.GetAffectedTroops(building, false) : nullptr;
    Ref<ConstructionObjInfo> work;
    bool hasPoints = false, canUpgrade = false;
    if (troops)
        for (const int32_t typeId : troops) {
            const auto tier = levels.GetLevelInfoByTroopsId(typeId);
            if (tier && tier->UnappliedPoints != 0) hasPoints = true;
            if (levels.IsTroopUpdateInProgress(tier))
                work = tier->ConstructionInfo;
            else if (levels.IsTroopCanUpgradeRightNow((tier ? tier->Level() : 1) + 1, typeId))
                canUpgrade = true;
        }
    Done.Set(hasPoints || (canUpgrade && !work));
    ClickerVisibility.Set(Done || work);
    if (Done || !work)
        ShowProgress({}, {});
    else
        ShowProgress(work->Progress(), work->LeftTime());
}

// Traps.

void SectorBuildingSpecialClickerContext::ShowTraps(const UserReadGuard& user) {
    using enum TroopsTypeId;
    if (!AppModel::Settings().Features()->Unit->SectorTrapsEnabled) return;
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
    ClickerVisibility.Set(!isFull);
    ShowProgress(user, isFull ? nullptr : troops.Factory().GetFirstOrder(static_cast<int32_t>(TroopsGroupId::Traps)));
}

// The wounded.

static Ref<TroopsHealing> FirstHealing(const UserReadGuard& user) {
    const auto& healing = user.Troops().Healing();
    return healing ? healing.FirstOrDefault() : nullptr;
}

/// They only have to be fetched.
static bool IsHealed(const Ref<TroopsHealing>& healing) {
    const auto left = healing && healing->ConstructionInfo ? healing->ConstructionInfo->LeftTime() : std::nullopt;
    return left && *left <= TimeSpan();
}

/// The hospital takes nobody before it stands, and the player has the level for it.
static bool CanHeal(const UserReadGuard& user) {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdHospital);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    const auto hospital = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdHospital, 0);
    return sale && hospital && hospital->IsBuilt() && user.Experience().Level() >= sale->RequiredUserLevel;
}

void SectorBuildingSpecialClickerContext::ShowWounded(const UserReadGuard& user) {
    const auto& losses = user.Resurrection();
    const auto healing = FirstHealing(user);
    ShowCount(losses.GetTotalTroopsLossesCount());
    CounterIndicatorVisibility.Set(CounterIndicatorValue > 0);
    constexpr int32_t ForFree = 5;
    CounterIconIndex.Set(losses.IsEmpty(LossesType::Free) ? static_cast<int32_t>(Type::Hospital) : ForFree);
    ClickerVisibility.Set(CanHeal(user) &&
                          (healing || !losses.IsEmpty(LossesType::Free) || !losses.IsEmpty(LossesType::Paid)));
    Done.Set(IsHealed(healing));
    if (Done || !healing || !healing->ConstructionInfo)
        ShowProgress({}, {});
    else
        ShowProgress(healing->ConstructionInfo->Progress(), healing->ConstructionInfo->LeftTime());
}

void SectorBuildingSpecialClickerContext::OnHospitalClick() {
    const auto healed = [] {
        const auto healing = FirstHealing(AppModel::ReadUserOrUseCurrent());
        return IsHealed(healing) ? std::optional(healing->Id) : std::nullopt;
    }();
    if (healed)
        New<EndHealingCmd>(*healed)->Execute();
    else
        AppViewModel::Forms()->Open(FormType::HospitalForm);
}

void SectorBuildingSpecialClickerContext::OpenBuildingInfo() {
    const bool isTooEarly = _typeId == BuildingTypeId::BuildingIdHospital && [this] {
        const auto& building = BuildingRef().Get(AppModel::ReadUserOrUseCurrent());
        return building && building->Buyable().Status == BuyableStatus::LowUserLevel;
    }();
    if (isTooEarly)
        AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize("forms-hospital-lowUserLevelAlert"));
    else
        SectorBuildingUpgradeableContext::OpenBuildingInfo();
}

void SectorBuildingSpecialClickerContext::OnClickClicker() {
    const auto forms = AppViewModel::Forms();
    switch (_type) {
    case Type::Radar: return AppViewModelOf<IFormOpener>::Impl()->OpenRaidLocations();
    case Type::LogisticCenter: return forms->Open(FormType::ViralityForm, New<ViralityState>(ViralityTab::Gifts));
    case Type::ResearchCenter:
        return forms->Open(FormType::ScientificCenterForm, New<ScientificCenterState>(ScientificCenterTab::TechTree1));
    case Type::Hospital: return OnHospitalClick();
    case Type::Units: return OnUnitsClick();
    case Type::Consulate: return OnConsulateClick();
    case Type::BattleExp: return forms->Open(FormType::BattleExpForm, New<BattleExpState>(BuildingRef()));
    case Type::DefenceCenter:
        return forms->Open(FormType::DefenseCenterForm,
                           New<DefenseCenterState>(IsLoading ? DefenseCenterTab::Queues : DefenseCenterTab::Traps));
    default: break;
    }
}

// Generals.

void SectorBuildingGeneralHeadquartersContext::SubscribeBuilding(const UserReadGuard& user,
                                                                 const Ref<SceneObject>& building) {
    SectorBuildingUpgradeableContext::SubscribeBuilding(user, building);
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
}

void SectorBuildingGeneralHeadquartersContext::UpdateDetails(const UserReadGuard& user,
                                                             const Ref<SceneObject>& building) {
    SectorBuildingUpgradeableContext::UpdateDetails(user, building);
    const auto& generals = user.Generals();
    const auto monsters = StaticData::Current()->MonsterData;
    const auto active = generals.ActiveGenerals();
    const auto elementOf = [&](int64_t id) {
        const auto general = generals.Get(id);
        return general ? static_cast<int32_t>(general->Element) : 0;
    };
    const int32_t element = active.IsNullOrEmpty() ? 0 : elementOf(active[0]);
    ActiveGeneralsElement.Set(element && active.All([&](int64_t id) { return elementOf(id) == element; }) ? element
                                                                                                          : 0);
    IsGeneralEnergyClickerNeeds.Set(monsters && generals.Monsters().EnergyPoints() >= monsters->MonsterHitPrice);
}

void SectorBuildingGeneralHeadquartersContext::OnClick() {
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm, New<GeneralsCenterState>(GeneralCenterCategory::Monster));
}

}
