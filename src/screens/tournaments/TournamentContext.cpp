#include "screens/tournaments/TournamentContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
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
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TournamentProgressItemContext, Context, FIELD(RangeValue), FIELD(PointsValue), FIELD(IsReached))
VANTREL_TYPE(TournamentProgressContext, Context,
    FIELD(ProgressValue), FIELD(BonusScaleFactor), FIELD(DescriptionText), FIELD(AdditionalWarning),
    FIELD(MultiplierVisibility), FIELD(NeedsAlliance), FIELD(IsAllianceTournament), FIELD(OwnAlliance),
    FIELD(TraineeTimer), FIELD(RangeItemsList), METHOD(OnOpenEmbassyForm))
VANTREL_TYPE(PointsInfoItemContext, Context, FIELD(ActionDescription), FIELD(ActionPointsRange))
VANTREL_TYPE(TournamentRequirementItemContext, Context,
    FIELD(Name), FIELD(ButtonText), FIELD(CollectedPoints), FIELD(PointsVisibility), FIELD(HasPointsInfo),
    FIELD(IsExpandedDetails), FIELD(HeaderItem), FIELD(PointsInfoItems), METHOD(OnClick), METHOD(DetailsClicked))
VANTREL_TYPE(TournamentInfoContext, TournamentTabContext,
    FIELD(TournamentTitle), FIELD(InfoText), FIELD(GeneralInfoText), FIELD(MassacreTextVisibility), FIELD(ShowInfo),
    FIELD(IsCompleted), FIELD(Duration), FIELD(Progress), FIELD(RequirementsList), FIELD(OwnShare), FIELD(Reward),
    FIELD(CompletedInfo), METHOD(OnShowInfo))
VANTREL_TYPE(TournamentContext, FormContextBase,
    FIELD(HasPersonalRewards), FIELD(AllianceRatingVisibility), FIELD(AllianceMembersRankingActivity), FIELD(Tabs))

using enum TournamentStatsType;

void TournamentProgressItemContext::Set(const Params& params) {
    RangeValue.Set(Format(AppModel::GetCurrentCulture(), "{0}", params.Multiplier));
    PointsValue.Set(FormatHelper::FormatNumber(static_cast<double>(params.Points)));
    IsReached.Set(params.IsReached);
}

/// In some tournaments, the rewards are multiplied if the player or the alliance has enough points. Shows the current
/// multiplier and the points for the next one. If the player can't get the alliance's multiplier, shows the reason.
void TournamentProgressContext::Set(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& events = user.GlobalEvents();
    const auto state = TournamentHelper::GetTournamentInfoDisplayState(user, tournament);
    DescriptionText.Set(TournamentHelper::GetMultiplierExplanation(user, tournament));
    AdditionalWarning.Set(TournamentHelper::GetTrialWarning(state));
    NeedsAlliance.Set(state == TournamentMultiplierDisplayState::NotInAlliance);
    TraineeTimer->Set(user.Alliance().UserIsTrial() ? user.Alliance().UserTrialFinishExpectedDate() : std::nullopt,
                      DateFormatModes::Short);

    // A scale contains the multiplier for each number of points. If the tournament has a scale for the player's own
    // points, use it. Otherwise use the scale for the points of the alliance. Both are null if there is no multiplier.
    auto scale = events.GetTournamentPointsToBonusScale(*tournament.State);
    const bool isPersonal = scale != nullptr;
    if (!scale) scale = events.GetAllianceTournamentPointsToBonusScale(*tournament.State);
    IsAllianceTournament.Set(scale && !isPersonal && user.Alliance().HasAlliance());
    if (IsAllianceTournament) OwnAlliance->Set(user, user.Alliance().Id());
    MultiplierVisibility.Set(scale && !NeedsAlliance);
    if (scale) ShowMultipliers(*scale, events.GetTournamentCollectedPoints(*tournament.State));
}

