#include "screens/alliance/AllianceCityContexts.h"

#include <algorithm>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/alliance/AlliancePurchaseContexts.h"
#include "screens/boosts/BoostState.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/forms/TournamentStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/ProfanityManager.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AllianceCityRequirementContext, Context, FIELD(Text), FIELD(IsDone))
VANTREL_TYPE(AllianceCityTechnologyBonusItemContext, Context,
    FIELD(Name), FIELD(Level), FIELD(TechTypeId), FIELD(BonusValue))
VANTREL_TYPE(AllianceCityLevelProgressItem, Context, FIELD(RangeValue), FIELD(IsReached), FIELD(IsBorder))
VANTREL_TYPE(InfoAllianceFlagContext, RefreshableContext, FIELD(ShowInfo), FIELD(HasFlag), FIELD(Time), METHOD(OnClick))
VANTREL_TYPE(AllianceCityInfoTabContext, RefreshableContext,
    FIELD(AllianceEmblem), FIELD(Name), FIELD(MapPos), FIELD(Description), FIELD(DomeLeftTime), FIELD(LevelUpTime),
    FIELD(DevelopTime), FIELD(AllianceCashCount), FIELD(Level), FIELD(MaxLevel), FIELD(ImageIndex), FIELD(BoostCost),
    FIELD(InfluenceBonus), FIELD(CityInfluenceBonus), FIELD(BonusAllianceHelpMembers), FIELD(StartValue),
    FIELD(IsKnown), FIELD(IsMaxLevel), FIELD(HasPermissions), FIELD(IsUpgradeCityInProgress), FIELD(CanUpgrade),
    FIELD(Requirements),
    FIELD(LevelRangeList), FIELD(ResourcesReturnValue), FIELD(ResourcesReturnPercent), FIELD(InfoFlag),
    FIELD(TechnologiesBonuses), METHOD(OnChangeName), METHOD(OnGetMoreCash), METHOD(OnUpgrade), METHOD(OnBoostClick),
    METHOD(OnSendTroops), METHOD(OnMoveCity), METHOD(OnCityImageClick))
VANTREL_TYPE(AllianceCityUnitsTabContext, RefreshableContext,
    FIELD(CanBeReturned), FIELD(ShowWarning), FIELD(Text), FIELD(UnitsList), METHOD(OnReturnOwnTroops),
    METHOD(OnSendTroops))
VANTREL_TYPE(AllianceCityTechnologyItemContext, RefreshableContext,
    FIELD(Name), FIELD(DevelopTime), FIELD(Level), FIELD(DevelopedLevel), FIELD(TechTypeId), FIELD(BonusValue),
    FIELD(DevelopedBonusValue), FIELD(NextBonusValue), FIELD(LockUpgrade), FIELD(OffersPoints), FIELD(NextLevelPoints),
    FIELD(IdleLevel), FIELD(UpgradeCost), FIELD(BoostCost), FIELD(StartValue), FIELD(IsCroppedBonus),
    FIELD(IsLastLevel), FIELD(InProgress), FIELD(HasRequiredTechnologies), METHOD(OnUpgrade), METHOD(OnBoostClick))
VANTREL_TYPE(AllianceCityTechnologiesTabContext, RefreshableContext,
    FIELD(TechnologyPoints), FIELD(Level), FIELD(MaxLevel), FIELD(Technologies))
VANTREL_TYPE(AllianceCityHistoryItemContext, Context,
    FIELD(User), FIELD(HasUser), FIELD(IsIncome), FIELD(Title), FIELD(Picture), FIELD(ResourceCount),
    FIELD(TransactionDateTime))
VANTREL_TYPE(AllianceCityHistoryTabContext, RefreshableContext,
    FIELD(TabIndex), FIELD(OperationDropDownContext), FIELD(ResourceCount), FIELD(HistoryItems), FIELD(IsEmpty))
VANTREL_TYPE(AllianceCityInfoContext, FormContextBase,
    FIELD(Info), FIELD(Units), FIELD(Technologies), FIELD(History), FIELD(Tabs))
VANTREL_TYPE(AllianceCityRequiredTechnologiesPopupContext, PopupContextBase, FIELD(Name), FIELD(Technologies))
VANTREL_TYPE(ChangeAllianceCityNamePopupContext, PopupContextRefreshableBase,
    FIELD(NewName), FIELD(AlertText), FIELD(Price), METHOD(OnRename))

static const StaticAllianceCityData& Rules() { return *StaticData::Current()->AllianceCityData; }
static String FormatTime(TimeSpan time, DateFormatModes mode) { return FormatHelper::GetDateTimeString(time, mode); }

/// Returns true if the player can't do anything for the city, because the player is a new member or because the
/// alliance is being dissolved. In this case, also shows the reason.
static bool WarnIfNewMemberOrDissolving(const UserReadGuard& user) {
    if (user.Alliance().HasAlliance() && user.Alliance().DeletionInProgress())
        return ShowMessage("globalMap-allianceCity-dissolution-controlAlert"), true;
    if (user.Alliance().UserIsTrial()) return ShowMessage("alerts-allianceCity-userIsTrial"), true;
    return false;
}

