#include "screens/tournaments/TournamentContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/settings/LocalSettings.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/SkillWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

#define VANTREL_TOURNAMENT_TYPE(Type, Base, ...) \
    VANTREL_TYPE(Type, Base, "Assets.Mobile.ViewModel.Base.Forms.Tournaments." #Type, __VA_ARGS__)
VANTREL_TOURNAMENT_TYPE(TournamentProgressItemContext, SimpleContext, FIELD(RangeValue), FIELD(PointsValue),
                        FIELD(IsReached))
VANTREL_TOURNAMENT_TYPE(TournamentProgressContext, SimpleContext, FIELD(ProgressValue), FIELD(BonusScaleCoef),
    FIELD(DescriptionText),
    FIELD(AdditionalWarning), FIELD(MultiplierVisibility), FIELD(NeedsAlliance), FIELD(IsAllianceTournament),
    FIELD(OwnAlliance), FIELD(TraineeTimer), FIELD(RangeItemsList),
    METHOD(OnOpenEmbassyForm))
VANTREL_TOURNAMENT_TYPE(PointsInfoItemContext, SimpleContext, FIELD(ActionDescription), FIELD(ActionPointsRange))
VANTREL_TOURNAMENT_TYPE(TournamentRequirmentItemContext, SimpleContext, FIELD(Name), FIELD(ButtonText),
                        FIELD(CollectedPoints), FIELD(PointsVisibility), FIELD(HasPointsInfo), FIELD(IsExpandedDetails),
                        FIELD(HeaderItem), FIELD(PointsInfoItems), METHOD(OnClick), METHOD(DetailsClicked))
VANTREL_TOURNAMENT_TYPE(TournamentInfoContext, TournamentTabContext, FIELD(TournamentTitle), FIELD(InfoText),
                        FIELD(GeneralInfoText), FIELD(MassacreTextVisibility), FIELD(ShowInfo), FIELD(IsCompleted),
                        FIELD(Duration), FIELD(Progress), FIELD(RequirmentsList), FIELD(OwnShare), FIELD(Reward),
                        FIELD(CompletedInfo),
                        METHOD(OnShowInfo))
VANTREL_TOURNAMENT_TYPE(TournamentContext, FormContextBase, FIELD(UserPointsExistance), FIELD(AllianceRatingVisibility),
    FIELD(AllianceMembersRankingActivity), FIELD(Tabs))

using enum TournamentStatsType;

void TournamentProgressItemContext::Set(const Params& params) {
    RangeValue.Set(Format(AppModel::GetCurrentCulture(), "{0}", params.Multiplier));
    PointsValue.Set(FormatHelper::FormatNumber(static_cast<double>(params.Points)));
    IsReached.Set(params.IsReached);
}

/// Shows how many points the player or the alliance has, and by how much this multiplies the rewards. If the player's
/// points don't count for the alliance, shows the reason.
void TournamentProgressContext::Set(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& events = user.GlobalEvents();
    const auto state = TournamentHelper::GetTournamentInfoDisplayState(user, tournament);
    DescriptionText.Set(TournamentHelper::GetMultiplierExplanation(user, tournament));
    AdditionalWarning.Set(TournamentHelper::GetTrialWarning(state));
    NeedsAlliance.Set(state == TournamentMultiplierDisplayState::NotInAlliance);
    TraineeTimer->Set(user.Alliance().UserIsTrial() ? user.Alliance().UserTrialFinishExpectedDate() : std::nullopt,
                      DateFormatModes::Short);

    // The multiplier depends on the player's own points if there is a scale for them. Otherwise it depends on the
    // points of the alliance.
    auto scale = events.GetTournamentPointsToBonusSacle(*tournament.State);
    const bool isPersonal = scale != nullptr;
    if (!scale) scale = events.GetAllianceTournamentPointsToBonusScale(*tournament.State);
    IsAllianceTournament.Set(scale && !isPersonal && user.Alliance().HasAlliance());
    if (IsAllianceTournament) OwnAlliance->Set(user, user.Alliance().Id());
    MultiplierVisibility.Set(scale && !NeedsAlliance);
    if (scale) ShowMultipliers(*scale, events.GetTournamentCollectedPoints(*tournament.State));
}

/// Shows the multipliers that the collected points bring, and the progress to the next one.
void TournamentProgressContext::ShowMultipliers(const PointsScale& scale, int64_t points) {
    const auto thresholds = scale.Items.Keys().OrderBy([](int64_t key) { return key; });
    constexpr double NoMultiplier = 1;
    BonusScaleCoef.Set(scale.GetPrev(points, NoMultiplier));  // the multiplier of the last reached threshold
    ProgressValue.Set(GlobalEventsHelper::GetRangeProgressValue(thresholds, points));
    // The first mark of the bar is at 0 points, where the rewards aren't multiplied.
    auto items =
        List<TournamentProgressItemContext::Params>{{.Points = 0, .Multiplier = NoMultiplier, .IsReached = true}};
    for (const int64_t threshold : thresholds) items.Add({threshold, scale.Items[threshold], points >= threshold});
    RangeItemsList->Set(items);
}

void TournamentProgressContext::OnOpenEmbassyForm() { Embassy::Open(EmbassyTab::Alliances); }

void PointsInfoItemContext::Set(const char* key) {
    const auto parts = Localized(key).Split("[VAL]");
    const bool hasBoth = parts.Count() > 1;
    ActionDescription.Set(hasBoth ? parts[0] : String(""));
    ActionPointsRange.Set(hasBoth ? parts[1] : String(""));
}

namespace {

/// Texts that explain the points for one type of action. `Header` is the summary. `Details` contains one text for each
/// case, for example for each type of troops.
struct PointsInfo {
    const char* Header = nullptr;
    std::span<const char* const> Details = {};
    const char* ExpandedSetting = nullptr;  // stores whether the details are expanded; null if there are none
};

/// Returns the texts that explain how many points an action brings. Returns no texts for actions whose points need no
/// explanation. `ExpandedSetting` names the setting that remembers whether the details are visible.
PointsInfo GetPointsInfo(TournamentStatsType type) {
#define VANTREL_INFO "forms-tournament-questActionInfo-"
    static constexpr const char* units[] = {
        VANTREL_INFO "oneUnitDestroy-lightInfantry", VANTREL_INFO "oneUnitDestroy-heavyInfantry",
        VANTREL_INFO "oneUnitDestroy-heavyArmor", VANTREL_INFO "oneUnitDestroy-combatAviation"};
    static constexpr const char* resources[] = {VANTREL_INFO "resourcesCollection-generalResources",
                                                VANTREL_INFO "resourcesCollection-crystals"};
    switch (type) {
        case PvP:
        case TowerTroopsKilled:
        case DynamicMinePvP:
        case AllianceCityToopsKilled:
            return {.Header = VANTREL_INFO "oneUnitDestroy",
                    .Details = units,
                    .ExpandedSetting = "PointsInfoState_UnitsTournament"};
        case DynamicMineResourcesCollected:
            return {.Header = VANTREL_INFO "resourcesCollection",
                    .Details = resources,
                    .ExpandedSetting = "PointsInfoState_ResourcesTournament"};
        case BuildingsFinished: return {.Header = VANTREL_INFO "oneBuildingUpgrade"};
        case TechnologiesFinished: return {.Header = VANTREL_INFO "oneTechnologyResearch"};
        case UpgradeAllianceCity: return {.Header = VANTREL_INFO "oneAllianceHQUpgrade"};
        case DowngradeEnemyAllianceCity: return {.Header = VANTREL_INFO "oneEnemyAllianceHQDowngrade"};
        default: return {};
    }
#undef VANTREL_INFO
}

}

/// Shows one way to get points in the tournament.
void TournamentRequirmentItemContext::Set(const Params& params) {
    _params = params;
    Name.Set(TournamentHelper::GetRequirementName(params.StatisticsType));
    ButtonText.Set(TournamentHelper::GetRequirementButton(params.StatisticsType));
    CollectedPoints.Set(FormatHelper::Amount(params.CollectedPoints));
    PointsVisibility.Set(params.PointsVisibility);
    const auto info = GetPointsInfo(params.StatisticsType);
    HasPointsInfo.Set(info.Header != nullptr);
    if (info.Header) HeaderItem->Set(info.Header);
    PointsInfoItems->Set(info.Details);
    const LocalSettings settings;
    // The details are expanded until the player hides them for the first time.
    IsExpandedDetails.Set(info.ExpandedSetting &&
                          (!settings.IsExist(info.ExpandedSetting) || settings.GetInt(info.ExpandedSetting) != 0));
}

/// Shows or hides the details, and remembers this for the next time.
void TournamentRequirmentItemContext::DetailsClicked() {
    const auto setting = GetPointsInfo(_params.StatisticsType).ExpandedSetting;
    if (!setting) return;
    IsExpandedDetails.Set(!IsExpandedDetails);
    LocalSettings settings;
    settings.SetInt(setting, IsExpandedDetails);
    settings.Save();
}

/// Opens the screen where the player can earn these points.
void TournamentRequirmentItemContext::OnClick() {
    const auto open = [](FormType type, const Ref<Object>& state = nullptr) {
        AppViewModel::Forms()->Open(type, state);
    };
    const auto openTab = [](FormType type, int32_t tab) {
        AppViewModel::Forms()->Open(type, FormNavigation::OpenTab(tab));
    };
    const auto openOf = [](int32_t building, FormType type, const Ref<FormNavigationState>& state) {
        FormManagerExtensions::OpenIfBuilt(building, type, state);
    };
    const auto openGenerals = [&](GeneralCenterCategory category) {
        openOf(BuildingTypeId::BuildingIdGeneralHeadquarters, FormType::GeneralsCenterForm,
               FormNavigation::OpenWithState(New<GeneralsCenterState>(category)));
    };
    const auto opener = AppViewModelOf<IFormOpener>::Impl();
    switch (_params.StatisticsType) {
        case PvP:
        case ResourcesRobbed:
        case TowerTroopsKilled:
        case DowngradeEnemyAllianceCity:
        case AllianceCityToopsKilled:
        case TowerMassacre:
            QuestTransferBaseContext::OpenMap(_params.StatisticsType == PvP || _params.StatisticsType == ResourcesRobbed
                                                  ? GlobalMapStates::Normal
                                                  : GlobalMapStates::Towers);
            if (TournamentCallToActionState::Has(_params.StatisticsType))
                AppViewModel::Popups()->Open(PopupType::TournamentCallToActionPopup,
                                             New<TournamentCallToActionState>(_params.StatisticsType));
            return;
        case PvE:
        case PvEPayout: return opener->OpenRaidLocations();
        case DynamicMineResourcesCollected:
        case DynamicMinePvP: return opener->OpenDynamicMines();
        case TroopsTrained: return open(FormType::UnitShopForm);
        case BuildingsFinished: return AppViewModel::Forms()->Close();
        case TechnologiesFinished:
        case TechnologiesFinishedWithAdvancedBonuses:
            return open(FormType::ScientificCenterForm, New<ScientificCenterState>(ScientificCenterTab::TechTree1));
        case DragonMonsterKilled:
            return openOf(BuildingTypeId::BuildingIdDragon, FormType::DragonInfoForm,
                          FormNavigation::OpenTab(static_cast<int32_t>(DragonTab::Battle)));
        case DragonAbilityFinished:
            return openOf(BuildingTypeId::BuildingIdDragon, FormType::DragonInfoForm,
                          FormNavigation::OpenTab(static_cast<int32_t>(DragonTab::AbilitiesTree)));
        case UpgradeAllianceCity: return AllianceCityHelper::Open(AllianceCityTab::Info);
        case InventoryItemFinished: return openTab(FormType::CurrentUserInfoForm, FormTabs::HeroItems);
        case SkillFinished:
            return openOf(BuildingTypeId::BuildingIdSkillPointCenter, FormType::ObeliskForm,
                          FormNavigation::CreateEmpty());
        case TroopsRevive: {
            const auto paid = New<HospitalFormState>();
            paid->TabToOpen = HospitalTab::Hospital;
            return openOf(BuildingTypeId::BuildingIdHospital, FormType::HospitalForm,
                          FormNavigation::OpenWithState(paid));
        }
        case TroopsBuy: return open(FormType::BlackMarketForm);
        case AllianceCityFlags: return _params.ShowFlags.SafeInvoke();
        case GeneralsExperience: return openGenerals(GeneralCenterCategory::Monster);
        case GeneralsRankUp: return openGenerals(GeneralCenterCategory::Craft);
        case GeneralsAwakening: return openGenerals(GeneralCenterCategory::Awake);
        default: return;
    }
}

void TournamentInfoContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    // The rewards depend on the player's skills, dragon and other data. So refresh the tab when any of these changes.
    Subscriber.Enable(user.Skills().OnChanged);
    Subscriber.Enable(user.Dragon().OnChanged);
    Subscriber.Enable(user.Researchers().OnChanged);
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
}

