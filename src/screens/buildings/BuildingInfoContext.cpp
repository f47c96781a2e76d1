#include "screens/buildings/BuildingInfoContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticQuestData.h"
#include "model/config/StaticHospitalData.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TriggerManager.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/buildings/BuildingInfoHelper.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/TroopsStates.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/scene/sector/TroopsClickers.h"
#include "services/accounts/AuthManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BuildingSaleInfoContext, Context,
    FIELD(ConstructionTimeTitle), FIELD(ConstructionSeconds), FIELD(Experience), FIELD(IsFree),
    FIELD(IsSoonFree), FIELD(Price), FIELD(InstantPrice))
VANTREL_TYPE(StatueAchievementProgressContext, RefreshableContext,
    FIELD(ProgressText), FIELD(ProgressValue), FIELD(ProgressVisibility))
VANTREL_TYPE(BuildingInfoTabContext, RefreshableContext,
    FIELD(Picture), FIELD(IsBroken), FIELD(HasNewLevel), FIELD(Description), FIELD(ExtraText), FIELD(CurrentLevel),
    FIELD(ConstructionInfoTypeId), FIELD(ShowInstantConstructionInfoControl), FIELD(ConstructionInfoVisibility),
    FIELD(IsBuilt), FIELD(IsMaximumLevel), FIELD(StatueProgress), FIELD(RequiredObjectsTitle), FIELD(RequiredObjects),
    FIELD(DependentObjList), FIELD(SaleInfo), FIELD(UpgradeObject), FIELD(Bonuses), FIELD(ExtraBonusText),
    FIELD(CanShowInformation), FIELD(ResourcesStorageInfo), FIELD(BattleParameters),
    FIELD(BattleParametersVisibility), FIELD(ImproveButtonVisibility), FIELD(TrainsTroops), FIELD(AdditionalInfoText),
    FIELD(ShowServerInfo), FIELD(ServerInfo), METHOD(OnMoreInformationClick), METHOD(OnImprove), METHOD(OnTrain))
VANTREL_TYPE(BuildingInfoContext, FormContextBase, FIELD(BuildingInfo))

/// Returns the level that a building of type `buildingTypeId` must have before the player can build or train
/// `dependent`. Returns 1 if `dependent` doesn't require a certain level.
static int32_t GetRequiredLevel(const SceneObjectType& dependent, int32_t buildingTypeId) {
    // The configuration stores requirements for single levels and for the type as a whole. Look at both.
    const auto firstLevel = dependent.SaleableInfo->GetLevelInfo(1);
    const auto requiredForFirstLevel = firstLevel ? firstLevel->RequiredObjects : nullptr;
    for (const auto& requirements : {requiredForFirstLevel, dependent.SaleableInfo->RequiredObjects})
        if (requirements)
            for (const auto& required : requirements)
                if (required->TypeId == buildingTypeId) return required->Level;
    return 1;
}

/// Returns how long the construction of the building's next level takes.
static TimeSpan GetConstructionTime(const UserReadGuard& user, const SceneObject& building) {
    const auto type = building.Type();
    const int32_t count = user.Sector().GetBuildingsCount(type->Id, /*minLevel=*/0);
    return TimeSpan(user.ConstructionData()->GetConstructionTicks(*type, building.Level(), count));
}