static void SendTroops(const UserReadGuard& user, TroopsFilterCategories filter, TroopsOrderId order) {
    const auto cityId = user.Alliance().City().Id();
    if (cityId) LocationsHelper::Send(LocationNoteManager::TargetIdOf(*cityId), filter, order);
}

void AllianceCityRequirementContext::Set(const Params& params) {
    Text.Set(params.Text);
    IsDone.Set(params.IsDone);
}

void AllianceCityTechnologyBonusItemContext::Set(const Params& params) {
    TechTypeId.Set(params.TechTypeId);
    Level.Set(params.Level);
    const auto type = Rules().GetTechnologyType(params.TechTypeId);
    Name.Set(type ? LocalizedText::TextOf(type->Name) : String(""));
    BonusValue.Set(type ? ToInt32(AllianceCityHelper::GetBonusValue(type, params.Level)) : 0);
}

void AllianceCityLevelProgressItem::Set(const Params& params) {
    RangeValue.Set(params.Level);
    IsReached.Set(params.IsReached);
    IsBorder.Set(params.IsBorder);
}

void InfoAllianceFlagContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

/// In a flag tournament, alliances attack enemy cities to capture their flags. Shows the time until the tournament
/// ends, and whether the alliance's own flag is still in its city. Hides itself if no flag tournament is running.
void InfoAllianceFlagContext::Refresh(const UserReadGuard& user) {
    const auto tournament =
        user.GlobalEvents().GetFirstTournament(TournamentStatsType::AllianceCityFlags, /*onlyRunning=*/true);
    _tournament.Set(user, tournament);  // OnClick() opens the screen of this tournament
    ShowInfo.Set(tournament != nullptr);
    HasFlag.Set(user.Alliance().City().IsAllianceFlagInCity());
    const auto hideWhenOver = [self = Weak(this)] {
        if (const auto held = self.Lock()) held->MarkAsDirty();
    };
    Time->Set(tournament ? tournament->TimeDeadline : std::nullopt, DateFormatModes::Full, {}, hideWhenOver);
}

void InfoAllianceFlagContext::OnClick() {
    if (!_tournament.IsNull())
        AppViewModel::Forms()->Open(New<FlagsTournamentState>(_tournament, FlagsTournamentTab::FlagsInfo,
                                                              TournamentFlagsTab::CurrentAllianceFlag));
}

/// Requests the alliance's place in the ranking, because the next level of the city may require a certain place.
void AllianceCityInfoTabContext::RequestPlace(const UserReadGuard& user) {
    if (!user.Alliance().HasAlliance()) return;
    AllianceInfoHelper::FetchStanding(user.Alliance().Id(), [self = Ref(this)] {
        // The alliance's place is known now, so check again whether the city can get its next level.
        if (AppModel::IsActive()) AppModel::EditUser().Buying().UpdateCityBuyables();
        self->MarkAsDirty();
    });
}

/// The next level of the city may require that the alliance owns several towers of a certain level. So requests the
/// data of all towers whose current level isn't known.
static void RequestTowers(const UserReadGuard& user) {
    const auto towerIds = user.Alliance().Towers().OccupiedTowerIds();
    if (!towerIds) return;
    const auto outdatedIds = towerIds.Where([&](int64_t id) {
        const auto tower = user.Locations().FindTower(id);
        // If the upgrade of a tower has ended since the last request, the stored level is out of date. So request the
        // tower again.
        return !tower || (tower->UpgradeFinishTime && *tower->UpgradeFinishTime <= user.Normalization().Time());
    });
    if (outdatedIds.Count() > 0) New<GetOwnLocationsCmd>(outdatedIds)->DisableErrorPopup()->Execute();
}

/// Shows the numbers that are the same for all cities, and completes the quest for opening this screen. Also requests
/// the data that decide whether the requirements for the next level are fulfilled.
void AllianceCityInfoTabContext::Initialize(const UserReadGuard& user) {
    MaxLevel.Set(Rules().CityLevelInfos ? Rules().CityLevelInfos.Count() : 0);
    // If an attack destroys a level of the city, the alliance gets back this percentage of the level's price.
    ResourcesReturnValue.Set(ToInt32(Rules().DowngradeReturnResourceFactor * 100));
    QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenAllianceCity, /*param=*/0);
    RequestPlace(user);
    RequestTowers(user);
}