/// Returns what the player should know before taking part. In a massacre, which is a tournament at towers, this is the
/// share of the lost troops that the player can revive, or "" if `showsMassacreText` is false. In other tournaments, it
/// is the number of points that a reward requires.
static String GetGeneralInfo(const UserReadGuard& user, const TournamentInfo& tournament, bool showsMassacreText) {
    const auto& hospital = *Features()->Hospital;
    const bool isMassacre = tournament.StatsType() == TowerMassacre;
    if (isMassacre && !showsMassacreText) return "";
    if (isMassacre && hospital.MassacreLossesMainPercents > 0) {
        const auto daysLimit = TimeSpan::FromDays(hospital.MassacreLossesDaysLimit);
        return Localized("forms-tournament-towerMassacre-generalDescription", hospital.MassacreLossesMainPercents,
                         FormatHelper::GetDateTimeString(daysLimit, DateFormatModes::Short));
    }
    const auto neededPoints = TournamentHelper::GetNeededPoints(user, tournament);
    return neededPoints == "" ? Localized("form-tournament-generalInfo") : neededPoints;
}

/// Shows the rules of the tournament. While it is running, shows the ways to get points, and afterwards the result.
void TournamentInfoContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    // In a massacre, only alliances fight for the towers. So players without an alliance don't get the text about lost
    // troops while the tournament is running.
    const bool showsMassacreText = tournament.IsCompleted() || user.Alliance().HasAlliance();
    MassacreTextVisibility.Set(showsMassacreText);
    TournamentTitle.Set(LocalizedText::TextOf(quest->Name));
    IsCompleted.Set(tournament.IsCompleted());
    Duration->Set(IsCompleted ? std::nullopt : state->TimeDeadline, DateFormatModes::ThreeValues,
                  {.ShowEmptyValues = true});
    // If there is a reward for the alliance, the text also says how many points a member needs to get a share.
    const bool hasAllianceReward =
        static_cast<bool>(TournamentHelper::GetTournamentAlliancePointsBonuses(user, tournament));
    InfoText.Set(
        TournamentHelper::IsAllianceMarkerRequired(quest)
            ? Localized("form-globalEvent-info-allinceTournament", hasAllianceReward ? quest->UserRequiredPoints : 0)
            : TournamentHelper::GetExplanation(tournament.StatsType()));
    GeneralInfoText.Set(GetGeneralInfo(user, tournament, showsMassacreText));
    TryLoadPrizes(tournament);
    if (IsCompleted)
        CompletedInfo->Set(user, tournament);
    else
        ShowRunning(user, tournament);
}

