#include "screens/tournaments/CvcTournamentContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentRoundData.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rules/GlobalEventsHelper.h"
#include "screens/rules/MissingNotes.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

#define VANTREL_CVC_TYPE(Type, Base, ...) VANTREL_TYPE(Type, Base, "Assets.Vantrel.ViewModel.Forms.CvcTournament." #Type, __VA_ARGS__)
VANTREL_CVC_TYPE(CvcAllianceContext, SimpleContext, FIELD(AllianceNote), FIELD(VictoryPoints), FIELD(Points), FIELD(ShowTrophies), FIELD(IsKnown),
    FIELD(IsDeleted), METHOD(OnClick))
VANTREL_CVC_TYPE(CvcInfoTabContext, TournamentTabContext, FIELD(Round), FIELD(TournamentDescription), FIELD(TimerText), FIELD(Time),
    FIELD(Own), FIELD(Opponent), FIELD(IsUserDismissed))
VANTREL_CVC_TYPE(CvcRoundObjectiveItem, SimpleContext, FIELD(Description), FIELD(Value), FIELD(OwnPoints), FIELD(OponentPoints))
VANTREL_CVC_TYPE(CvcRound, SimpleContext, FIELD(Number), FIELD(RoundState))
VANTREL_CVC_TYPE(CvcRoundsBarContext, SimpleContext, FIELD(Rounds))
VANTREL_CVC_TYPE(CvcTournamentTabContext, TournamentTabContext, FIELD(TimeRemaining), FIELD(Own), FIELD(Opponent), FIELD(RoundResult),
    FIELD(RoundObjectives), FIELD(RoundsBar))
VANTREL_CVC_TYPE(CvcPrizeItemContext, SimpleContext, FIELD(Text), FIELD(IsAchived), FIELD(Prize))
VANTREL_CVC_TYPE(CvcContributionProgressItemContext, SimpleContext, FIELD(RangeValue))
VANTREL_CVC_TYPE(CvcRewardsTabContext, TournamentTabContext, FIELD(TabIndex), FIELD(IsRoundOver), FIELD(RoundEndedText),
    FIELD(RequiredContributionPointsText), FIELD(ButtonText), FIELD(LeagueRewardsForWinningRound), FIELD(OwnRewardsForWinningRound), FIELD(RewardsForOwnContribution),
    FIELD(ContributionPoints), FIELD(ProgressValue), FIELD(RangeList), FIELD(Milestones), FIELD(Alliance), FIELD(Tier), FIELD(Position),
    FIELD(RoundsBar), FIELD(IsNewAllianceMember), FIELD(LacksContributionPoints), FIELD(ShowOnlyNearestReward),
    FIELD(IsTableTypeSelectorAvailable), FIELD(MaxPointsRewards), FIELD(MinPointsRewards), FIELD(MaxPoints), FIELD(MinPoints),
    FIELD(LeagueDuelTournamentRewards), FIELD(AllianceCitySkinReceived), METHOD(OnClick), METHOD(TogleTableMode))
VANTREL_CVC_TYPE(RoundItem, CvcRound, FIELD(AllianceContext), FIELD(IsAllianceDeleted), METHOD(OnClick))
VANTREL_CVC_TYPE(RankingItemContext, SimpleContext, FIELD(AllianceContext), FIELD(PlaceNumber), FIELD(Points), FIELD(TierState),
    FIELD(TrophiesValue), FIELD(Rounds), FIELD(IsWinCurrentRound), FIELD(DisableAlliance), METHOD(OnClick))
VANTREL_CVC_TYPE(CvcRankingTabContext, TournamentTabContext, FIELD(Own), FIELD(TierValue), FIELD(PositionValue),
    FIELD(ShowMyLeague), FIELD(DropDownMenu), FIELD(RankingItems), FIELD(ShowOverlay), FIELD(ShowEmptyString),
    FIELD(LastScrollPosition), METHOD(SwichTable))
VANTREL_CVC_TYPE(CvcTournamentContext, FormContextBase, FIELD(Tabs), FIELD(IsRunning))

