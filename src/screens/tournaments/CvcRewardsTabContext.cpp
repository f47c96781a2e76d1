#include "screens/tournaments/CvcRewardsTabContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentRoundData.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(CvcPrizeItemContext, Context, FIELD(Text), FIELD(IsAchieved), FIELD(Prize))
VANTREL_TYPE(CvcContributionProgressItemContext, Context, FIELD(RangeValue))
VANTREL_TYPE(CvcRewardsTabContext, TournamentTabContext,
    FIELD(TabIndex), FIELD(IsRoundOver), FIELD(RoundEndedText), FIELD(RequiredContributionPointsText),
    FIELD(ButtonText), FIELD(LeagueRewardsForWinningRound), FIELD(OwnRewardsForWinningRound),
    FIELD(RewardsForOwnContribution), FIELD(ContributionPoints), FIELD(ProgressValue), FIELD(RangeList),
    FIELD(Milestones), FIELD(Alliance), FIELD(Tier), FIELD(Position), FIELD(RoundsBar), FIELD(IsMember),
    FIELD(IsNewAllianceMember), FIELD(LacksContributionPoints), FIELD(IsTableTypeSelectorAvailable),
    FIELD(MaxPointsRewards), FIELD(MinPointsRewards), FIELD(MaxPoints), FIELD(MinPoints), FIELD(HasNoPrizes),
    FIELD(LeagueDuelTournamentRewards), FIELD(AllianceCitySkinReceived), METHOD(OnClick), METHOD(ToggleTableMode))

/// Shows a row with the rewards for reaching a number of points or a place. `Text` names this number or place.
void CvcPrizeItemContext::Set(const UserReadGuard& user, const Data& data) {
    Text.Set(data.Text);
    IsAchieved.Set(data.IsAchieved);
    auto trophies = List<Ref<TrophyItemData>>::New();
    for (const auto& prize : data.Prizes)
        trophies.AddRange(TrophyDataFactory::Get(user, prize, {.ValueFormatRequired = true}));
    Prize->Set(trophies);
}

void CvcContributionProgressItemContext::Set(int64_t points) { RangeValue.Set(FormatHelper::Amount(points)); }

/// Shows what the player and the alliance get for the round and for the whole tournament.
void CvcRewardsTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    // Show the alliance with which the player has taken part, because the player may have left it since then.
    Alliance->Set(user, standing.AllianceId, _refresh);
    Alliance->VictoryPoints.Set(standing.VictoryPoints);
    Tier.Set(_leagues ? CvcLeagues::GetName(*_leagues, standing.AllianceLeague) : String(""));
    Position.Set(standing.CvCSummaryInfo ? vantrel::ToString(standing.CvCSummaryInfo->LeaguePosition) : String(""));
    const bool areResultsLoaded = RoundsBar->Set(tournament);
    if (!areResultsLoaded) RefreshUntilLoaded();
    ContributionPoints.Set(tournament.UserPoints());
    ShowRound(user, tournament);
    ShowContribution(user, tournament);
    ShowTournamentPrizes(user, tournament);
    ShowTournamentResult(user, tournament);
    const int32_t rewardsCount = LeagueRewardsForWinningRound->Count() + OwnRewardsForWinningRound->Count() +
                                 RewardsForOwnContribution->Count();
    const bool hasReward = _placePrize || rewardsCount > 0;
    ButtonText.SetLocalizedValue(hasReward ? "forms-questInfo-claimReward" : "global-app_ok");
}

/// Returns all rewards that a player with this number of points gets. A scale lists the rewards of one type, for
/// example resources, with the points that they need. If a scale offers several options to choose from, the result
/// contains all of them. `multiplier` increases the quantities.
static List<Ref<const UserPrize>> GetPrizesFor(int64_t points, const TournamentRewardHelper::Scales& scales,
                                               double multiplier) {
    auto prizes = List<Ref<const UserPrize>>::New();
    for (const auto& scale : scales)
        for (const auto& steps : TournamentRewardHelper::GetOptions(*scale))
            if (const auto prize = TournamentRewardHelper::GetReachedPrize(steps, points))
                prizes.Add(prize->Scale(multiplier));
    return prizes;
}