/// Shows the construction time, experience and price of a new building or of the next level of an existing one.
/// `InstantPrice` is a higher price for which the building is finished at once. For a robot that replaces another one,
/// the player pays only the difference between the two prices.
void BuildingSaleInfoContext::Set(const UserReadGuard& user, const Ref<SceneObject>& buildingRef,
                                  const Ref<SceneObject>& robot) {
    const auto& building = *buildingRef;
    const auto sale = building.SaleableInfo();
    if (!sale) return;
    const auto type = building.Type();
    ConstructionTimeTitle.SetLocalizedValue(building.Level() > 0
                                                ? "forms-buildingInfo-saleInfo-upgradeTime"
                                                : "forms-buildingInfo-saleInfo-construcrionTime");
    const TimeSpan time = GetConstructionTime(user, building);
    IsSoonFree.Set(!type->BuildingInfo->BoostIsNotAllowed && BoostsHelper::IsSoonFree(user, time));
    if (time > TimeSpan())
        ConstructionSeconds.Set(FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues));
    else
        ConstructionSeconds.SetLocalizedValue("forms-buildingInfo-immediatelyUpgrade");
    Experience.Set(user.Experience().GetPoints(buildingRef, /*forNextLevel=*/true));
    // Discounts of events don't apply to a replacement.
    const auto fullPrice = robot ? user.Shop().GetPrice(*type, 1, /*withDiscount=*/true)
                                 : user.Shop().GetPriceWithDiscount(*type, building.NextLevel());
    const auto price = robot ? UpgradeObjectContext::GetReplacementPrice(user, *type, *robot) : fullPrice;
    IsFree.Set(!price || !price->GreaterAny(0));
    const auto additionalResources = AdditionalResources::Of(sale.Get());
    // Some levels also cost construction blocks, a special resource. The replacement of a robot costs none.
    const bool hasBlocks = robot || building.Buyable().MissingConstructionBlocks < 1;
    // For a replacement, show how the price is calculated: " (new robot - old robot)".
    const auto calculation =
        robot ? Format(" ({0} - {1})", fullPrice->GoldMoney, fullPrice->GoldMoney - price->GoldMoney) : String("");
    Price->SetPrice(user, price, additionalResources, hasBlocks, calculation);
    if (BuildingInfoHelper::IsInstantUpgradeAvailable(building))
        InstantPrice->SetPrice(user, user.Shop().GetInstantPrice(*type, building.NextLevel()), additionalResources,
                               hasBlocks);
}

template <class T>
static T FindAchievement(const List<T>& required) {
    return required
               ? required.FirstOrDefault([](const T& each) { return each->RequiredType == RequiredType::Achievement; })
               : nullptr;
}

/// Statues require an achievement, for example a certain number of trained infantry. Returns this number, or null if
/// the building requires no achievement.
static std::optional<double> GetRequiredValue(const SceneObject& building) {
    const auto sale = building.SaleableInfo();
    const auto achievement = sale ? FindAchievement(sale->RequiredObjects) : nullptr;
    const auto& quests = StaticData::Current()->QuestData;
    if (!achievement || !quests || !quests->StatsQuestTypes) return {};
    // Each achievement has a quest. The id of this quest is the id of the achievement plus this number. The building's
    // requirement contains the id of the quest.
    constexpr int32_t AchievementIdOffset = 200'000;
    for (const auto& type : quests->StatsQuestTypes)
        for (const auto& level : type->Levels)
            if (level->PrototypeId + AchievementIdOffset == achievement->TypeId) return level->RequiredValue;
    return {};
}

void StatueAchievementProgressContext::Set(const UserReadGuard& user, const SceneObject& building, bool tellsReached) {
    const auto achievement = FindAchievement(building.Buyable().MissingObjects);
    _achievement.Set(user, achievement ? user.Quests().GetStateByPrototype(achievement->TypeId) : nullptr);
    _reachedValue = achievement || !tellsReached ? std::nullopt : GetRequiredValue(building);
    Refresh(user);
    MarkAsDirtyAndResubscribe();
}