template <class... Args>
static String Text(const String& key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}
static bool IsHighestLeague(const GetCvCLeaguesDistributionOutput& leagues, int32_t league) {
    return league == leagues.LeagueToAlliancesNumber.Max([](const auto& item) { return item.Key; });
}
/// The highest one always has the same name.
static String GetLeagueName(const GetCvCLeaguesDistributionOutput& leagues, int32_t league) {
    constexpr int32_t Highest = 6;
    return Text(Format("forms-cvcRanking-sortOrder-{0}", IsHighestLeague(leagues, league) ? Highest : league));
}
static String TextOfRound(const TournamentRoundData& round, const char* key = "forms-cvcTournament-infoTab-round") {
    return Text(key, TournamentHelper::GetRoundNumber(round.CurrentRound), TournamentHelper::GetRoundNumber(round.NumberOfRounds));
}
static std::optional<int64_t> GetOpponent(const QuestCompletionTournament& standing) {
    return standing.CompetitorAllianceData ? standing.CompetitorAllianceData->CompetitorAllianceId : std::nullopt;
}

void CvcAllianceContext::Set(const UserReadGuard& user, std::optional<int64_t> allianceId, const Action<>& onLoaded) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    IsKnown.Set(note != nullptr);
    IsDeleted.Set(note && note->DeletionTime);
    AllianceNote->Set(user, note);
    if (note || !allianceId || std::exchange(_asked, *allianceId) == *allianceId) return;
    MissingNotes::AwaitAlliance(*allianceId, onLoaded);
}

void CvcInfoTabContext::Set(const Ref<const GlobalEvent>& event) {
    _event = event;
    MarkAsDirtyAndResubscribe();
}

void CvcInfoTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    if (!state->RoundData) return;
    TournamentDescription.Set(LocalizedText::TextOf(quest->IntroText));
    Round.Set(TextOfRound(*state->RoundData));
    TimerText.SetLocalizedValue("forms-cvcTournament-time");
    Time->Set(state->TimeDeadline, DateFormatModes::ThreeValues);
    ShowTrophies(true);
    const auto& opponent = standing->CompetitorAllianceData;
    ShowAlliances(user, GetOpponent(*standing), standing->VictoryPoints, opponent ? opponent->CompetitorVictoryPoints : 0);
}

void CvcInfoTabContext::Refresh(const UserReadGuard& user) {
    if (!_event) return TournamentTabContext::Refresh(user);
    const auto& teaser = _event->TeaserData;
    if (!_event->GlobalEventQuestData || !teaser || !teaser->Round) return;
    TournamentDescription.Set(LocalizedText::TextOf(_event->GlobalEventQuestData->Quest->IntroText));
    Round.Set(TextOfRound(*teaser->Round));
    TimerText.SetLocalizedValue("forms-cvcTournament-infoTab-commencesIn");
    Time->Set(_event->DateFilter ? _event->DateFilter->DateFrom : std::nullopt, DateFormatModes::ThreeValues, {},
              [] { AppViewModel::Forms()->OpenPrevious(); });
    const auto& tournament = teaser->Tournament;
    IsUserDismissed.Set(user.Alliance().HasAlliance() && !tournament);
    ShowTrophies(tournament && teaser->Round->CurrentRound > 1);
    if (!tournament) return;
    const auto& opponent = tournament->CompetitorData;
    ShowAlliances(user, opponent ? opponent->CompetitorAllianceId : std::nullopt, tournament->VictoryPoints,
                  opponent ? opponent->CompetitorVictoryPoints : 0);
}

void CvcInfoTabContext::ShowAlliances(const UserReadGuard& user, std::optional<int64_t> opponent, int32_t ownPoints, int32_t opponentPoints) {
    Own->Set(user, user.Alliance().UserAllianceId(), _refresh);
    Own->VictoryPoints.Set(ownPoints);
    Opponent->Set(user, opponent, _refresh);
    Opponent->VictoryPoints.Set(opponentPoints);
}

void CvcInfoTabContext::ShowTrophies(bool isOn) {
    Own->ShowTrophies.Set(isOn);
    Opponent->ShowTrophies.Set(isOn);
}

void CvcRoundObjectiveItem::Set(const Data& data) {
    Description.Set(TournamentHelper::DescriptionByStats(data.Type));
    Value.Set(data.Value);
    OwnPoints.Set(static_cast<int64_t>(data.OwnPoints));
    OponentPoints.Set(static_cast<int64_t>(data.OpponentPoints));
}