void AllianceCityInfoTabContext::Subscribe(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(city.OnChanged);
    Subscriber.Enable(city.Buyable->OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the city, its levels and bonuses, and the requirements for the next level. Hides everything until the server
/// has sent the data of the city.
void AllianceCityInfoTabContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const auto& city = alliance.City();
    IsKnown.Set(alliance.HasAlliance() && city.HasAllianceCity());
    if (!IsKnown) return;
    const auto& rules = Rules();
    if (const auto note = AppModel::AllianceNotes()[alliance.Id()])
        AllianceEmblem->Set(note->Logo, note->Id, note->Name);
    const int32_t level = city.Level();
    Name.Set(city.Name());
    MapPos.Set(city.MapPos() ? LocationsHelper::GetMapPosString(city.MapPos()) : String(""));
    Level.Set(level);
    IsMaxLevel.Set(level == MaxLevel);
    const auto resources = city.Resources();
    AllianceCashCount.Set(FormatHelper::Amount(resources ? resources->Cash : 0));
    HasPermissions.Set(city.HasCityPermissions());
    ImageIndex.Set(city.ActiveSkinId().value_or(StaticAllianceCityData::GetCityStateByLevel(level)));

    const auto& downgradeLevels = rules.DowngradeLevels();
    const auto downgradeLevelAt = [&](int32_t index) {
        return downgradeLevels && downgradeLevels.Count() > index ? downgradeLevels[index] : MaxLevel.Value();
    };
    // Attacks can reduce the city's level. But once the city has reached certain levels, it can't drop below them
    // again. The text names the first two of these levels. If there are fewer, the maximum level replaces the missing
    // ones.
    Description.SetLocalizedValue("forms-allianceCityInfo-description", level, MaxLevel.Value(), downgradeLevelAt(0),
                                  downgradeLevelAt(1), city.HighestLevel());
    auto levels = List<AllianceCityLevelProgressItem::Params>::New();
    for (int32_t rangeLevel = 1; rangeLevel <= MaxLevel; ++rangeLevel)
        levels.Add({rangeLevel, rangeLevel <= level, downgradeLevels && downgradeLevels.Contains(rangeLevel)});
    LevelRangeList->Set(levels);
    InfluenceBonus.Set(ToInt32(city.Technology().GetTechnologyInfluencePercents()));
    CityInfluenceBonus.Set(city.GetCityInfluenceBonus());
    const auto levelInfo = rules.GetCityLevelInfo(level);
    BonusAllianceHelpMembers.Set(levelInfo && alliance.Help().IsEnabled() ? levelInfo->BonusHelpMembers : 0);

    auto bonuses = List<AllianceCityTechnologyBonusItemContext::Params>::New();
    for (const auto& technology : city.Technology().Technologies()) {
        // A technology can't work at a higher level than the city. The city's level can be lower if enemies have
        // reduced it after the research.
        const int32_t activeLevel = std::min(technology->Level(), level);
        if (activeLevel > 0) bonuses.Add({technology->TypeId, activeLevel});
    }
    TechnologiesBonuses->Set(bonuses);
    ShowRequirements(user);
    RefreshOnNormalized(user);
}

/// Returns true if the alliance has this place in the ranking or a better one. Null and 0 mean that no place is
/// required. An alliance without a place doesn't fulfil the requirement. `RatingPosition` is 0 for the first place.
static bool IsPlaceHighEnough(const UserReadGuard& user, std::optional<int32_t> requiredPlace) {
    const int32_t position = user.Alliance().RatingPosition();
    return requiredPlace.value_or(0) == 0 || (position >= 0 && position < *requiredPlace);
}

/// Returns the requirements for the next level of the city, and which of them are fulfilled.
static List<AllianceCityRequirementContext::Params> GetRequirements(const UserReadGuard& user,
                                                                    const AllianceCityLevelInfo& nextLevel) {
    const auto& city = user.Alliance().City();
    auto rows = List<AllianceCityRequirementContext::Params>::New();
    const auto& upgrade = *city.Buyable;
    // An upgrade can only start if all requirements are fulfilled. So show them as fulfilled while the upgrade is
    // running.
    const bool isUpgrading = city.IsAllianceCityUpgrading();
    rows.Add({Localized("forms-allianceCityInfo-requirement-cash", FormatHelper::Amount(nextLevel.UpgradePriceCash)),
              isUpgrading || !upgrade.MissingResources || upgrade.MissingResources->Cash <= 0});
    if (nextLevel.RequiredTowersCount.value_or(0) > 0)
        rows.Add({Localized("forms-allianceCityInfo-requirement-emitters", *nextLevel.RequiredTowersCount,
                            nextLevel.RequiredTowersMinLevel.value_or(0)),
                  isUpgrading || upgrade.MissingTowersCount == 0});
    // Before some upgrades, the alliance must defeat enemy cities, which then lose a level. Only cities of a certain
    // minimum level count. `RequiredDowngrades` can contain several such levels, but the text has room for only one. So
    // it names the first.
    if (nextLevel.RequiredDowngrades && nextLevel.RequiredDowngrades.Count() > 0)
        rows.Add(
            {Localized("forms-allianceCityInfo-requirement-downgrade", (*nextLevel.RequiredDowngrades.begin()).Key),
             isUpgrading || upgrade.MissingDowngrades.IsNullOrEmpty()});
    if (nextLevel.RequiredAllianceRank.value_or(0) > 0)
        rows.Add({Localized("forms-allianceCityInfo-requirement-place", *nextLevel.RequiredAllianceRank),
                  isUpgrading || IsPlaceHighEnough(user, nextLevel.RequiredAllianceRank)});
    return rows;
}

/// Shows how long the upgrade to the next level takes. Also lists its requirements, and marks the ones that are
/// fulfilled. If all are fulfilled, also shows which percentage of the price the alliance gets back if an attack
/// interrupts the upgrade.
void AllianceCityInfoTabContext::ShowRequirements(const UserReadGuard& user) {
    const auto nextLevel = Rules().GetCityLevelInfo(user.Alliance().City().Level() + 1);
    LevelUpTime.Set(nextLevel ? FormatTime(TimeSpan::FromHours(nextLevel->UpgradeTimeHrs), DateFormatModes::Full) : "");
    const auto rows =
        nextLevel ? GetRequirements(user, *nextLevel) : List<AllianceCityRequirementContext::Params>::New();
    Requirements->Set(rows);
    const bool canUpgrade = nextLevel && rows.All(&AllianceCityRequirementContext::Params::IsDone);
    ResourcesReturnPercent.Set(canUpgrade ? ToInt32(Rules().DowngradeWhenUpgradeReturnResourcesFactor * 100) : 0);
}

/// Updates the remaining time and the progress of the running upgrade, and the price to finish it now. Also updates the
/// remaining time of the dome, which protects a new city from attacks.
void AllianceCityInfoTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    const DateTime now = user.Normalization().Time();
    const auto foundingTime = city.TimeCreated();
    const TimeSpan protectionTime =
        foundingTime ? *foundingTime + TimeSpan::FromHours(Rules().AllianceCityProtectionPeriodHours) - now
                     : TimeSpan();
    DomeLeftTime.Set(FormatHelper::TimeLeft(protectionTime, DateFormatModes::Short));

    const auto finishTime = city.UpgradeFinishTime();
    // When the time is over, the upgrade stays in progress until the server sends the result. Until then, the progress
    // (`StartValue`) is shown as complete.
    IsUpgradeCityInProgress.Set(city.IsAllianceCityUpgrading());
    const bool hasTimeLeft = IsUpgradeCityInProgress && *finishTime > now;
    CanUpgrade.Set(!IsUpgradeCityInProgress && !IsMaxLevel);
    if (hasTimeLeft)
        StartValue.Set(city.Progress());
    else
        StartValue.Set(IsUpgradeCityInProgress ? 1 : 0);
    DevelopTime.Set(hasTimeLeft ? FormatTime(*finishTime - now, DateFormatModes::ThreeValues) : "");
    BoostCost.Set(hasTimeLeft ? ToInt32(user.Shop().GetInstantAllianceCityPrice(*finishTime)->GoldMoney) : 0);
}