/// Returns the numbers of points at which the player gets a further reward. The progress bar has a mark for each of
/// them. Reads them only from the first scale, so rewards at other numbers of points in the other scales have no mark.
static List<int64_t> GetThresholds(const TournamentRewardHelper::Scales& scales) {
    auto thresholds = List<int64_t>::New();
    if (scales.Count() == 0) return thresholds;
    const auto steps = TournamentRewardHelper::GetOptions(*scales[0])[0];
    for (const auto& [points, prize] : steps) thresholds.Add(points);
    return thresholds;
}

/// Returns the filled part of the progress bar, from 0 to 1. Once the player has passed the second-to-last mark, the
/// whole bar is filled, although the last reward isn't reached yet.
static double GetFilledPart(const List<int64_t>& thresholds, int64_t points) {
    const int32_t count = thresholds.Count();
    const bool isAtLastStep = count == 1 || (count > 1 && points > thresholds[count - 2]);
    return isAtLastStep ? 1 : GlobalEventsHelper::GetRangeProgressValue(thresholds, points);
}

/// Shows a list with the rewards for the player's own points, and a bar with the progress to the next reward.
void CvcRewardsTabContext::ShowContribution(const UserReadGuard& user, const TournamentInfo& tournament) {
    const double multiplier = TournamentHelper::GetTournamentMultiplier(user, tournament);
    const auto scales = TournamentRewardHelper::GetUsefulScales(user, tournament.Quest->TournamentUserPointsBonuses);
    const auto thresholds = GetThresholds(scales);
    // A button (`IsTableTypeSelectorAvailable`) hides the rewards that the player has already reached. It is only
    // useful if the player has reached some rewards but not all. Without the button, all rewards are shown.
    IsTableTypeSelectorAvailable.Set(thresholds.Count() > 0 && thresholds.First() <= ContributionPoints &&
                                     ContributionPoints <= thresholds.Last());
    const bool hidesAchieved = HidesReachedRewards && IsTableTypeSelectorAvailable;
    auto milestones = List<CvcPrizeItemContext::Data>::New();
    for (const int64_t points : thresholds) {
        const bool isAchieved = points <= ContributionPoints;
        if (points > 0 && !(hidesAchieved && isAchieved))
            milestones.Add({FormatHelper::Amount(points), GetPrizesFor(points, scales, multiplier), isAchieved});
    }
    Milestones->Set(user, milestones);
    ProgressValue.Set(GetFilledPart(thresholds, ContributionPoints));
    RangeList->Set(thresholds);
}

void CvcRewardsTabContext::ToggleTableMode() {
    HidesReachedRewards.Set(!HidesReachedRewards);
    MarkAsDirty();
}

void CvcRewardsTabContext::SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues) {
    _leagues = leagues;
    MarkAsDirty();
}

/// Shows the reward for winning the round. While the round is running, shows what the alliance and the player can win.
/// Afterwards, shows the result and what the player gets. If the alliance has won but the player gets no share, shows
/// the reason.
void CvcRewardsTabContext::ShowRound(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    IsRoundOver.Set(tournament.IsCompleted());
    const auto& competitor = standing->CompetitorAllianceData;
    _opponent->Set(user, competitor ? competitor->CompetitorAllianceId : std::nullopt, _refresh);
    const int32_t result = TournamentRewardHelper::GetRoundResult(*standing);
    const bool hasWon = IsRoundOver && result > 0;
    const bool canStillWin = !IsRoundOver;
    const bool hasShare = TournamentRewardHelper::GetsShareOfVictory(user, *standing);
    // Set the reason why the player gets no share. If `IsNewAllianceMember` is true, the screen shows a text, and
    // `IsMember` selects it: "joined too late" or "left the alliance". The text also appears during the round as a
    // warning.
    IsMember.Set(user.Alliance().UserAllianceId() == standing->AllianceId);
    IsNewAllianceMember.Set(!hasShare && (hasWon || canStillWin));
    LacksContributionPoints.Set(hasWon && hasShare && ContributionPoints < quest->UserRequiredPoints);
    if (quest->UserRequiredPoints > 0 && (canStillWin || LacksContributionPoints))
        RequiredContributionPointsText.SetLocalizedValue("forms-cvcTournament-roundReward-requiredPoints",
                                                         quest->UserRequiredPoints);
    else
        RequiredContributionPointsText.Set("");
    const bool getsReward = TournamentRewardHelper::HasPrizeOfVictory(user, tournament);
    _victoryReward = canStillWin || getsReward ? state->StaticBonuses : nullptr;
    ShowVictoryReward(user);
    if (IsRoundOver && state->RoundData) ShowRoundResult(user, tournament, result);
}