void CvcRound::Set(const Data& data) {
    Number.Set(TournamentHelper::GetRoundNumber(data.Number));
    RoundState.Set(static_cast<int32_t>(data.RoundState));
}

CvcRound::State CvcRound::GetState(CvCResult result) {
    switch (result) {
        case CvCResult::Unknown: return State::NotStarted;
        case CvCResult::Draw: return State::Draw;
        case CvCResult::Lost: return State::Defeated;
        default: return State::Won;
    }
}

static List<CvcRound::Data> GetRounds(const Ref<const CvCTournamentTableRecord>& record, int32_t count, int32_t current) {
    auto rounds = List<CvcRound::Data>::New();
    for (int32_t number = 1; number <= count; ++number) {
        const bool isKnown = record && record->VictoryStatuses && number <= record->VictoryStatuses.Count();
        rounds.Add({number, number == current ? CvcRound::State::Current
                            : isKnown         ? CvcRound::GetState(record->VictoryStatuses[number - 1])
                                              : CvcRound::State::NotStarted});
    }
    return rounds;
}

void CvcRoundsBarContext::Set(const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    const std::pair now(state->PrototypeId, state->StateId);
    if (!state->RoundData || _shown == now) return;
    _shown = now;
    _count = state->RoundData->NumberOfRounds;
    _current = state->RoundData->CurrentRound;
    Fill(nullptr);
    New<GetCvCTournamentTableRecordCmd>(state->PrototypeId, standing->AllianceId)
        ->IfOk([self = Ref(this)](const Ref<GetCvCTournamentTableRecordCmd>& cmd) {
            if (const auto output = cmd->Response()->Output()) self->Fill(output->Record);
        })
        ->Execute();
}

void CvcRoundsBarContext::Fill(const Ref<const CvCTournamentTableRecord>& record) { Rounds->Set(GetRounds(record, _count, _current)); }

void CvcTournamentTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    const auto opponent = GetOpponent(standing);
    TimeRemaining->Set(tournament.State->TimeDeadline, DateFormatModes::ThreeValues);
    Own->Set(user, standing.AllianceId, _refresh);
    Opponent->Set(user, opponent, _refresh);
    const auto own = GetPoints(tournament, standing.AllianceId);
    const auto others = GetPoints(tournament, opponent);
    const auto sum = [](const Points& points) { return static_cast<int64_t>(points.Sum([](const auto& item) { return item.Value; })); };
    Own->Points.Set(sum(own));
    Opponent->Points.Set(sum(others));
    RoundResult.Set((Own->Points > Opponent->Points) - (Own->Points < Opponent->Points));
    const auto& objectives = tournament.Quest->StatisticsWeights;
    RoundObjectives->Set(objectives ? objectives.Select([&](const auto& objective) {
        const auto type = objective->StatsType;
        return CvcRoundObjectiveItem::Data{type, objective->Value, own.GetValueOrDefault(type), others.GetValueOrDefault(type)};
    }) : nullptr);
    RoundsBar->Set(tournament);
}

/// The members' points, which come with their rating.
CvcTournamentTabContext::Points CvcTournamentTabContext::GetPoints(const TournamentInfo& tournament, std::optional<int64_t> allianceId) {
    auto points = Points::New();
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    if (!note) return points;
    const int32_t id = tournament.State->PrototypeId;
    auto& ratings = AppModel::Ratings();
    if (ratings.CheckIfRatingUpdatePossible(*allianceId, id))
        New<GetAlliancesUsersTournamentRatingCmd>(static_cast<int32_t>(note->MembersCount), id, *allianceId)
            ->DisableErrorPopup()
            ->IfOk(_refresh)
            ->Execute();
    const auto rating = ratings.GetRatingTop(RatingPeriod::AllTime, RatingManager::GetAllianceUsersRatingId(id, *allianceId));
    if (!rating || !rating->Items) return points;
    for (const auto& item : rating->Items) {
        const auto member = AppModel::UserNotes()[item->EntityId];
        const auto scores = member && member->TournamentIdToUserScores ? member->TournamentIdToUserScores.GetValueOrDefault(id) : nullptr;
        if (scores)
            for (const auto& score : scores)
                if (tournament.Quest->StatisticsWeights.Any([&](const auto& objective) { return objective->StatsType == score->StatsType; }))
                    points.GetOrAdd(score->StatsType) += score->Value;
    }
    return points;
}