/// Shows the progress, the rewards and the ways to get points while the tournament runs.
void TournamentInfoContext::ShowRunning(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    Progress->Set(user, tournament);
    Reward->Set(user, tournament);
    auto ways = List<TournamentRequirmentItemContext::Params>::New();
    const bool countsForAlliance = !quest->TournamentAlliancePointsBonuses.IsNullOrEmpty();
    const int32_t count = quest->StatisticsWeights ? quest->StatisticsWeights.Count() : 0;
    for (int32_t i = 0; i < count; ++i) {
        const auto type = quest->StatisticsWeights[i]->StatsType;
        const auto gathered =
            standing->GatheredUserPoints
                ? standing->GatheredUserPoints.FirstOrDefault([&](const auto& item) { return item->StatsType == type; })
                : nullptr;
        // Show the points for each way to get them, except in these cases:
        // - The points count for the alliance. Then `OwnShare` shows the total.
        // - There is only one way. Then the list of rewards shows the points. Tournaments that reward only the rank
        //   don't have this list.
        const bool showsPoints = !countsForAlliance && (count > 1 || quest->IsRatingOnlyTournament);
        ways.Add({type, static_cast<int64_t>(gathered ? gathered->Value : 0), showsPoints});
    }
    OwnShare.Set(countsForAlliance ? Localized("forms-tournament-ownShare",
                                               FormatHelper::Amount(static_cast<int64_t>(standing->AllianceUserPoints)))
                                   : String(""));
    RequirmentsList->Set(ways);
}