/// Shows the reward for winning the round in two lists: what the alliance gets, and what each member gets.
void CvcRewardsTabContext::ShowVictoryReward(const UserReadGuard& user) {
    const auto items = TrophyDataFactory::Get(user, _victoryReward, {.ValueFormatRequired = true});
    const auto isForAlliance = [](const auto& item) { return item->TrophyType == TrophyTypes::AllianceResources; };
    LeagueRewardsForWinningRound->Set(items.Where(isForAlliance));
    OwnRewardsForWinningRound->Set(items.Where([&](const auto& item) { return !isForAlliance(item); }));
}

/// Shows who has won the round, and the rewards for the player's own points. `result` is 1 if the player's alliance has
/// won, 0 for a draw, and -1 if it has lost.
void CvcRewardsTabContext::ShowRoundResult(const UserReadGuard& user, const TournamentInfo& tournament,
                                           int32_t result) {
    const auto& round = *tournament.State->RoundData;
    const char* resultKey = "forms-cvcTournament-rewardTab-roundDrawn";
    if (result > 0) resultKey = "forms-cvcTournament-rewardTab-roundWon";
    if (result < 0) resultKey = "forms-cvcTournament-rewardTab-roundLost";
    RoundEndedText.Set(CvcRound::GetText(round, resultKey));
    const bool isLastRound = round.CurrentRound == round.NumberOfRounds;
    if (isLastRound)
        RoundEndedText.SetFormat("{0}\n{1}", Localized("forms-tournament-successfullyCompleted-caption"),
                                 RoundEndedText.Value());
    RewardsForOwnContribution->Set(
        TournamentRewardHelper::GetEarnedRewards(user, tournament.Quest->TournamentUserPointsBonuses,
                                                 ContributionPoints,
                                                 TournamentHelper::GetTournamentMultiplier(user, tournament)));
}

/// At the end of the tournament, an alliance gets a reward that depends on its league, its number of victories and its
/// place in the league. Returns these rewards for the league of the player's alliance. Returns null if there are none
/// or if the leagues aren't loaded yet.
Ref<const RoundVictoryPointsScale> CvcRewardsTabContext::GetLeaguePrizes(const TournamentInfo& tournament) const {
    const auto& leagues = tournament.Quest->TournamentAllianceSummaryRatingBonuses;
    if (leagues.IsNullOrEmpty() || !_leagues) return nullptr;
    // The first entry is for league 1, the second one for league 2, and so on. The last entry is for the highest
    // league, and for leagues that have no entry of their own.
    const int32_t ownLeague = tournament.Standing->AllianceLeague;
    const auto prizes = CvcLeagues::IsHighest(*_leagues, ownLeague)
                            ? leagues.Last()
                            : leagues[std::clamp(ownLeague, 1, leagues.Count()) - 1];
    return prizes && !prizes->PointsToScale.IsNullOrEmpty() ? prizes : nullptr;
}

/// Returns one row for each place in the league that brings a reward. In a list with at least four rows, the last one
/// also stands for all lower places and gets a plus sign. Example: "1", "2", "3", "4+".
static List<CvcPrizeItemContext::Data> GetPrizesOfPlaces(const Ref<const BonusScale>& prizes) {
    auto items = List<CvcPrizeItemContext::Data>::New();
    if (!prizes || prizes->IsEmpty()) return items;
    const auto places = prizes->Items.Keys().OrderBy([](int64_t key) { return key; });
    for (const int64_t place : places) {
        constexpr int32_t MinRowsForPlus = 4;
        const bool isForLowerPlaces = places.Count() >= MinRowsForPlus && place == places.Last();
        if (const auto prize = TournamentRewardHelper::GetPrizeOfPlace(prizes, static_cast<int32_t>(place)))
            items.Add({vantrel::ToString(place) + (isForLowerPlaces ? "+" : ""), {prize}});
    }
    return items;
}

