#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/quests/RequiredSceneObjectHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/radar/RadarContext.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(QuestTransferBaseContext, Context, FIELD(GoToButtonText), METHOD(ClickTransferAndRaiseEvent))

using Target = QuestTargetType;

static constexpr int32_t AnyLevel = 0;  // finds buildings of all levels, even if they are still under construction

/// Finds the place where the player can do this quest, and sets the label of the button that leads there.
void QuestTransferBaseContext::Set(const UserReadGuard& user, const UserRef<QuestState>& questRef) {
    _quest = questRef;
    _requiredType = nullptr;
    _target = Target::None;
    const auto& state = questRef.Get(user);
    if (const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr) {
        _requiredType = QuestsHelper::GetRequiredSot(user, *state);
        const bool isAchievement = QuestsUtils::GetQuestType(*state, *quest) == QuestType::Achievement;
        _target = QuestsUtils::GetQuestTarget(user, isAchievement, *state, _requiredType);
    }
    GoToButtonText.Set(QuestsUtils::GetGoToText(_target));
}

void QuestTransferBaseContext::Open(const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); }
void QuestTransferBaseContext::OpenTab(FormType type, TabNumber tab) {
    AppViewModel::Forms()->Open(type, FormNavigation::OpenTab(tab));
}

bool QuestTransferBaseContext::OpenStoryStep(const QuestState& state) {
    const auto step = state.Find(&QuestCompletion::RaidLocation);
    if (!step || !step->StoryId || !step->StepId) return false;
    Open(New<SideMissionState>(*step->StoryId, *step->StepId));
    return true;
}

void QuestTransferBaseContext::OpenMap(GlobalMapStates map) {
    AppViewModel::Forms()->Close();
    const auto own = AppModel::UserNotes()[AppModel::UserId()];
    Service<MainSceneManager>()->OpenMap(MapPosStruct(own ? own->MapPos : nullptr), map);
}
void QuestTransferBaseContext::OpenGems(GemsTab tab) {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdGemsLab, New<GemsFormState>(tab));
}

void QuestTransferBaseContext::OpenInvitations() {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdLogisticsCenter,
                                       New<ViralityState>(ViralityTab::ViralityInfo));
}

/// Closes all screens and shows the part of the base where buildings of this type stand. The base (`Sector` in the
/// code) has two parts: the normal base and the future city. If `type` is null, shows the normal base.
static ISectorsHolder& ShowSector(const Ref<const SceneObjectType>& type) {
    AppViewModel::Forms()->LeavePopups();
    AppViewModel::Forms()->Close();
    const auto scene = Service<MainSceneManager>();
    const auto layer = type && type->GraphicsInfo ? type->GraphicsInfo->Layer : SceneLayer::Default;
    const auto mode = layer == SceneLayer::Future ? MainSceneModes::FutureSector : MainSceneModes::Sector;
    if (scene->Context()->MainSceneMode != mode) scene->OpenSector(layer);
    return *scene->Context()->Sector;
}

void QuestTransferBaseContext::MoveToBuilding(const Ref<SceneObject>& building) {
    auto& sector = ShowSector(building ? building->Type() : nullptr);
    if (building) sector.MoveToBuilding(building->Id);
}

void QuestTransferBaseContext::MoveToTargetBuilding(int32_t buildingTypeId) {
    const auto building = AppModel::ReadUser().Sector().GetBuildingByType(buildingTypeId, AnyLevel);
    if (building)
        MoveToBuilding(building);
    else
        FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(buildingTypeId));
}