void AllianceCityInfoTabContext::OnChangeName() {
    if (!WarnIfNewMemberOrDissolving(AppModel::ReadUser()))
        AppViewModel::Popups()->Open(PopupType::ChangeAllianceCityNamePopup);
}

static void OfferCash(bool upgradesAfterwards) {
    AppViewModel::Popups()->Open(New<PurchaseAllianceCashState>(upgradesAfterwards));
}

/// Returns true if the next level needs more cash. Returns false while an upgrade is running, because its price is
/// already paid.
static bool LacksCash(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    const auto& missing = city.Buyable->MissingResources;
    return !city.IsAllianceCityUpgrading() && missing && missing->Cash > 0;
}

void AllianceCityInfoTabContext::OnGetMoreCash() {
    const auto user = AppModel::ReadUser();
    if (WarnIfNewMemberOrDissolving(user)) return;
    if (LacksCash(user)) return OfferCash(/*upgradesAfterwards=*/false);
    ShowMessage("popups-allianceCityInfo-enoughAllianceCash");
}

/// Shows a message with the requirements that aren't fulfilled yet.
void AllianceCityInfoTabContext::TellRequirements() const {
    const auto box = New<AlertPopupContextState>();
    box->Message = Localized("forms-allianceCityInfo-requirementsAreNotDone");
    auto unmetRequirements = List<String>::New();
    for (int32_t i = 0; i < Requirements->Count(); ++i)
        if (const auto row = (*Requirements)[i]; !row->IsDone) unmetRequirements.Add(row->Text.Value());
    box->AdditionalText = String::Join("\n", unmetRequirements);
    box->IsCancellable = true;
    AppViewModel::Dialogs()->OpenMessageBox(box);
}

/// Starts the upgrade of the city. If a requirement isn't fulfilled, lists what is missing. If only cash is missing,
/// offers to buy it.
void AllianceCityInfoTabContext::OnUpgrade() {
    const auto user = AppModel::ReadUser();
    if (WarnIfNewMemberOrDissolving(user)) return;
    const auto& city = user.Alliance().City();
    const auto nextLevel = Rules().GetCityLevelInfo(city.Level() + 1);
    if (!nextLevel) return;
    const auto& upgrade = *city.Buyable;
    const bool meetsRequirements = upgrade.MissingDowngrades.IsNullOrEmpty() && upgrade.MissingTowersCount <= 0 &&
                                   IsPlaceHighEnough(user, nextLevel->RequiredAllianceRank);
    if (!meetsRequirements) return TellRequirements();
    const bool hasPermission = AllianceCityHelper::GetIfCanUpgrade(user);
    // Members without the permission can also buy cash for the alliance, but their purchase doesn't start the upgrade.
    if (LacksCash(user)) return OfferCash(/*upgradesAfterwards=*/hasPermission);
    if (!hasPermission) return ShowMessage("forms-allianceCityInfo-noRight");
    Do(New<UpgradeCityCmd>(), {this, &AllianceCityInfoTabContext::MarkAsDirty});
}