void CvcPrizeItemContext::Set(const UserReadGuard& user, const Data& data) {
    Text.Set(data.Text);
    IsAchived.Set(data.IsAchieved);
    auto trophies = List<Ref<TrophyItemData>>::New();
    for (const auto& prize : data.Prizes) trophies.AddRange(TrophyDataFactory::Get(user, prize, {.ValueFormatRequired = true}));
    Prize->Set(trophies);
}

void CvcContributionProgressItemContext::Set(int64_t points) { RangeValue.Set(TournamentHelper::GetPoints(points)); }

void CvcRewardsTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    Alliance->Set(user, user.Alliance().UserAllianceId(), _refresh);
    Alliance->VictoryPoints.Set(standing.VictoryPoints);
    Tier.Set(_leagues ? GetLeagueName(*_leagues, standing.AllianceLeague) : String(""));
    Position.Set(standing.CvCSummaryInfo ? vantrel::ToString(standing.CvCSummaryInfo->LeaguePosition) : String(""));
    RoundsBar->Set(tournament);
    ContributionPoints.Set(tournament.UserPoints());
    ShowRound(user, tournament);
    ShowContribution(user, tournament);
    ShowTournamentPrizes(user, tournament);
    ShowTournamentResult(user, tournament);
}

void CvcRewardsTabContext::ShowContribution(const UserReadGuard& user, const TournamentInfo& tournament) {
    auto milestones = List<CvcPrizeItemContext::Data>::New();
    auto thresholds = List<int64_t>::New();
    const double multiplier = TournamentHelper::GetTournamentMultiplier(user, tournament);
    const auto scales = TournamentRewardHelper::GetUsefulScales(user, tournament.Quest->TournamentUserPointsBonuses);
    // All that so many points bring, with each of the ways that the player has to choose from.
    const auto getPrizes = [&](int64_t points) {
        auto prizes = List<Ref<const UserPrize>>::New();
        for (const auto& scale : scales)
            for (const auto& steps : TournamentRewardHelper::GetOptions(*scale))
                if (const auto reached = steps.Where([&](const auto& step) { return step.Points <= points; }); reached.Count() > 0)
                    prizes.Add(reached.Last().Prize->Scale(multiplier));
        return prizes;
    };
    const auto steps = scales.Count() > 0 ? TournamentRewardHelper::GetOptions(*scales[0])[0] : TournamentRewardHelper::Steps::New();
    for (const auto& [points, prize] : steps) {
        thresholds.Add(points);
        const bool isAchieved = points <= ContributionPoints;
        if (points > 0 && !(ShowOnlyNearestReward && isAchieved))
            milestones.Add({TournamentHelper::GetPoints(points), getPrizes(points), isAchieved});
    }
    Milestones->Set(user, milestones);
    // The last step is as good as done once the player works towards it.
    const bool isLast = thresholds.Count() > 0 && (thresholds.Count() == 1 || ContributionPoints > thresholds[thresholds.Count() - 2]);
    ProgressValue.Set(isLast ? 1 : GlobalEventsHelper::GetRangeProgressValue(thresholds, ContributionPoints));
    RangeList->Set(thresholds);
    IsTableTypeSelectorAvailable.Set(thresholds.Count() > 0 && thresholds.First() <= ContributionPoints &&
                                     ContributionPoints <= thresholds.Last());
}

void CvcRewardsTabContext::TogleTableMode() {
    ShowOnlyNearestReward.Set(!ShowOnlyNearestReward);
    MarkAsDirty();
}

/// Above 0 when the alliance beat the other one, 0 for a draw. Who has no opponent any more has won.
static int32_t GetResult(const QuestCompletionTournament& standing) {
    const auto& opponent = standing.CompetitorAllianceData;
    if (!opponent || !opponent->CompetitorAllianceId) return 1;
    const auto note = AppModel::AllianceNotes()[*opponent->CompetitorAllianceId];
    if (note && note->DeletionTime) return 1;
    const auto own = standing.AllianceOverallPoints, others = opponent->CompetitorAllianceOverallPoints;
    return (own > others) - (own < others);
}