void StatueAchievementProgressContext::Subscribe(const UserReadGuard& user) {
    if (const auto& state = _achievement.Get(user)) Subscriber.Enable(user.Quests().QuestStateChanged, state);
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// Shows how far the player is from the achievement that a statue requires. If the player already has the achievement,
/// `_reachedValue` is set, and the progress is shown as complete.
void StatueAchievementProgressContext::Refresh(const UserReadGuard& user) {
    const auto& state = _achievement.Get(user);
    const auto stats = state ? state->Find(&QuestCompletion::ByStats) : nullptr;
    ProgressVisibility.Set(_reachedValue || (stats && state->StateId != QuestStateId::Completed));
    if (!ProgressVisibility) return;
    const auto requiredValue = ToInt64(_reachedValue ? *_reachedValue : stats->ValueRequired);
    const auto currentValue = _reachedValue
                                  ? requiredValue
                                  : std::min(ToInt64(user.Stats().GetValue(stats->StatsTypeId)), requiredValue);
    ProgressValue.Set(static_cast<float>(currentValue) / static_cast<float>(std::max<int64_t>(requiredValue, 1)));
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    const auto title = quest ? QuestsHelper::GetQuestTitle(user, *quest, *state) : String("");
    ProgressText.SetFormat("{0}: {1}/{2}",
                           String::IsNullOrEmpty(title) ? Localized("forms-buildingInfo-achievement") : title,
                           FormatHelper::Amount(currentValue), FormatHelper::Amount(requiredValue));
}

void BuildingInfoTabContext::Set(const UserRef<SceneObject>& building, std::optional<int32_t> slotId,
                                 BuildingInfoMode mode, const UserRef<SceneObject>& robot) {
    _building = building;
    _slotId = slotId;
    _robot = robot;
    _mode = mode;
    _initialLevel = _shownLevel = std::nullopt;  // the next refresh stores the building's level here
    HasNewLevel.Set(false);
    MarkAsDirtyAndResubscribe();
}

/// Subscribes to changes of the building and of the requirements for its next level. Also sets up the button for the
/// next step: a new construction, or an upgrade of the existing building.
void BuildingInfoTabContext::Subscribe(const UserReadGuard& user) {
    HasNewLevel.Set(false);  // a level is celebrated only once, even if the player comes back to this tab
    const auto& building = _building.Get(user);
    if (!building) return;
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Sector().OnBuildingsAdded);
    Subscriber.Enable(user.Sector().OnBuildingsRemoved);
    Subscriber.Enable(building->Buyable().OnChanged);
    Subscriber.EnableOnNormalized(user);
    if (const auto& robot = _robot.Get(user)) Subscriber.Enable(robot->ConstructionInfo->Constructible().OnTypeChanged);
    const auto& constructible = building->ConstructionInfo->Constructible();
    Subscriber.Enable(constructible.OnLevelChanged);
    Subscriber.Enable(constructible.OnConstructionStarted);
    Subscriber.Enable(constructible.OnConstructionFinished);
    Subscriber.Enable(constructible.OnTypeChanged);
    if (building->IsBuilt() || building->InProgress())
        UpgradeObject->SetSceneObjectForUpgrade(_building);
    else
        UpgradeObject->SetObjectToBuild(building->Type(), _slotId, _robot);
}

/// Returns true if the building is a mine and its next level takes only a few minutes. The player can then finish the
/// construction for free right after its start.
static bool CanBeFinishedForFree(const SceneObject& building) {
    const auto sale = building.SaleableInfo();
    const auto nextLevel = building.Type()->BuildingInfo->GetLevelInfo(std::max(building.NextLevel(), 1));
    const bool producesResources = nextLevel && nextLevel->Resources && !nextLevel->Resources->IsEmpty();
    const double freeSeconds = StaticData::Current()->FreeBoostMinutes * 60;
    return producesResources && sale && static_cast<double>(sale->ConstructionSeconds) <= freeSeconds;
}

/// Returns the building's description. The hospital's description contains the current discount for healing. Events can
/// change this discount, but only for players who have the level for events (`GlobalEventsRangeLevel`).
static String GetDescription(const UserReadGuard& user, const SceneObjectType& type) {
    if (LocalizedText::IsNullOrEmpty(type.LongDescription)) return LocalizedText::TextOf(type.Description);
    const auto text = LocalizedText::TextOf(type.LongDescription);
    if (type.Id != BuildingTypeId::BuildingIdHospital) return text;
    const bool hasEvents = user.Experience().Level() >= Features()->GlobalEventsRangeLevel;
    return Format(text.View(), hasEvents ? user.GlobalEvents().StaticDiscounts->Resurrection()
                                         : StaticData::Current()->HospitalData->StaticDiscount);
}