/// Finishes the running upgrade of the city immediately for gold. The player must confirm this even if the price is
/// low. The confirmation closes when the upgrade ends by itself.
void AllianceCityInfoTabContext::OnBoostClick() {
    const auto user = AppModel::ReadUser();
    if (WarnIfNewMemberOrDissolving(user)) return;
    const auto finishTime = user.Alliance().City().UpgradeFinishTime();
    if (!finishTime) return MarkAsDirty();  // the upgrade has ended in the meantime
    MiniBankHelper::ValidatePurchase(
        {.Price = user.Shop().GetInstantAllianceCityPrice(*finishTime),
         .OnOkCallback = DoLater(New<BoostCityUpgradeCmd>(), {this, &AllianceCityInfoTabContext::MarkAsDirty}),
         .ForceConfirmGoldMoney = true,
         .Deadline = finishTime});
}

void AllianceCityInfoTabContext::OnSendTroops() {
    const auto user = AppModel::ReadUser();
    if (!WarnIfNewMemberOrDissolving(user))
        SendTroops(user, TroopsFilterCategories::ThisUserAll, TroopsOrderId::Reinforcement);
}

void AllianceCityInfoTabContext::OnMoveCity() { AllianceCityPlacesContext::Choose(); }

void AllianceCityInfoTabContext::OnCityImageClick() {
    const auto pos = AppModel::ReadUser().Alliance().City().MapPos();
    if (pos) MainSceneManager::OfferToGo("controls-allianceCityAvatarTemplate-goToMapAlert", MapPosStruct(*pos));
}

void AllianceCityUnitsTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.EnableForUnits(user);
}

/// Lists the troops that defend the city. New members only see their own troops, and a text tells them so. For other
/// members, a text appears only if the city has no troops.
void AllianceCityUnitsTabContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    if (!city.Id()) return;
    const bool isNewMember = LocationsHelper::SeesOnlyOwnTroops(user);
    Text.SetLocalizedValue(isNewMember ? "forms-allianceCity-unitsTab-newAllianceMemberMessage"
                                       : "forms-allianceCity-unitsTab-noAllyUnits");
    CanBeReturned.Set(LocationsHelper::HasOwnUnits(user, *city.Id()));
    UnitsList->Set(user, LocationsHelper::GetAllianceCityGarrisonUnitsList(user, city.GetUnits(), *city.Id()));
    ShowWarning.Set(isNewMember || UnitsList->Count() == 0);
}

void AllianceCityUnitsTabContext::OnReturnOwnTroops() {
    SendTroops(AppModel::ReadUser(), TroopsFilterCategories::ThisUserInOtherSector, TroopsOrderId::Return);
}

void AllianceCityUnitsTabContext::OnSendTroops() {
    if (GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup())
        SendTroops(AppModel::ReadUser(), TroopsFilterCategories::ThisUserAll, TroopsOrderId::Reinforcement);
}

void AllianceCityTechnologyItemContext::Set(int32_t typeId) {
    TechTypeId.Set(typeId);
    MarkAsDirty();
}

void AllianceCityTechnologyItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    Subscriber.Enable(user.Alliance().City().Technology().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Some levels of a technology require that the alliance first researches other technologies. Returns the missing ones.
/// Leaves out technologies that are being researched now: for these, OnUpgrade() offers to finish the research.
static List<AllianceCityTechnologyBonusItemContext::Params> GetMissingTechnologies(
    const UserReadGuard& user, const AllianceCityTechnologyLevelInfo& level) {
    auto missingTechnologies = List<AllianceCityTechnologyBonusItemContext::Params>::New();
    if (!level.RequiredCityTechnologies) return missingTechnologies;
    for (const auto& required : level.RequiredCityTechnologies) {
        const auto technology = user.Alliance().City().Technology()[required->TypeId];
        if (!technology || (technology->Level() < required->Level && !technology->InProgress()))
            missingTechnologies.Add({required->TypeId, required->Level});
    }
    return missingTechnologies;
}

/// Returns the configuration of the level after `level`, or null if `level` is the last one.
static Ref<const AllianceCityTechnologyLevelInfo> GetNextLevel(const AllianceCityTechnologyType& type, int32_t level) {
    return type.GetLevelInfo(level);  // the list starts with level 1 at index 0
}

/// Shows the technology's level and bonus, and what the next level costs. If the level of the city reduces the bonus,
/// also shows the full bonus (`DevelopedBonusValue`).
void AllianceCityTechnologyItemContext::Refresh(const UserReadGuard& user) {
    const auto type = Rules().GetTechnologyType(TechTypeId);
    const auto technology = user.Alliance().City().Technology()[TechTypeId];
    if (!type || !technology) return;
    const int32_t level = technology->Level(), cityLevel = user.Alliance().City().Level();
    const auto nextLevel = GetNextLevel(*type, level);
    Name.Set(LocalizedText::TextOf(type->Name));
    DevelopedLevel.Set(level);
    // A technology can't work at a higher level than the city. Enemies can reduce the city's level, which also reduces
    // the bonus.
    Level.Set(std::min(level, cityLevel));
    IsCroppedBonus.Set(cityLevel < level);
    IsLastLevel.Set(!nextLevel);
    IdleLevel.Set(nextLevel && level >= cityLevel ? level + 1 : 0);
    BonusValue.Set(ToInt32(AllianceCityHelper::GetBonusValue(type, Level)));
    NextBonusValue.Set(nextLevel ? ToInt32(AllianceCityHelper::GetBonusValue(type, level + 1)) : 0);
    DevelopedBonusValue.Set(IsCroppedBonus ? ToInt32(AllianceCityHelper::GetBonusValue(type, level)) : 0);

    // Research costs technology points, which belong to the alliance. Members who may start the research see its price.
    // Other members can only buy points for the alliance, so they see how many points are missing.
    const bool mayStartResearch = AllianceCityHelper::GetIfCanUpgrade(user);
    const auto resources = user.Alliance().City().Resources();
    const int32_t price = nextLevel ? nextLevel->AllianceTechPointsPrice : 0;
    const int32_t missingPoints = price - (resources ? ToInt32(resources->TechPoints) : 0);
    OffersPoints.Set(!mayStartResearch && missingPoints > 0);
    NextLevelPoints.Set(price);
    UpgradeCost.Set(OffersPoints ? missingPoints : price);
    LockUpgrade.Set(nextLevel && !mayStartResearch && !OffersPoints);
    HasRequiredTechnologies.Set(nextLevel && GetMissingTechnologies(user, *nextLevel).Count() > 0);
    RefreshOnNormalized(user);
}

/// Shows the progress (`StartValue`) and the remaining time of the running research, and the price to finish it now.
/// If no research is running, shows how long the research of the next level takes.
void AllianceCityTechnologyItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto technology = user.Alliance().City().Technology()[TechTypeId];
    if (!technology) return;
    InProgress.Set(technology->InProgress());
    if (InProgress) {
        const auto& research = *technology->ConstructionObjInfo;
        StartValue.Set(research.Progress().value_or(0) / 100.0);
        DevelopTime.Set(FormatTime(research.LeftTime().value_or(TimeSpan()), DateFormatModes::ThreeValues));
        const auto price = user.Shop().GetInstantAllianceTechPrice(*technology);
        BoostCost.Set(price ? ToInt32(price->GoldMoney) : 0);
    } else {
        const auto type = Rules().GetTechnologyType(TechTypeId);
        const auto nextLevel = type ? GetNextLevel(*type, technology->Level()) : nullptr;
        DevelopTime.Set(
            nextLevel ? FormatTime(TimeSpan::FromSeconds(nextLevel->ConstructionSeconds), DateFormatModes::ThreeValues)
                      : "");
    }
}