/// Who joined late has no share in the victories of a round, unless he leads the alliance.
static bool IsFullMember(const UserReadGuard& user, const QuestCompletionTournament& standing) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance() || alliance.UserIsTrial()) return false;
    const auto joined = alliance.UserJoinDate();
    if (alliance.IsAllianceLead() || !standing.CvCSummaryInfo || !joined) return true;
    const auto trialEnd = alliance.UserTrialFinishExpectedDate().value_or(
        *joined + TimeSpan::FromHours(StaticData::Current()->AllianceData->TrialPeriodHours));
    const auto half = TimeSpan((standing.TournamentEndDate - standing.TournamentStartDate).Ticks() / 2);
    return trialEnd <= standing.TournamentStartDate + half;
}

void CvcRewardsTabContext::SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues) {
    _leagues = leagues;
    MarkAsDirty();
}

void CvcRewardsTabContext::ShowRound(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    IsRoundOver.Set(tournament.IsCompleted());
    RequiredContributionPointsText.SetLocalizedValue("forms-cvcTournament-roundReward-requiredPoints", quest->UserRequiredPoints);
    const int32_t result = GetResult(*standing);
    const bool hasWon = IsRoundOver && result > 0;
    const bool isNew = !IsFullMember(user, *standing);
    IsNewAllianceMember.Set(isNew && (hasWon || !IsRoundOver));
    LacksContributionPoints.Set(hasWon && !isNew && ContributionPoints < quest->UserRequiredPoints);
    const bool getsVictory = !IsRoundOver || (hasWon && !isNew && !LacksContributionPoints);
    const auto victory = TrophyDataFactory::Get(user, getsVictory ? state->StaticBonuses : nullptr, {.ValueFormatRequired = true});
    const auto isForAlliance = [](const auto& item) { return item->TrophyType == TrophyTypes::AllianceResources; };
    LeagueRewardsForWinningRound->Set(victory.Where(isForAlliance));
    OwnRewardsForWinningRound->Set(victory.Where([&](const auto& item) { return !isForAlliance(item); }));
    if (!IsRoundOver || !state->RoundData) return;
    RoundEndedText.Set(TextOfRound(*state->RoundData, result > 0    ? "forms-cvcTournament-rewardTab-roundWon"
                                                      : result == 0 ? "forms-cvcTournament-rewardTab-roundDrawn"
                                                                    : "forms-cvcTournament-rewardTab-roundLost"));
    if (state->RoundData->CurrentRound == state->RoundData->NumberOfRounds)
        RoundEndedText.SetFormat("{0}\n{1}", Text("forms-tournament-successfullyCompleted-caption"), RoundEndedText.Value());
    RewardsForOwnContribution->Set(TournamentRewardHelper::GetEarned(user, quest->TournamentUserPointsBonuses, ContributionPoints,
                                                                     TournamentHelper::GetTournamentMultiplier(user, tournament)));
    const bool hasReward = victory.Count() + RewardsForOwnContribution->Count() > 0;
    ButtonText.SetLocalizedValue(hasReward ? "forms-questInfo-claimReward" : "global-app_ok");
}

/// What the places in the alliance's league bring, by victories. Null for nothing.
Ref<const RoundVictoryPointsScale> CvcRewardsTabContext::GetLeaguePrizes(const TournamentInfo& tournament) const {
    const auto& leagues = tournament.Quest->TournamentAllianceSummaryRatingBonuses;
    if (leagues.IsNullOrEmpty() || !_leagues) return nullptr;
    const int32_t own = tournament.Standing->AllianceLeague;
    const auto prizes = IsHighestLeague(*_leagues, own) ? leagues.Last() : leagues[std::clamp(own, 1, leagues.Count()) - 1];
    return prizes && !prizes->PointsToScale.IsNullOrEmpty() ? prizes : nullptr;
}