/// Shows the building. If `AutoClose` is true, closes the screen when the next level is finished. Also closes the
/// screen when the player has started an upgrade of a mine that can be finished for free at once. The screen of a new
/// building stays open.
void BuildingInfoTabContext::Refresh(const UserReadGuard& user) {
    auto building = _building.Get(user);
    if (!building) return;
    // A building in the shop has a negative id. If the player has bought it in the meantime, show the real building,
    // whose construction may already be finished.
    if (building->Id < 0 && _slotId) {
        const auto boughtBuilding = user.Sector().GetBuildingOnSlot(*_slotId);
        if (boughtBuilding && boughtBuilding->TypeId == building->TypeId) {
            Set(UserRef(user, boughtBuilding), std::nullopt, _mode);
            _initialLevel = 0;
            _wasInProgress = boughtBuilding->InProgress();
            return;
        }
    }
    // If the server has refused the construction, the building has disappeared from the base. Offer it again.
    if (building->Id < 0 && _mode == BuildingInfoMode::Full) {
        const auto offered = user.Buying().GetBuyingObject(building->Type());
        if (building != offered && !user.Sector().Buildings().Contains(building))
            return Set(UserRef(user, offered), building->GraphicsInfo->SlotId, _mode);
    }
    if (!_initialLevel) {
        _initialLevel = building->Level();
        _wasInProgress = building->InProgress();
    }
    // The button for finishing the construction for free is in the base. So close the screen, which covers the base.
    if (AutoClose && !_wasInProgress && building->InProgress() && CanBeFinishedForFree(*building))
        return AppViewModel::Forms()->Leave();
    if (AutoClose && !building->InProgress() && building->Level() != *_initialLevel) {
        AppViewModel::Forms()->Leave();
        // If the feature `UserContact` is enabled, the radar's own screen is this one, which was just closed.
        const bool isRadarHere =
            building->TypeId == BuildingTypeId::BuildingIdIndustrialRadar && Features()->UserContact->Enabled;
        if (!isRadarHere && FormManagerExtensions::HasCustomForm(building->TypeId))
            FormManagerExtensions::OpenBuilding(_building);
        return;
    }
    // The new level is celebrated each time, so the property must be false in between.
    const bool hasNewLevel = building->Level() > _shownLevel.value_or(building->Level());
    if (hasNewLevel || building->InProgress()) HasNewLevel.Set(false);
    if (hasNewLevel) HasNewLevel.Set(true);
    _shownLevel = building->Level();
    const auto type = building->Type();
    if (!type->BuildingInfo) return;
    const bool isBroken = building->BuildingInfo->Broken, isInProgress = building->ConstructionInfo->IsInProgress();
    // Buildings get a new look at levels 3 and 7. The template `Sector/Building`, which shows the building in the base,
    // uses the same levels.
    const char* pictureSuffix = "Normal";
    if (isInProgress && !isBroken)
        pictureSuffix = "Site";
    else if (building->Level() >= 7)
        pictureSuffix = "High";
    else if (building->Level() >= 3)
        pictureSuffix = "Grown";
    Picture.SetFormat("{0}{1}", type->Id, pictureSuffix);
    IsBroken.Set(isBroken);
    Description.Set(GetDescription(user, *type));
    ExtraText.Set(BuildingInfoHelper::GetExtraDescription(*building));
    CurrentLevel.Set(BuildingInfoHelper::GetBuildingLevelString(*building));

    const auto state = BuildingInfoHelper::GetBuildingStateType(*building);
    const auto construction = BuildingInfoHelper::GetConstructionInfoType(*building, state, _mode);
    ConstructionInfoTypeId.Set(construction);
    if (state == BuildingStateType::Locked || state == BuildingStateType::LockedByUserLevel)
        ShowRequirements(user, *building);
    else
        RequiredObjects->Clear();
    RefreshOnNormalized(user);
    StatueProgress->Set(user, *building, !building->IsBuilt());
    ConstructionInfoVisibility.Set(!isBroken && !isInProgress);
    ShowInstantConstructionInfoControl.Set(_robot.IsNull() && !isBroken &&
                                           BuildingInfoHelper::IsInstantUpgradeAvailable(*building));
    IsBuilt.Set(building->IsBuilt());
    IsMaximumLevel.Set(building->Level() == building->MaxLevel());
    TrainsTroops.Set(IsBuilt && _mode == BuildingInfoMode::Full && TrainingClicker::TabOf(type->Id));

    auto dependent = StaticData::GetDependentBuildings(*type, building->Level());
    dependent.AddRange(StaticData::GetDependentTroops(*type, building->Level()));
    DependentObjList->Set(dependent.Select([&](const auto& dependentType) {
        const int32_t requiredLevel = GetRequiredLevel(*dependentType, type->Id);
        return RelatedObjItemContext::Opened{dependentType, building->Level() >= requiredLevel ? 0 : requiredLevel};
    }));
    ShowBonuses(user, *building);
    ShowDefence(user, *building);
    ResourcesStorageInfo->Set(_building);
    const bool isLogistics = type->Id == BuildingTypeId::BuildingIdLogisticsCenter;
    if (isLogistics && IsBuilt && !IsMaximumLevel)
        AdditionalInfoText.SetLocalizedValue("forms-buildingInfo-additionalInfoSpecialResourceAvailableQuantity",
                                             user.Invitation().ConstructionBlocks());
    else
        AdditionalInfoText.Set("");
    const auto clusters = isLogistics ? AppModel::Auth().GetClusters() : nullptr;
    ShowServerInfo.Set(clusters && clusters.Count() > 1);
    if (ShowServerInfo) ServerInfo->Set();
}