/// Shows what alliances can win at the end of the tournament. The reward depends on the number of victories and on the
/// place in the league. The tab has room for two lists of places: one for the highest number of victories that brings a
/// reward (`MaxPoints`), and one for one victory less (`MinPoints`).
void CvcRewardsTabContext::ShowTournamentPrizes(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto prizes = GetLeaguePrizes(tournament);
    HasNoPrizes.Set(!prizes && _leagues);  // while `_leagues` is null, the rewards aren't known yet
    if (!prizes) {
        MaxPointsRewards->Clear();
        return MinPointsRewards->Clear();
    }
    MaxPoints.Set(prizes->PointsToScale.FindMax([](const auto& item) { return item.Key; }).Key);
    MinPoints.Set(MaxPoints - 1);
    MaxPointsRewards->Set(user, GetPrizesOfPlaces(prizes->PointsToScale.GetValueOrDefault(MaxPoints)));
    MinPointsRewards->Set(user, GetPrizesOfPlaces(prizes->PointsToScale.GetValueOrDefault(MinPoints)));
}

/// After the last round, shows the reward for the alliance's final place in its league. The reward also depends on the
/// number of victories (`VictoryPoints`). Before the end of the last round, shows nothing.
void CvcRewardsTabContext::ShowTournamentResult(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    const auto& round = state->RoundData;
    const bool isTournamentOver =
        IsRoundOver && round && round->CurrentRound == round->NumberOfRounds && standing->CvCSummaryInfo;
    const auto prizesOfLeague = isTournamentOver ? GetLeaguePrizes(tournament) : nullptr;
    const auto prizesOfPlaces =
        prizesOfLeague ? prizesOfLeague->PointsToScale.GetValueOrDefault(standing->VictoryPoints) : nullptr;
    const auto prizes = prizesOfPlaces && !prizesOfPlaces->IsEmpty()
                            ? prizesOfPlaces->Items.GetValueOrDefault(standing->CvCSummaryInfo->LeaguePosition)
                            : nullptr;
    _placePrize = prizes.IsNullOrEmpty() ? nullptr : prizes[0];
    AllianceCitySkinReceived.Set(_placePrize && _placePrize->AllianceCitySkinTypeId);
    LeagueDuelTournamentRewards->Set(TrophyDataFactory::Get(user, _placePrize));
}

/// Collects all rewards of the round and returns to the previous screen. If the player still has to choose between
/// rewards, only shows a message.
void CvcRewardsTabContext::OnClick() {
    // In other tournaments, a list can also contain rewards for the alliance's points, after the personal ones. This
    // list contains only personal rewards.
    const int32_t personalCount = RewardsForOwnContribution->Count();
    const auto selected =
        TournamentCompletedInfoContext::GetSelectedReward(*RewardsForOwnContribution, personalCount);
    if (!selected || _tournament.IsNull()) return;
    const auto user = AppModel::ReadUser();
    const TournamentInfo tournament(user, _tournament);
    if (!tournament) return;
    const auto round = tournament.State;
    const auto reward = TournamentRewardHelper::GetChosenRewards(
                            user, tournament.Quest->TournamentUserPointsBonuses, tournament.UserPoints(),
                            TournamentHelper::GetTournamentMultiplier(user, tournament), *selected)
                            ->Merge(_victoryReward)
                            ->Merge(_placePrize);
    reward->AllianceResources = nullptr;  // the alliance has already received its resources at the end of the round
    const auto collect =
        DoLater(New<CloseQuestCmd>(round, *selected, reward), [] { AppViewModel::Forms()->OpenPreviousSync(); });
    ResourcesCapacityHelper::TakeReward(reward, collect);
}

}