/// Closes all screens and moves the camera to the slot of the building that the quest requires. The building may not
/// exist yet. If there is neither a slot nor a building, opens the description of the building.
void QuestTransferBaseContext::OpenRequiredBuilding(const QuestState& state) {
    if (!_requiredType) return;
    const auto user = AppModel::ReadUser();
    // If the tutorial wants the building on a certain slot, show this slot.
    auto slot = GetTargetSlot(user, state.PrototypeId, _requiredType->Id);
    const auto building = RequiredSceneObjectHelper::GetConstructionQuestSceneObject(user, state);
    const int32_t typeId = building ? building->TypeId : _requiredType->Id;
    QuestsUtils::Hints().RecommendedQuestBuildingTypeId = typeId;
    // Otherwise, if the player must upgrade a building, show the slot on which it stands.
    if (!slot && building && building->GraphicsInfo && building->GraphicsInfo->SlotId != 0)
        slot = building->GraphicsInfo->SlotId;
    // Otherwise the player must construct a new building, so show an empty slot.
    if (!slot) slot = user.Sector().GetTargetSlot(typeId);
    // If no slot is empty, look for a building of this type. Prefer one that is still under construction, because the
    // quest may be waiting for it.
    Ref<SceneObject> existing;
    if (!slot)
        existing = user.Sector().GetBuildingsByType(typeId).FirstOrDefault(
            [](const auto& each) { return each->Level() == 0 && each->InProgress(); });
    if (!slot && !existing) existing = user.Sector().GetBuildingByType(typeId, AnyLevel);
    if (!slot && !existing) return FormManagerExtensions::OpenObjectInfo(_requiredType);
    auto& sector = ShowSector(_requiredType);
    if (slot)
        sector.MoveToSlot(*slot);
    else
        sector.MoveToBuilding(existing->Id);
}

void QuestTransferBaseContext::OpenRequiredTechnology() {
    // After the research, the technology's screen closes all screens. It doesn't return to the quest.
    if (const auto typeId = QuestsUtils::Hints().ResearchTypeId)
        Open(New<TechInfoState>(*typeId, /*openPreviousAfterResearch=*/false));
}

static void OpenRadar(RadarContext::Tab tab) { Service<IFormOpener>()->OpenRadarForm(static_cast<int32_t>(tab)); }

/// Returns the first building with resources to collect.
static Ref<SceneObject> FindFullBuilding(const UserReadGuard& user) {
    return user.Sector().Buildings().FirstOrDefault([](const auto& building) {
        const auto& storage = building->BuildingInfo ? building->BuildingInfo->LocalStorage : nullptr;
        return storage && storage->GetAny() >= 1;
    });
}

/// Returns a free slot for an ordinary building. Returns nothing if all slots are taken, or if the player can't build
/// anything now.
static std::optional<int32_t> FindSlotToBuildOn(const UserReadGuard& user) {
    const auto isStandard = [](const auto& type) { return type->BuildingInfo->SlotKind == SlotKindId::Standard; };
    const bool canBuild = user.Buying().AvailableBuildings().Any(
        [&](const auto& group) { return group.Value.Any(isStandard); });
    if (!canBuild) return {};
    const int32_t slot = user.Sector().GetFreeSlotId(SlotKindId::Standard);
    return slot >= 0 ? std::optional(slot) : std::nullopt;
}

static void OpenBuildingShop(int32_t slot, std::optional<int32_t> priorityBuildingId = {}) {
    const auto state = New<BuildingShopState>();
    state->SlotId = slot;
    state->PriorityBuildingId = priorityBuildingId;
    AppViewModel::Forms()->Open(state);
}

void OfferGeneralsHeadquarters() {
    static constexpr int32_t Headquarters = BuildingTypeId::BuildingIdGeneralHeadquarters;
    // If the headquarters are still being built, show their progress.
    if (AppModel::ReadUser().Sector().GetBuildingByType(Headquarters, /*minLevel=*/0))
        return FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(Headquarters));
    AppViewModel::Dialogs()->OpenMessageBox(Localized("alerts-generals-needToBuildGeneralsCenter"), [] {
        const int32_t slot = AppModel::ReadUser().Sector().GetFreeSlotId(SlotKindId::Standard);
        if (slot >= 0) OpenBuildingShop(slot, Headquarters);
    });
}

void ShowLevelForGenerals() {
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdGeneralHeadquarters);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    const int32_t level = sale ? sale->RequiredUserLevel.value_or(0) : 0;
    if (AppModel::ReadUser().Experience().Level() >= level) return OfferGeneralsHeadquarters();
    ShowMessage("alerts-generals-needToReachLevel", level);
}

/// Opens a tab of the generals' centre. If the player hasn't built the generals' headquarters yet, offers to build it.
/// If the player's base isn't on the map yet, shows a message.
static void OpenGeneralsCenter(GeneralCenterCategory category) {
    if (!AppModel::ReadUser().Generals().HasCompletedWizard(GeneralsQuestId::BuildGeneralsBuildingPrototypeId))
        OfferGeneralsHeadquarters();
    else if (GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup())
        AppViewModel::Forms()->Open(New<GeneralsCenterState>(category));
}