static List<CvcPrizeItemContext::Data> GetPrizesOfPlaces(const Ref<const BonusScale>& prizes) {
    auto items = List<CvcPrizeItemContext::Data>::New();
    if (!prizes || prizes->IsEmpty()) return items;
    const auto places = prizes->Items.Keys().OrderBy([](int64_t key) { return key; });
    for (const int64_t place : places) {
        const bool isOpenEnded = places.Count() >= 4 && place == places.Last();
        if (const auto prize = TournamentRewardHelper::GetPrizeOfPlace(prizes, static_cast<int32_t>(place)))
            items.Add({vantrel::ToString(place) + (isOpenEnded ? "+" : ""), {prize}});
    }
    return items;
}

void CvcRewardsTabContext::ShowTournamentPrizes(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto prizes = GetLeaguePrizes(tournament);
    if (!prizes) {
        MaxPointsRewards->Clear();
        return MinPointsRewards->Clear();
    }
    MaxPoints.Set(prizes->PointsToScale.FindMax([](const auto& item) { return item.Key; }).Key);
    MinPoints.Set(MaxPoints - 1);
    MaxPointsRewards->Set(user, GetPrizesOfPlaces(prizes->PointsToScale.GetValueOrDefault(MaxPoints)));
    MinPointsRewards->Set(user, GetPrizesOfPlaces(prizes->PointsToScale.GetValueOrDefault(MinPoints)));
}

void CvcRewardsTabContext::ShowTournamentResult(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    const auto& round = state->RoundData;
    const bool isOver = IsRoundOver && round && round->CurrentRound == round->NumberOfRounds && standing->CvCSummaryInfo;
    const auto league = isOver ? GetLeaguePrizes(tournament) : nullptr;
    const auto places = league ? league->PointsToScale.GetValueOrDefault(standing->VictoryPoints) : nullptr;
    const auto prizes = places && !places->IsEmpty() ? places->Items.GetValueOrDefault(standing->CvCSummaryInfo->LeaguePosition) : nullptr;
    const Ref<const UserPrize> prize = prizes.IsNullOrEmpty() ? nullptr : prizes[0];
    AllianceCitySkinReceived.Set(prize && prize->AllianceCitySkinTypeId);
    LeagueDuelTournamentRewards->Set(TrophyDataFactory::Get(user, prize));
}

void CvcRewardsTabContext::OnClick() {
    const auto selected = TournamentCompletedInfoContext::GetSelectedReward(*RewardsForOwnContribution, RewardsForOwnContribution->Count());
    if (!selected || _tournament.IsNull()) return;
    Do(New<CloseQuestCmd>(_tournament.Get(AppModel::ReadUserOrUseCurrent()), *selected), [] { AppViewModel::Forms()->OpenPreviousSync(); });
}

/// Shows the alliance, or tells that there is none any more.
static void OpenAlliance(const AllianceNoteContext& alliance, bool isDeleted) {
    if (isDeleted) return AppViewModel::Dialogs()->OpenMessageBox(Text("forms-cvcTournament-deletedAlliance"));
    alliance.Emblem->OnOpenAllianceInfo();
}
static bool IsDeleted(std::optional<int64_t> allianceId) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    return note && note->DeletionTime;
}

void RoundItem::Set(const UserReadGuard& user, const Data& data) {
    CvcRound::Set(data.Round);
    AllianceContext->Set(user, data.AllianceId.value_or(0));
    IsAllianceDeleted.Set(IsDeleted(data.AllianceId));
}
void RoundItem::OnClick() { OpenAlliance(*AllianceContext, IsAllianceDeleted); }

void RankingItemContext::Set(const UserReadGuard& user, const Data& data) {
    const auto& record = data.Record;
    AllianceContext->Set(user, data.Item.EntityId);
    DisableAlliance.Set(IsDeleted(data.Item.EntityId));
    PlaceNumber.Set(vantrel::ToString(data.Item.Place));
    Points.Set(FormatHelper::FormatNumber(static_cast<double>(std::max<int64_t>(data.Item.Points, 0)), 1000));
    TierState.Set(static_cast<int32_t>(data.Tier));
    IsWinCurrentRound.Set(data.IsWinCurrentRound);
    const auto rounds = GetRounds(record, record && record->VictoryStatuses ? record->VictoryStatuses.Count() : 0, 0);
    const auto opponents = record ? OrEmpty(record->CompetitorsAllianceIds) : List<int64_t>::New();
    Rounds->Set(user, rounds.Select([&](const auto& round) {
        return RoundItem::Data{round, round.Number <= opponents.Count() ? std::optional(opponents[round.Number - 1]) : std::nullopt};
    }));
    TrophiesValue.Set(rounds.Count([](const auto& round) { return round.RoundState == CvcRound::State::Won; }));
}
void RankingItemContext::OnClick() { OpenAlliance(*AllianceContext, DisableAlliance); }