/// Updates the missing resources, because the player's resources increase over time.
void BuildingInfoTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (const auto& building = _building.Get(user)) SaleInfo->Set(user, building, _robot.Get(user));
}

/// Shows the building's bonuses. At certain levels, the building also sends newly trained troops to the bunker
/// automatically. `ExtraBonusText` names the next such level.
void BuildingInfoTabContext::ShowBonuses(const UserReadGuard& user, const SceneObject& building) {
    Bonuses->Set(user, building);
    const auto& type = *building.Type();
    const auto movesTroops = [&](int32_t level) {
        return GetBuildingBonuses(user, type, level).Any(&BuildingBonus::MovesTroopsToBunker);
    };
    int32_t nextMovingLevel = building.Level() + 1;
    while (nextMovingLevel <= building.MaxLevel() && !movesTroops(nextMovingLevel)) ++nextMovingLevel;
    if (nextMovingLevel <= building.MaxLevel())
        ExtraBonusText.SetLocalizedValue("controls-buildingInfo-buildingBonus-extraBonus", nextMovingLevel);
    else
        ExtraBonusText.Set("");
    // The info button opens a table with the bonuses of all levels, so only buildings with bonuses need it.
    const auto features = Features();
    const bool hasBonuses = type.BuildingInfo->IsFunctional() || type.BuildingInfo->IsDefensive();
    // The levels of the command center matter only for outposts. So hide its table on servers without outposts.
    const bool hasUsefulLevels =
        type.Id != BuildingTypeId::BuildingIdCommandCenter || features->ExternalSlots->BuildingsEnabled();
    CanShowInformation.Set(features->ShowBuildingLevelDetails && building.MaxLevel() > 1 && hasBonuses &&
                           hasUsefulLevels);
}

/// Returns true if the building is a robot and the player can replace it by a better one. The robot must be finished
/// and intact.
static bool HasBetterRobot(const UserReadGuard& user, const SceneObject& building) {
    const auto isRobot = [](const SceneObjectType& type) {
        return type.BuildingInfo->DefensiveKind == DefensiveKind::Robot;
    };
    const auto& type = *building.Type();
    const auto* availableDefences = user.Buying().AvailableBuildings().Find(BuildingGroupId::Defensive);
    const bool isReady = building.IsBuilt() && !building.InProgress() && !building.BuildingInfo->Broken;
    const auto isBetterRobot = [&](const auto& other) {
        return isRobot(*other) &&
               BuildingInfoHelper::GetDefencePoints(*other) > BuildingInfoHelper::GetDefencePoints(type);
    };
    return isReady && isRobot(type) && availableDefences && availableDefences->Any(isBetterRobot);
}

/// If the building is a robot that defends the base, shows its strength. Also shows the button for replacing it if
/// there is a better robot.
void BuildingInfoTabContext::ShowDefence(const UserReadGuard& user, const SceneObject& building) {
    const auto level = BuildingInfoHelper::GetBuildingLevelInfo(building);
    // A robot fights like troops of a certain type, `TroopsTypeId`.
    const auto robotTroops = level && level->DefenceBonusPoints && level->TroopsTypeId
                                 ? StaticData::GetObjectType(*level->TroopsTypeId)
                                 : nullptr;
    BattleParametersVisibility.Set(robotTroops != nullptr);
    if (robotTroops)
        BattleParameters->Set(user, UnitInfoState(robotTroops, UnitSource::Default, TroopsOwnerType::Own),
                              level->DefenceBonusPoints);
    ImproveButtonVisibility.Set(HasBetterRobot(user, building));
}