/// Starts the research of the technology's next level. If this isn't possible, opens a popup that explains or sells
/// what is missing.
void AllianceCityTechnologyItemContext::OnUpgrade() {
    const auto user = AppModel::ReadUser();
    const auto& city = user.Alliance().City();
    const auto type = Rules().GetTechnologyType(TechTypeId);
    const auto technology = city.Technology()[TechTypeId];
    if (WarnIfNewMemberOrDissolving(user) || !type || !technology) return;
    const int32_t typeId = TechTypeId, level = technology->Level();
    const auto nextLevel = GetNextLevel(*type, level);
    if (!nextLevel) return;
    if (GetMissingTechnologies(user, *nextLevel).Count() > 0)
        return AppViewModel::Popups()->Open(New<AllianceCityTechnologyState>(typeId, level + 1));
    const bool mayStartResearch = AllianceCityHelper::GetIfCanUpgrade(user);
    // The alliance can only research one technology at a time. If a research is already running, open a popup that
    // offers to finish it for gold. Members who may not start a research skip this, because they can only buy points.
    const auto runningResearch = city.Technology().ResearchingTechnologies();
    if (mayStartResearch && runningResearch.Count() > 0)
        return AppViewModel::Popups()->Open(
            New<ConstructionAvailabilityState>(BoostState::ForCityTechnology(runningResearch.First()->TypeId)));
    // If the alliance lacks technology points, every member can buy them, even without the permission to start the
    // research.
    const auto resources = city.Resources();
    if (!resources || nextLevel->AllianceTechPointsPrice > resources->TechPoints)
        return AppViewModel::Popups()->Open(New<PurchaseTechnologyPointsState>(typeId));
    // Tell the player that there are enough points, but that only members with the permission can start the research.
    if (!mayStartResearch) return ShowMessage("popups-allianceCityInfo-enoughPoints");
    Do(BlockScreenDuring(New<UpgradeTechnologyCmd>(typeId)), {this, &AllianceCityTechnologyItemContext::MarkAsDirty});
}

/// Finishes the running research immediately for gold.
void AllianceCityTechnologyItemContext::OnBoostClick() {
    const auto user = AppModel::ReadUser();
    const auto technology = user.Alliance().City().Technology()[TechTypeId];
    if (WarnIfNewMemberOrDissolving(user) || !technology || !technology->InProgress()) return;
    MiniBankHelper::ValidatePurchase({.Price = user.Shop().GetInstantAllianceTechPrice(*technology),
                                      .OnOkCallback = DoLater(New<BoostTechnologyUpgradeCmd>(TechTypeId),
                                                             {this, &AllianceCityTechnologyItemContext::MarkAsDirty}),
                                      .Deadline = technology->ConstructionObjInfo->ConstructionFinishTime});
}

void AllianceCityTechnologiesTabContext::Initialize(const UserReadGuard&) {
    MaxLevel.Set(Rules().CityLevelInfos ? Rules().CityLevelInfos.Count() : 0);
    if (Rules().TechnologyTypes) Technologies->Set(Rules().TechnologyTypes.Select(&AllianceCityTechnologyType::Id));
}

void AllianceCityTechnologiesTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

void AllianceCityTechnologiesTabContext::Refresh(const UserReadGuard& user) {
    const auto resources = user.Alliance().City().Resources();
    Level.Set(user.Alliance().City().Level());
    TechnologyPoints.Set(FormatHelper::Amount(resources ? resources->TechPoints : 0));
}

/// Alliances get resources as a reward for missions, such as training troops. Returns the key of the text with which
/// the history of the resources describes this reward.
static const char* MissionKeyOf(AllianceMissionStatsType type) {
    switch (type) {
    case AllianceMissionStatsType::TroopsTrained: return "forms-allianceCityInfo-history-allianceMission-troopsTrained";
    case AllianceMissionStatsType::RaidLocationsCompleted:
        return "forms-allianceCityInfo-history-allianceMission-raidLocationsCompleted";
    case AllianceMissionStatsType::ResourcesRobbed:
        return "forms-allianceCityInfo-history-allianceMission-resourcesRobbed";
    case AllianceMissionStatsType::DailyQuestsCompleted:
        return "forms-allianceCityInfo-history-allianceMission-dailyQuestsCompleted";
    case AllianceMissionStatsType::TroopsKilled: return "forms-allianceCityInfo-history-allianceMission-troopsKilled";
    case AllianceMissionStatsType::TowersCaptured:
        return "forms-allianceCityInfo-history-allianceMission-emittersCaptured";
    default: return "forms-allianceCityInfo-history-allianceMission";
    }
}

/// Returns the text that explains why the alliance's resources have changed, or "" if the reason is unknown.
static String GetReason(const AllianceResourcesHistoryItem& item, bool isTechPoints) {
    if (item.CityUpgrade) return Localized("forms-allianceCityInfo-history-cityUpgrade");
    if (const auto& research = item.CityTechnologyUpgrade) {
        const auto type = Rules().GetTechnologyType(research->TechnologyTypeId);
        return type ? Localized("forms-allianceCityInfo-history-researchedTechnology",
                                LocalizedText::TextOf(type->Name), research->ToLevel)
                    : String("");
    }
    if (item.CityDowngrade) return Localized("forms-allianceCityInfo-history-cityDowngrade");
    if (item.MissionBonusObtain) return Localized(MissionKeyOf(item.MissionBonusObtain->MissionStatsType));
    if (item.QuestBonusObtain) return item.QuestBonusObtain->TournamentName;  // a reward from this tournament
    if (item.ResourcesBuy)
        return Localized(isTechPoints ? "forms-allianceCityInfo-history-pointsPurchasing"
                                      : "forms-allianceCityInfo-history-cashPurchasing");
    return item.CityCancelUpgrade ? Localized("forms-allianceCityInfo-history-upgradeCanceling") : String("");
}

static String PictureOf(const AllianceResourcesHistoryItem& item) {
    if (item.CityTechnologyUpgrade) return "Pictures/Places/Research";
    if (item.MissionBonusObtain)
        return AllianceInfoHelper::GetMissionPicture(item.MissionBonusObtain->MissionStatsType);
    if (item.QuestBonusObtain) return "Pictures/Rewards/Points";
    return item.ResourcesBuy ? "Pictures/Rewards/GoldMoney" : "Pictures/Map/City";
}

/// Returns a key for sorting the history in descending order, so the latest entry comes first. Among entries with the
/// same time, research comes first, then city upgrades, and then the entries with the most cash.
static auto SortKeyOf(const AllianceResourcesHistoryItem& item) {
    return std::tuple(item.Time, item.CityTechnologyUpgrade != nullptr, item.CityUpgrade != nullptr,
                      item.Resources ? item.Resources->Cash : 0, item.Resources ? item.Resources->TechPoints : 0);
}

static double GetAmount(const AllianceResourcesHistoryItem& item, bool isTechPoints) {
    if (!item.Resources) return 0;
    return isTechPoints ? item.Resources->TechPoints : item.Resources->Cash;
}

/// Returns the id of the member who has upgraded the city or bought the resources. Returns -1 for all other changes,
/// because the server doesn't send a member for them.
static int64_t GetUserId(const AllianceResourcesHistoryItem& item) {
    if (item.CityUpgrade) return item.CityUpgrade->UserId;
    return item.ResourcesBuy ? item.ResourcesBuy->UserId : -1;
}

/// Shows one change of the alliance's cash or technology points: who has caused it, why, when, and the amount.
void AllianceCityHistoryItemContext::Set(const Params& params) {
    const auto& item = *params.HistoryItem;
    const int64_t userId = GetUserId(item);
    HasUser.Set(userId > 0);
    if (HasUser) User->Set(userId);
    Title.Set(GetReason(item, params.IsTechPoints));
    Picture.Set(PictureOf(item));
    const int32_t amount = ToInt32(GetAmount(item, params.IsTechPoints));
    IsIncome.Set(amount >= 0);
    ResourceCount.Set(Format("{0}{1}", amount >= 0 ? "+" : "-", FormatHelper::Amount(std::abs(amount))));
    TransactionDateTime.Set(Localizer::GetLocalDateTimeString(item.Time, /*addSeconds=*/false, /*separator=*/" "));
}