/// Fills the progress bar. Each mark on the bar shows a higher multiplier and the points that it needs.
void TournamentProgressContext::ShowMultipliers(const PointsScale& scale, int64_t points) {
    const auto thresholds = scale.Items.Keys().OrderBy([](int64_t key) { return key; });
    constexpr double NoMultiplier = 1;
    BonusScaleFactor.Set(scale.GetPrev(points, NoMultiplier));  // the multiplier of the last reached threshold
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

/// The keys of the texts that explain how many points a type of action brings. `Header` is the summary, for example
/// "Defeat troops: more points for stronger troops". `Details` has one text for each case, for example for each type of
/// troops. The player can hide the details.
struct PointsInfo {
    const char* Header = nullptr;
    std::span<const char* const> Details = {};
    /// The name of the local setting that remembers whether the details are visible. Null if there are no details.
    const char* ExpandedSetting = nullptr;
};

/// Returns the explanation of the points for a type of action. `Header` is null if there is no explanation.
PointsInfo GetPointsInfo(TournamentStatsType type) {
#define VANTREL_INFO "forms-tournament-questActionInfo-"
    static constexpr const char* UnitTexts[] = {
        VANTREL_INFO "oneUnitDestroy-lightInfantry", VANTREL_INFO "oneUnitDestroy-heavyInfantry",
        VANTREL_INFO "oneUnitDestroy-heavyArmor", VANTREL_INFO "oneUnitDestroy-combatAviation"};
    static constexpr const char* ResourceTexts[] = {VANTREL_INFO "resourcesCollection-generalResources",
                                                    VANTREL_INFO "resourcesCollection-crystals"};
    switch (type) {
    case PvP:
    case TowerTroopsKilled:
    case DynamicMinePvP:
    case AllianceCityTroopsKilled:
        return {.Header = VANTREL_INFO "oneUnitDestroy",
                .Details = UnitTexts,
                .ExpandedSetting = "PointsInfoState_UnitsTournament"};
    case DynamicMineResourcesCollected:
        return {.Header = VANTREL_INFO "resourcesCollection",
                .Details = ResourceTexts,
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

/// Shows a type of action that brings points in the tournament, and the points that the player already got for it.
void TournamentRequirementItemContext::Set(const Params& params) {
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
    // The details are visible until the player hides them. So they are also visible if the setting doesn't exist yet.
    IsExpandedDetails.Set(info.ExpandedSetting &&
                          (!settings.IsExist(info.ExpandedSetting) || settings.GetInt(info.ExpandedSetting) != 0));
}

/// Shows or hides the detailed explanation of the points, and stores this choice in the local settings.
void TournamentRequirementItemContext::DetailsClicked() {
    const auto setting = GetPointsInfo(_params.StatisticsType).ExpandedSetting;
    if (!setting) return;
    IsExpandedDetails.Set(!IsExpandedDetails);
    LocalSettings settings;
    settings.SetInt(setting, IsExpandedDetails);
    settings.Save();
}

void TournamentRequirementItemContext::OnClick() {
    const auto open = [](const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); };
    const auto openTab = [](FormType type, int32_t tab) {
        AppViewModel::Forms()->Open(type, FormNavigation::OpenTab(tab));
    };
    const auto openOf = [](int32_t building, const ToOpen<FormType>& screen) {
        FormManagerExtensions::OpenIfBuilt(building, screen);
    };
    const auto openGenerals = [&](GeneralCenterCategory category) {
        openOf(BuildingTypeId::BuildingIdGeneralHeadquarters, New<GeneralsCenterState>(category));
    };
    const auto opener = Service<IFormOpener>();
    switch (_params.StatisticsType) {
    case PvP:
    case ResourcesRobbed:
    case TowerTroopsKilled:
    case DowngradeEnemyAllianceCity:
    case AllianceCityTroopsKilled:
    case TowerMassacre:
        QuestTransferBaseContext::OpenMap(_params.StatisticsType == PvP || _params.StatisticsType == ResourcesRobbed
                                              ? GlobalMapStates::Normal
                                              : GlobalMapStates::Towers);
        if (TournamentCallToActionState::Has(_params.StatisticsType))
            AppViewModel::Popups()->Open(New<TournamentCallToActionState>(_params.StatisticsType));
        return;
    case PvE:
    case PvEPayout: return opener->OpenRaidLocations();
    case DynamicMineResourcesCollected:
    case DynamicMinePvP: return opener->OpenDynamicMines();
    case TroopsTrained: return open(FormType::UnitShopForm);
    case BuildingsFinished: return AppViewModel::Forms()->Close();
    case TechnologiesFinished:
    case TechnologiesFinishedWithAdvancedBonuses:
        return open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
    case DragonMonsterKilled:
        return openOf(BuildingTypeId::BuildingIdDragon,
                      {FormType::DragonInfoForm, FormNavigation::OpenTab(DragonTab::Battle)});
    case DragonAbilityFinished:
        return openOf(BuildingTypeId::BuildingIdDragon,
                      {FormType::DragonInfoForm, FormNavigation::OpenTab(DragonTab::AbilitiesTree)});
    case UpgradeAllianceCity: return AllianceCityHelper::Open(AllianceCityTab::Info);
    case InventoryItemFinished: return openTab(FormType::CurrentUserInfoForm, FormTabs::HeroItems);
    case SkillFinished: return openOf(BuildingTypeId::BuildingIdSkillPointCenter, FormType::ObeliskForm);
    case TroopsRevive: {
        const auto paid = New<HospitalFormState>();
        paid->TabToOpen = HospitalTab::Hospital;
        return openOf(BuildingTypeId::BuildingIdHospital, paid);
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

/// Returns the general text about the tournament. In a massacre, alliances fight for towers, and the player can revive
/// a part of the lost troops. The text then says how many percent, or is "" if `showsMassacreText` is false. In other
/// tournaments, the text asks the player to earn points for the rewards.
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

/// Shows the rules of the tournament. While it is running, also shows how to get points. After its end, shows the
/// player's result instead.
void TournamentInfoContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    // In a massacre, only alliances fight for towers. So while the tournament is running, players without an alliance
    // don't need the text about lost troops.
    const bool showsMassacreText = tournament.IsCompleted() || user.Alliance().HasAlliance();
    MassacreTextVisibility.Set(showsMassacreText);
    TournamentTitle.Set(LocalizedText::TextOf(quest->Name));
    IsCompleted.Set(tournament.IsCompleted());
    Duration->Set(IsCompleted ? std::nullopt : state->TimeDeadline, DateFormatModes::ThreeValues,
                  {.ShowEmptyValues = true});
    // The alliance's points can also bring rewards, but only to members who have earned `UserRequiredPoints`
    // themselves. The text then mentions this number.
    const bool needsOwnPoints =
        quest->UserRequiredPoints > 0 && TournamentHelper::GetTournamentAlliancePointsBonuses(user, tournament);
    const String neededPoints = needsOwnPoints ? FormatHelper::Amount(quest->UserRequiredPoints) : String("");
    InfoText.Set(TournamentHelper::IsAllianceMarkerRequired(quest)
                     ? Localized("form-globalEvent-info-allinceTournament", neededPoints)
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
    auto ways = List<TournamentRequirementItemContext::Params>::New();
    const bool countsForAlliance = !quest->TournamentAlliancePointsBonuses.IsNullOrEmpty();
    const int32_t count = quest->StatisticsWeights ? quest->StatisticsWeights.Count() : 0;
    for (int32_t i = 0; i < count; ++i) {
        const auto type = quest->StatisticsWeights[i]->StatsType;
        const auto gathered =
            standing->GatheredUserPoints
                ? standing->GatheredUserPoints.FirstOrDefault([&](const auto& item) { return item->StatsType == type; })
                : nullptr;
        // Each row shows how many points the player has got in this way, unless the tab shows the number elsewhere:
        // - If the points count for the alliance, `OwnShare` shows their sum.
        // - If there is only one way to get points, the number stands next to the rewards for points. But tournaments
        //   that only reward the best players have no such rewards.
        const bool isShownWithRewards = count == 1 && !quest->IsRatingOnlyTournament;
        const bool showsPoints = !countsForAlliance && !isShownWithRewards;
        ways.Add({type, static_cast<int64_t>(gathered ? gathered->Value : 0), showsPoints});
    }
    OwnShare.Set(countsForAlliance ? Localized("forms-tournament-ownShare",
                                               FormatHelper::Amount(static_cast<int64_t>(standing->AllianceUserPoints)))
                                   : String(""));
    RequirementsList->Set(ways);
}

TournamentContext::TournamentContext() {
    Tabs->InitWithTabs({New<TournamentInfoContext>(), New<TournamentPersonalRatingsContext>(),
                        New<TournamentAllianceRatingsContext>(), New<TournamentAllianceMembersRatingContext>()});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChanged);
}

void TournamentContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms-tournamentForm-title"); }

/// Opens the requested tab, and hides the tabs with rankings that this tournament doesn't have. If the player has
/// already collected the reward, there is nothing left to show. Then returns to the previous screen.
void TournamentContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, CurrentState ? CurrentState->Tournament : UserRef<QuestState>());
    const bool isRewardCollected = tournament && !tournament.IsOpen(user);
    if (!tournament || isRewardCollected) return AppViewModel::Forms()->OpenPrevious();
    const auto& quest = *tournament.Quest;
    const bool isMassacre = tournament.StatsType() == TowerMassacre;
    HasPersonalRewards.Set(!quest.TournamentUserPointsBonuses.IsNullOrEmpty() ||
                           !quest.TournamentUserRatingToBonuses.IsNullOrEmpty() ||
                           !quest.TournamentGroupRatingBonuses.IsNullOrEmpty());
    // A massacre, in which alliances fight for towers, has a ranking of alliances even if the alliance's points bring
    // no rewards.
    AllianceRatingVisibility.Set(!quest.TournamentAlliancePointsBonuses.IsNullOrEmpty() || isMassacre);
    AllianceMembersRankingActivity.Set(
        user.Alliance().HasAlliance() &&
        (AllianceRatingVisibility || user.GlobalEvents().GetAllianceTournamentPointsToBonusScale(*tournament.State)));
    for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Tournament);
    Tabs->SetTab(CurrentState->TabToOpen);
}

}