TournamentContext::TournamentContext() {
    Tabs->InitWithTabs({New<TournamentInfoContext>(), New<TournamentPersonalRatingsContext>(),
                        New<TournamentAllianceRatingsContext>(), New<TournamentAllianceMembersRatingContext>()});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChanged);
}

void TournamentContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms-tournamentForm-title"); }

/// Opens the requested tab of the tournament, and hides the rankings that it doesn't have. If the player has already
/// collected the reward, returns to the previous screen.
void TournamentContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, CurrentState ? CurrentState->Tournament : UserRef<QuestState>());
    const bool isRewardCollected = tournament && !tournament.IsOpen(user);
    if (!tournament || isRewardCollected) return AppViewModel::Forms()->OpenPrevious();
    const auto& quest = *tournament.Quest;
    const bool isMassacre = tournament.StatsType() == TowerMassacre;
    UserPointsExistance.Set(!quest.TournamentUserPointsBonuses.IsNullOrEmpty() ||
                            !quest.TournamentUserRatingToBonuses.IsNullOrEmpty() ||
                            !quest.TournamentGroupRatingBonuses.IsNullOrEmpty());
    // A massacre is a tournament in which losses at towers bring points. It always has a ranking of alliances.
    AllianceRatingVisibility.Set(!quest.TournamentAlliancePointsBonuses.IsNullOrEmpty() || isMassacre);
    AllianceMembersRankingActivity.Set(
        user.Alliance().HasAlliance() &&
        (AllianceRatingVisibility || user.GlobalEvents().GetAllianceTournamentPointsToBonusScale(*tournament.State)));
    for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Tournament);
    Tabs->SetTab(static_cast<int32_t>(CurrentState->TabToOpen));
}

}