CvcRankingTabContext::CvcRankingTabContext() {
    DropDownMenu->OnItemSelected.Subscribe(_onLeagueChosen);
    LastScrollPosition.OnChange.Subscribe(_loadPage);
}

void CvcRankingTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    _round = tournament.State;
    _ownId = standing.AllianceId;
    _ownPlace = standing.CvCSummaryInfo ? standing.CvCSummaryInfo->LeaguePosition : standing.AllianceRatingPosition + 1;
    PositionValue.Set(vantrel::ToString(_ownPlace));
    Own->Set(user, _ownId, _refresh);
    Own->VictoryPoints.Set(standing.VictoryPoints);
    if (!_leagues || std::exchange(_shownLeagues, _leagues) == _leagues) return;
    auto names = List<String>::New();
    for (int32_t i = 1; i <= _leagues->LeagueToAlliancesNumber.Count(); ++i) names.Add(GetLeagueName(*_leagues, i));
    _ownLeague = std::clamp(standing.AllianceLeague, 1, names.Count());
    TierValue.SetFormat("{0} ({1})", names[_ownLeague - 1],
                        Text("forms-cvcRanking-allianceCount", _leagues->LeagueToAlliancesNumber.GetValueOrDefault(_ownLeague)));
    DropDownMenu->Set(names, _ownLeague - 1);
    _winners = HashSet<int64_t>::New();
    OnLeagueChosen();
}

void CvcRankingTabContext::SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues) {
    _leagues = leagues;
    MarkAsDirty();
}

void CvcRankingTabContext::OnLeagueChosen() {
    ShowMyLeague.Set(true);
    Reload();
}

void CvcRankingTabContext::SwichTable() {
    ShowMyLeague.Set(!ShowMyLeague);
    DropDownMenu->SetIndex(_ownLeague - 1);
    Reload();
}

void CvcRankingTabContext::Reload() {
    _items.Clear();
    RankingItems->Clear();
    LastScrollPosition.Set(0);  // the view may come to the same row again
    LoadPage();
}

void CvcRankingTabContext::LoadPage() {
    static constexpr int32_t pageSize = 50;
    if (!_leagues || !_round) return;
    const auto input = New<GetCvCSummaryInput>();
    input->AddCurrentRound = true;
    input->PrototypeId = _round->PrototypeId;
    input->League = DropDownMenu->Index() + 1;
    if (ShowMyLeague) {
        input->StartPosition = _items.Count();
        input->Count = pageSize;
    } else {
        input->AllianceId = _ownId;
        input->Count = 1;
    }
    _items.Load(this, New<GetCvCSummaryCmd>(input), [this, input](const Ref<GetCvCSummaryCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        const bool hasItems = output && !output->Items.IsNullOrEmpty();
        ShowEmptyString.Set(!hasItems && _items.Count() == 0);
        if (!hasItems) return false;
        Take(*output, input->League);
        Predict(input);
        return output->Items.Count() == pageSize;
    });
}

void CvcRankingTabContext::Take(const GetCvCSummaryOutput& page, int32_t league) {
    for (const auto& item : page.Items) {
        if (!ShowMyLeague && item->EntityId != _ownId) continue;
        const int32_t place = ShowMyLeague ? _items.Count() + 1 : _ownPlace;
        const auto record = page.Records ? page.Records.FirstOrDefault([&](const auto& each) { return each->AllianceId == item->EntityId; })
                                         : nullptr;
        _items.Add({{item->EntityId, item->Points, place, nullptr}, GetTier(league, place), record});
    }
    ShowItems();
}