void BuildingInfoTabContext::OnMoreInformationClick() {
    const auto name = LocalizedText::TextOf(_building.Get(AppModel::ReadUser())->Type()->Name);
    AppViewModel::Forms()->Open(New<BuildingLevelsInfoState>(_building, name));
}

/// Opens the shop with the robots that can replace this robot on its slot.
void BuildingInfoTabContext::OnImprove() {
    const auto state = New<BuildingShopState>();
    state->SlotId = _building.Get(AppModel::ReadUser())->GraphicsInfo->SlotId;
    state->CurrentRobotRef = _building;
    AppViewModel::Forms()->Open(state);
}

/// Opens the shop on the tab with the troops that this building trains. Troops from the city of the future are on the
/// tab for infantry. For them, also scrolls to the infantry of the future.
void BuildingInfoTabContext::OnTrain() {
    auto tab = TrainingClicker::TabOf(_building.Get(AppModel::ReadUser())->TypeId);
    const bool trainsFutureTroops = tab == UnitShopTab::Queue;  // only `FutureBarracks` has this tab
    if (trainsFutureTroops) {
        const auto future = StaticData::Current()->SceneObjectTypes.FirstOrDefault([](const auto& type) {
            return type->IsTroop() && type->TroopsInfo->GroupId == TroopsGroupId::FutureInfantry;
        });
        // The shop scrolls to the troop type that a quest asks for. Use this here without a quest.
        if (future) QuestsUtils::Hints().QuestTroopTypeId = future->Id;
        tab = UnitShopTab::Infantry;
    }
    AppViewModel::Forms()->Open(FormType::UnitShopForm, FormNavigation::OpenTab(*tab));
}

/// Lists what the player still needs for the next level: other buildings, a player level and a won raid.
void BuildingInfoTabContext::ShowRequirements(const UserReadGuard& user, const SceneObject& building) {
    RequiredObjectsTitle.SetLocalizedValue(building.IsBuilt() ? "forms-buildingInfo-requiredForUpgrade"
                                                              : "forms-buildingInfo-required");
    RequiredObjects->Set(user, BuildingInfoHelper::GetRequiredObjects(building));
    // If no player level is required, `requiredLevel` is null, which compares as lower than every level.
    const auto requiredLevel = BuildingInfoHelper::GetRequiredUserLevel(building, _slotId);
    if (user.Experience().Level() < requiredLevel)
        RequiredObjects->Add(List<int32_t>{*requiredLevel});
    if (const auto raid = BuildingInfoHelper::GetRequiredRaid(user, building))
        RequiredObjects->Add(List{RelatedObjItemContext::WonRaid{*raid}});
}

void BuildingInfoContext::Initialize(const UserReadGuard& user) {
    const auto& state = *NotEmptyState();
    BuildingInfo->Set(state.ObjectRef, state.SlotId, state.Mode, state.CurrentSotRef);
    if (const auto& building = state.ObjectRef.Get(user))
        TitleText.Set(BuildingFormatHelper::GetFormattedBuildingString(building->Type()));
}

void BuildingInfoContext::OnBackClick() {
    FormContext::OnBackClick();
    TellVisit();
}
void BuildingInfoContext::Close() {
    FormContext::Close();
    TellVisit();
}

/// Informs the offer system that the player has looked at a gate or a defence tower. The server may then offer better
/// defences. Buildings in the city of the future have no such offers.
void BuildingInfoContext::TellVisit() const {
    if (!CurrentState || !Features()->PromotionOffers->Enabled) return;
    const auto& building = CurrentState->ObjectRef.Get(AppModel::ReadUser());
    const auto info = building ? building->Type()->BuildingInfo : nullptr;
    if (!info || info->IsFutureBuilding()) return;
    if (info->DefensiveKind == DefensiveKind::Gate || info->DefensiveKind == DefensiveKind::Tower)
        AppModel::Promotions().Triggers->NoPurchaseDefensiveBuildingVisit();
}

}