/// The quest asks the player to defeat a monster, and limits the monster's level. Shows a suitable monster on the map.
/// If there is none, opens the page about monsters in the generals' centre.
static void OpenMonsterOnMap(const QuestState& state) {
    const auto wanted = state.Find(&QuestCompletion::GeneralsMonster);
    if (!wanted) return;
    const auto isSuitable = [&](const auto& monster) {
        return monster->Level <= wanted->MaxDemandedWonMonsterLevel && monster->HpLeft > 0;
    };
    const auto monster = AppModel::ReadUser().Generals().Monsters().Get().FirstOrDefault(isSuitable);
    if (!monster) return OpenGeneralsCenter(GeneralCenterCategory::Monster);
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMap(MapPosStruct(monster->Position));
}

static void OpenAllianceHelp(AllianceHelpRequestTypeId type) {
    const bool hasAlliance = AppModel::ReadUser().Alliance().UserInAlliance();
    if (hasAlliance)
        Embassy::OpenRequests(type);
    else
        Embassy::Open(EmbassyTab::Alliances);
}

/// Returns the category of the black market that sells what the quest asks for. Returns null if there is none.
static std::optional<Categories> FindMarket(const QuestState& state) {
    const auto wanted = state.Completions.IsNullOrEmpty() ? nullptr : state.Completions[0];
    if (wanted && wanted->ByFeature) return Categories::Skins;
    if (!wanted || !wanted->ByBlackMarketItem || wanted->ByBlackMarketItem->ItemsApproved.IsNullOrEmpty()) return {};
    const auto item = StaticData::Current()->BlackMarketData->GetType(wanted->ByBlackMarketItem->ItemsApproved[0]);
    return item && item->ResourcesData ? Categories::MoneyKits : Categories::MiscItems;
}

/// Some quests ask the player to open the mail or a report. Opens the tab of the mail that the quest needs. If the
/// quest is about a battle report with special abilities of troops, opens this report directly.
static void OpenMail(const QuestCompletionByClient& wanted) {
    using Code = QuestCompletionByClientCode;
    if (wanted.Code == Code::ReadBattleReportWithSpecialAbilities)
        if (const auto report = MailHelper::FindAbilitiesReport(AppModel::ReadUser()))
            return MailHelper::OpenReport(report->Header->Id);
    const bool isOfScience =
        wanted.Code == Code::OpenAdviser && wanted.Param == static_cast<int64_t>(AdviserTypeId::Scientific);
    auto tab = isOfScience ? MailTab::ScientificReports : MailTab::VantrelReports;
    if (wanted.Code == Code::OpenMail) tab = MailTab::Mail;
    AppViewModel::Forms()->Open(New<MailState>(tab));
}

void QuestTransferBaseContext::ClickTransferAndRaiseEvent() {
    ClickTransfer();
    QuestsUtils::OnClickTransfer().Dispatch();
}

/// Opens the alliance's newest mission. If this mission is no longer in progress, opens the list of current events
/// instead. If the alliance has never had a mission, only closes the screens.
static void OpenAllianceMission() {
    const auto mission = AppModel::ReadUser().Alliance().Missions().GetLastAllianceMission();
    if (!mission) return AppViewModel::Forms()->Close();
    if (mission->MissionState != AllianceMissionState::InProgress)
        return AppViewModel::Forms()->Open(FormType::TournamentSelectorForm);
    AppViewModel::Forms()->Open(New<AllianceMissionFormState>(mission->Id));
}