void CvcRankingTabContext::Predict(const Ref<GetCvCSummaryInput>& page) {
    if (_round->StateId == QuestStateId::Completed || !_round->RoundData) return;
    const auto input = New<GetCvCSummaryInput>(*page);
    input->WithPrediction = true;
    New<GetCvCSummaryCmd>(input)
        ->DisableErrorPopup()
        ->IfOk([self = Ref(this), round = _round->RoundData->CurrentRound - 1](const Ref<GetCvCSummaryCmd>& cmd) {
            const auto output = cmd->Response()->Output();
            if (!output || !output->Records) return;
            for (const auto& record : output->Records)
                if (const auto& results = record->VictoryStatuses; results && round >= 0 && round < results.Count() &&
                                                                   CvcRound::GetState(results[round]) == CvcRound::State::Won)
                    self->_winners.Add(record->AllianceId);
            self->ShowItems();
        })
        ->Execute();
}

void CvcRankingTabContext::ShowItems() {
    RankingItems->Set(AppModel::ReadUserOrUseCurrent(), _items.Items().Select([this](RankingItemContext::Data item) {
        item.IsWinCurrentRound = _winners.Contains(item.Item.EntityId);
        return item;
    }));
}

RankingItemContext::LeagueState CvcRankingTabContext::GetTier(int32_t league, int32_t place) const {
    const auto countOf = [&](const Dictionary<int32_t, int32_t>& counts) { return counts ? counts.GetValueOrDefault(league) : 0; };
    if (place <= countOf(_leagues->LeagueToAlliancesToUpgrade)) return RankingItemContext::LeagueState::UpLeague;
    const int32_t firstDown = countOf(_leagues->LeagueToAlliancesNumber) - countOf(_leagues->LeagueToAlliancesToDowngrade) + 1;
    return place < firstDown ? RankingItemContext::LeagueState::CurrentLeague : RankingItemContext::LeagueState::DownLeague;
}

CvcTournamentContext::CvcTournamentContext() {
    Tabs->InitWithTabs({_info, New<CvcTournamentTabContext>(), _rewards, _ranking});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChanged);
}

void CvcTournamentContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-cvcTournament-header");
}

void CvcTournamentContext::LoadLeagues() {
    const TournamentInfo round(AppModel::ReadUserOrUseCurrent(), CurrentState->Round);
    if (!round) return;
    const int32_t tournament = round.State->PrototypeId;
    if (std::exchange(_leaguesOf, tournament) == tournament) return;
    New<GetCvCLeaguesDistributionCmd>(tournament)
        ->IfOver([self = Ref(this), tournament](const Ref<GetCvCLeaguesDistributionCmd>& cmd) {
            if (self->_leaguesOf != tournament) return;  // the player looks at another one
            const auto leagues = cmd->Response() ? cmd->Response()->Output() : nullptr;
            if (!leagues || leagues->LeagueToAlliancesNumber.IsNullOrEmpty()) return self->_leaguesOf.reset();  // the next tab asks again
            self->_rewards->SetLeagues(leagues);
            self->_ranking->SetLeagues(leagues);
        })
        ->Execute();
}

/// The leagues have a text of their own.
void CvcTournamentContext::ShowHelp() {
    const bool isRanking = CurrentState->TabToOpen == CvcTournamentTab::Ranking;
    HelpText.SetLocalizedValue(isRanking ? "forms-cvcTournament-extraHelpText" : "forms-cvcTournament-helpText");
}

void CvcTournamentContext::OnTabChanged() {
    CurrentState->TabToOpen = CvcTournamentTab{Tabs->Index()};
    ShowHelp();
    LoadLeagues();
}

void CvcTournamentContext::Refresh(const UserReadGuard&) {
    if (!CurrentState) return Close();
    IsRunning.Set(!CurrentState->Event);
    if (CurrentState->Event)
        _info->Set(CurrentState->Event);
    else
        for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Round);
    _rewards->TabIndex.OnChange.Unsubscribe(_onRewardsTabChanged);
    _rewards->TabIndex.Set(static_cast<int32_t>(CurrentState->RewardsTabToOpen));
    _rewards->TabIndex.OnChange.Subscribe(_onRewardsTabChanged);
    Tabs->SetTab(static_cast<int32_t>(CurrentState->TabToOpen));
    ShowHelp();
    if (IsRunning) LoadLeagues();
}

}