AllianceCityHistoryTabContext::AllianceCityHistoryTabContext() {
    OperationDropDownContext->OnItemSelected.Subscribe(_onFiltered);
    TabIndex.OnChange.Subscribe(_onTabChange);
}

void AllianceCityHistoryTabContext::Initialize(const UserReadGuard&) {
    OperationDropDownContext->SetLocalized({"forms-allianceCityInfo-history-dropDown-all",
                                            "forms-allianceCityInfo-history-dropDown-income",
                                            "forms-allianceCityInfo-history-dropDown-outcome"});
}

void AllianceCityHistoryTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

void AllianceCityHistoryTabContext::OnTabChange() {
    OperationDropDownContext->SetIndex(0);
    MarkAsDirty();
}

/// Shows the alliance's cash or technology points, and the incomes and expenses that the filter allows. Leaves out
/// entries that the server has marked as cancelled.
void AllianceCityHistoryTabContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    constexpr int32_t TechPointsTab = 1;
    const bool isTechPoints = TabIndex == TechPointsTab;
    const auto resources = city.Resources();
    const double cash = resources ? resources->Cash : 0, techPoints = resources ? resources->TechPoints : 0;
    ResourceCount.Set(FormatHelper::Amount(isTechPoints ? techPoints : cash));
    enum Filter { All, OnlyIncome, OnlyExpenses };
    const auto filter = static_cast<Filter>(OperationDropDownContext->Index());
    auto rows = List<AllianceCityHistoryItemContext::Params>::New();
    const auto history = city.ResourcesHistory();
    if (history && history->Items)
        for (const auto& item : history->Items) {
            // Skip entries that haven't changed the selected resource (cash or technology points). Their amount is 0.
            const double amount = GetAmount(*item, isTechPoints);
            const bool isShown = (amount > 0 && filter != OnlyExpenses) || (amount < 0 && filter != OnlyIncome);
            if (isShown && !item->Cancelled) rows.Add({item, isTechPoints});
        }
    rows.Sort([](const auto& a, const auto& b) { return SortKeyOf(*a.HistoryItem) > SortKeyOf(*b.HistoryItem); });
    HistoryItems->Set(rows);
    IsEmpty.Set(rows.Count() == 0);
}

AllianceCityInfoContext::AllianceCityInfoContext() {
    Tabs->InitWithTabs({Info, Units, Technologies, History});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
    TitleText.SetLocalizedValue("forms-allianceCity-title");
    AllianceCityHelper::Reload();
}

void AllianceCityInfoContext::Initialize(const UserReadGuard&) { Tabs->SetTab(NotEmptyState()->TabToOpen); }

void AllianceCityInfoContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

void AllianceCityInfoContext::Refresh(const UserReadGuard& user) { AllianceInfoHelper::LeaveUnlessMember(user); }

void AllianceCityInfoContext::OnTabChanged() {
    if (Tabs->Index() < 0) return;
    NotEmptyState()->TabToOpen = static_cast<AllianceCityTab>(Tabs->Index());
}

/// Lists the technologies that the alliance must research before it can start the selected level of another technology.
/// This includes the technologies that the alliance is researching now, because they aren't finished yet.
void AllianceCityRequiredTechnologiesPopupContext::Set() {
    const auto type = Rules().GetTechnologyType(CurrentState()->TechTypeId);
    const int32_t previousLevel = CurrentState()->Level - 1;
    const auto level = type ? GetNextLevel(*type, previousLevel) : nullptr;
    if (!level || !level->RequiredCityTechnologies) return;
    Name.Set(LocalizedText::TextOf(type->Name));
    const auto user = AppModel::ReadUser();
    auto missingTechnologies = List<AllianceCityTechnologyBonusItemContext::Params>::New();
    for (const auto& required : level->RequiredCityTechnologies)
        if (!user.Alliance().City().Technology().HasActiveTechnology(required->TypeId, required->Level))
            missingTechnologies.Add({required->TypeId, required->Level});
    Technologies->Set(missingTechnologies);
}

void ChangeAllianceCityNamePopupContext::Refresh(const UserReadGuard& user) {
    Price->SetPrice(user, Rules().RenamePrice);
}

/// Changes the name of the city for a price. If the name is offensive or the same as before, shows a warning instead.
void ChangeAllianceCityNamePopupContext::OnRename() {
    NewName.Set(NewName.Value().TrimEnd(" "));
    const auto cityName = AppModel::ReadUser().Alliance().City().Name();
    if (NewName == cityName) return void(AlertText.SetLocalizedValue("popup-changeAllianceCityName-sameName"));
    if (!ProfanityManager::CheckAllianceCityName(NewName))
        return void(AlertText.SetLocalizedValue("popups-changeAllianceCityName-wrongWords"));
    const auto rename =
        DoLater(New<RenameCityCmd>(NewName)->BlockUi(), {this, &ChangeAllianceCityNamePopupContext::ClosePopup});
    const auto price = Rules().RenamePrice ? Rules().RenamePrice->Clone() : nullptr;
    if (MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::VariaResourcesInfo, rename))
        ClosePopup();
    else
        rename();
}

}