/// Opens the screen, or moves the camera to the building, where the player can do the quest. Also remembers the quest
/// in `QuestsUtils::Hints`, so that the next screen can point to the right button.
void QuestTransferBaseContext::ClickTransfer() {
    if (_quest.IsNull()) return;
    QuestsUtils::ResetProperties();
    const auto user = AppModel::ReadUser();
    const auto held = _quest.Get(user);
    if (!user.Quests().GetQuestById(held->QuestId)) return;
    const bool hasAlliance = user.Alliance().UserInAlliance();
    const bool hasDailyQuests = user.Quests().DailyQuestData() != nullptr;
    const auto& state = *held;
    QuestsUtils::Hints().LastTappedQuest = state.PrototypeId;
    if (OpenSpecific(state.PrototypeId) || OpenStoryStep(state)) return;
    const auto opener = Service<IFormOpener>();
    constexpr int32_t OpenAlliances = 1;
    switch (_target) {
    case Target::Building: return OpenRequiredBuilding(state);
    case Target::BunkerSendTroops: return MoveToTargetBuilding(BuildingTypeId::BuildingIdBunker);
    case Target::BunkerUpgrade: return OpenTab(FormType::BunkerForm, FormTabs::BunkerInfo);
    case Target::Hospital: return MoveToTargetBuilding(BuildingTypeId::BuildingIdHospital);
    case Target::Mail: return OpenMail(*state.Completions[0]->ByClient);
    case Target::Map: return OpenMap();
    case Target::AllianceCityMap: return OpenMap(GlobalMapStates::Towers);
    case Target::RadarMines: return OpenRadar(RadarContext::Tab::Locations);
    case Target::RadarRaidLocations:
    case Target::RadarFutureLocations:
        if (state.StateId == QuestStateId::Completed) return Open(New<MailState>(MailTab::VantrelReports));
        return _target == Target::RadarRaidLocations ? LocationsHelper::OpenRaids()
                                                     : OpenRadar(RadarContext::Tab::FutureInfestations);
    case Target::Ratings: return Open(FormType::RatingsForm);
    case Target::SimpleTroop: return DoTroopsQuestAction(state);
    case Target::Technology: return DoTechQuestAction(state);
    case Target::UnitShopInfantry: return OpenTab(FormType::UnitShopForm, UnitShopTab::Infantry);
    case Target::UnitShopArtillery: return OpenTab(FormType::UnitShopForm, UnitShopTab::Artillery);
    case Target::UnitShopArmoured: return OpenTab(FormType::UnitShopForm, UnitShopTab::Armoured);
    case Target::UnitShopAerospace: return OpenTab(FormType::UnitShopForm, UnitShopTab::Aerospace);
    case Target::ResourceClicker: return MoveToBuilding(FindFullBuilding(AppModel::ReadUser()));
    case Target::TutorialQuests:
    case Target::QuestsForm: return Open(FormType::QuestsForm);
    case Target::Profile: return OpenTab(FormType::SettingsForm, FormTabs::Account);
    case Target::CreateAlliance: return Embassy::Open(EmbassyTab::CreateAlliance);
    case Target::ViralityForm: return OpenInvitations();
    case Target::ScientificCenter: return Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
    case Target::ActivateGem: return OpenGems(GemsTab::Activation);
    case Target::CraftGem: return OpenGems(GemsTab::Crafting);
    case Target::UpgradeKeep: return MoveToTargetBuilding(BuildingTypeId::BuildingIdCommandCenter);
    case Target::DragonAbilityInfo: {
        const auto wanted = state.Find(&QuestCompletion::ByAbility);
        if (!wanted) return;
        QuestsUtils::Hints().ResearchTypeId = wanted->AbilityId;
        if (state.PrototypeId == FluentQuestId::ImproveDragonAbility)
            return MoveToTargetBuilding(BuildingTypeId::BuildingIdDragon);
        return Open(New<DragonAbilityInfoState>(wanted->AbilityId));
    }
    case Target::DragonBattle: return DoDragonBattleAction();
    case Target::DragonInfo: return DoDragonInfoAction();
    case Target::DynamicMine: return OpenRadar(RadarContext::Tab::DynamicMines);
    case Target::OpenAllianceCity:
    case Target::SendAllianceCityReinforcement:
        if (!hasAlliance) return Embassy::Open(EmbassyTab::Alliances);
        return AllianceCityHelper::Open(_target == Target::OpenAllianceCity ? AllianceCityTab::Info
                                                                            : AllianceCityTab::Units);
    case Target::PersonalDailyQuests:
        if (!hasDailyQuests)
            return ShowMessage(QuestsHelper::GetDailyQuestsObstacle(), Features()->DailyQuestsRequiredLevel);
        return opener->OpenDailyQuestsForm(DailyQuestKind::Daily);
    case Target::AllianceDailyQuests: return opener->OpenDailyQuestsForm(DailyQuestKind::Alliance);
    case Target::VipDailyQuests: return opener->OpenDailyQuestsForm(DailyQuestKind::Vip);
    case Target::CaravansSent: return DoCaravansSentAction();
    case Target::BlackMarketItemsMisc:
        return Open(
            {FormType::BlackMarketForm, New<BlackMarketState>(FindMarket(state).value_or(Categories::MiscItems))});
    case Target::SkillTree:
        return FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdSkillPointCenter, FormType::ObeliskForm);
    case Target::VipStatusForm: return Open(FormType::VipStatusForm);
    case Target::Bank: return Open(FormType::BankForm);
    case Target::ScrewsCollection: return DoCollectScrewsAction();
    case Target::AllianceDevelopmentHelp: return OpenAllianceHelp(AllianceHelpRequestTypeId::Buildings);
    case Target::AllianceAttackHelp: return OpenAllianceHelp(AllianceHelpRequestTypeId::AttackSector);
    case Target::AllianceResourcesHelp: return OpenAllianceHelp(AllianceHelpRequestTypeId::Resources);
    case Target::PeriodicDailyQuests:
        return opener->OpenPeriodicQuestsForm(static_cast<int32_t>(PeriodicQuestGroupId::Daily));
    case Target::PeriodicWeeklyQuests:
        return opener->OpenPeriodicQuestsForm(static_cast<int32_t>(PeriodicQuestGroupId::Weekly));
    case Target::AllianceMissionForm:
        if (!hasAlliance) return Embassy::Open(EmbassyTab::Alliances);
        return OpenAllianceMission();
    case Target::HeroInventoryForm: return OpenTab(FormType::CurrentUserInfoForm, FormTabs::HeroItems);
    case Target::UserProfile: return OpenTab(FormType::CurrentUserInfoForm, FormTabs::HeroProfile);
    case Target::JoinAlliance:
        // Open the list of alliances that the player can join without an application.
        return Embassy::Open(EmbassyTab::Alliances, OpenAlliances);
    case Target::BuildingShop:
        if (!state.Completions.IsNullOrEmpty() && state.Completions[0]->ByExternalBuilding)
            return BuildingShopContext::OpenOutposts();
        if (const auto slot = FindSlotToBuildOn(AppModel::ReadUser())) return OpenBuildingShop(*slot);
        return AppViewModel::Forms()->Close();
    case Target::DefenceDepotTechnology: return Open(New<DefenseCenterState>(DefenseCenterTab::DefBonuses));
    case Target::Traps: return Open(New<DefenseCenterState>(DefenseCenterTab::Traps));
    case Target::UpgradeUnitInfantry: return MoveToTargetBuilding(BuildingTypeId::BuildingLightBarracksBooster);
    case Target::UpgradeUnitArmoured: return MoveToTargetBuilding(BuildingTypeId::BuildingHeavyBarracksBooster);
    case Target::UpgradeUnitArtillery: return MoveToTargetBuilding(BuildingTypeId::BuildingTankDepotBooster);
    case Target::UpgradeUnitAerospace: return MoveToTargetBuilding(BuildingTypeId::BuildingLightAirfieldBooster);
    case Target::DistributeUnitPoints: {
        const auto typeId = QuestsHelper::GetBuildingIdForDistributeUnitPoints(user);
        return MoveToBuilding(typeId ? user.Sector().GetBuildingByType(*typeId, AnyLevel) : nullptr);
    }
    case Target::GeneralsMonsterOnMap: return OpenMonsterOnMap(state);
    case Target::GeneralsScrolls: return OpenGeneralsCenter(GeneralCenterCategory::Scrolls);
    case Target::GeneralsMonsters: return OpenGeneralsCenter(GeneralCenterCategory::Monster);
    case Target::GeneralsCraft: return OpenGeneralsCenter(GeneralCenterCategory::Craft);
    case Target::GeneralsSkills: return OpenGeneralsCenter(GeneralCenterCategory::Skill);
    case Target::GeneralsAwakening: return OpenGeneralsCenter(GeneralCenterCategory::Awake);
    case Target::GeneralsDislocation: return OpenGeneralsCenter(GeneralCenterCategory::Dislocation);
    case Target::GeneralsInfo: return OpenGeneralsCenter(GeneralCenterCategory::Info);
    default:
        if (const auto market = FindMarket(state))
            return Open({FormType::BlackMarketForm, New<BlackMarketState>(*market)});
        AppViewModel::Forms()->Close();
    }
}

}
