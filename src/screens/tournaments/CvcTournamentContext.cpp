#include "screens/tournaments/CvcTournamentContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentRoundData.h"
#include "model/quests/TournamentStatistics.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(CvcInfoTabContext, TournamentTabContext,
    FIELD(Round), FIELD(TournamentDescription), FIELD(TimerText), FIELD(BannerName), FIELD(Time), FIELD(Own),
    FIELD(Opponent), FIELD(IsUserDismissed))
VANTREL_TYPE(CvcRoundObjectiveItem, Context,
    FIELD(Description), FIELD(Value), FIELD(OwnPoints), FIELD(OpponentPoints), FIELD(ShowOwnPoints),
    FIELD(ShowOpponentPoints))
VANTREL_TYPE(CvcTournamentTabContext, TournamentTabContext,
    FIELD(TimeRemaining), FIELD(Own), FIELD(Opponent), FIELD(RoundResult), FIELD(RoundObjectives), FIELD(RoundsBar))
VANTREL_TYPE(CvcTournamentContext, FormContextBase, FIELD(Tabs), FIELD(IsRunning))

static std::optional<int64_t> GetOpponent(const QuestCompletionTournament& standing) {
    return standing.CompetitorAllianceData ? standing.CompetitorAllianceData->CompetitorAllianceId : std::nullopt;
}

void CvcInfoTabContext::Set(const Ref<const GlobalEvent>& event) {
    _event = event;
    MarkAsDirtyAndResubscribe();
}

/// Shows the current round: the two alliances that compete and the time that is left.
void CvcInfoTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    if (!state->RoundData) return;
    BannerName.Set(quest->PictureUrl.IsNull() ? String("") : quest->PictureUrl);
    TournamentDescription.Set(LocalizedText::TextOf(quest->IntroText));
    Round.Set(CvcRound::GetText(*state->RoundData));
    TimerText.SetLocalizedValue("forms-cvcTournament-time");
    Time->Set(state->TimeDeadline, DateFormatModes::ThreeValues);
    ShowTrophies(true);
    const auto& opponent = standing->CompetitorAllianceData;
    ShowAlliances(user, standing->AllianceId, GetOpponent(*standing), standing->VictoryPoints,
                  opponent ? opponent->CompetitorVictoryPoints : 0);
}

/// Shows the running round, or the announcement of a round that hasn't begun.
void CvcInfoTabContext::Refresh(const UserReadGuard& user) {
    if (!_event) return TournamentTabContext::Refresh(user);  // the round is running
    const auto& teaser = _event->TeaserData;
    if (!_event->GlobalEventQuestData || !teaser || !teaser->Round) return;
    const auto& picture = _event->GlobalEventQuestData->UpcomingEventPictureUrl;
    BannerName.Set(picture.IsNull() ? String("") : picture);
    TournamentDescription.Set(LocalizedText::TextOf(_event->GlobalEventQuestData->Quest->IntroText));
    Round.Set(CvcRound::GetText(*teaser->Round));
    TimerText.SetLocalizedValue("forms-cvcTournament-infoTab-commencesIn");
    // This screen only announces the round. When the countdown ends, close the screen. The player then finds the
    // running round in the list of events.
    Time->Set(_event->DateFilter ? _event->DateFilter->DateFrom : std::nullopt, DateFormatModes::ThreeValues, {},
              [] { AppViewModel::Forms()->OpenPrevious(); });
    const auto& tournament = teaser->Tournament;
    // `tournament` is null if the player's alliance doesn't take part.
    IsUserDismissed.Set(user.Alliance().HasAlliance() && !tournament);
    ShowTrophies(tournament && teaser->Round->CurrentRound > 1);  // there are no victories before the first round
    if (!tournament) return;
    const auto& opponent = tournament->CompetitorData;
    ShowAlliances(user, user.Alliance().UserAllianceId(), opponent ? opponent->CompetitorAllianceId : std::nullopt,
                  tournament->VictoryPoints,
                  opponent ? opponent->CompetitorVictoryPoints : 0);
}

void CvcInfoTabContext::ShowAlliances(const UserReadGuard& user, std::optional<int64_t> own,
                                      std::optional<int64_t> opponent, int32_t ownPoints, int32_t opponentPoints) {
    Own->Set(user, own, _refresh);
    Own->VictoryPoints.Set(ownPoints);
    Opponent->Set(user, opponent, _refresh);
    Opponent->VictoryPoints.Set(opponentPoints);
}

void CvcInfoTabContext::ShowTrophies(bool isOn) {
    Own->ShowTrophies.Set(isOn);
    Opponent->ShowTrophies.Set(isOn);
}

/// Shows an objective, which is a type of action that brings points, and how many points both alliances have got for
/// it.
void CvcRoundObjectiveItem::Set(const Data& data) {
    Description.Set(TournamentHelper::DescriptionByStats(data.Type));
    Value.Set(data.Value);
    OwnPoints.Set(static_cast<int64_t>(data.OwnPoints.value_or(0)));
    ShowOwnPoints.Set(data.OwnPoints.has_value());
    OpponentPoints.Set(static_cast<int64_t>(data.OpponentPoints.value_or(0)));
    ShowOpponentPoints.Set(data.OpponentPoints.has_value());
}

/// Shows the points of both alliances in the current round, who is ahead, and for which actions they got their points.
void CvcTournamentTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    const auto opponent = GetOpponent(standing);
    TimeRemaining->Set(tournament.State->TimeDeadline, DateFormatModes::ThreeValues);
    Own->Set(user, standing.AllianceId, _refresh);
    Opponent->Set(user, opponent, _refresh);
    const auto ownPoints = GetPoints(tournament, standing.AllianceId);
    const auto opponentPoints = GetPoints(tournament, opponent);
    const auto show = [](CvcAllianceContext& alliance, const Points& points) {
        alliance.ShowTrophies.Set(points != nullptr);  // shows or hides the points on the alliance's card
        if (points)
            alliance.Points.Set(static_cast<int64_t>(points.Sum([](const auto& item) { return item.Value; })));
        else
            alliance.Points.Set(0);
    };
    show(*Own, ownPoints);
    show(*Opponent, opponentPoints);
    // Don't show a leader before the points of both alliances are known. An alliance without an opponent only needs its
    // own points.
    const bool areKnown = ownPoints && (opponentPoints || !opponent);
    int32_t result = 0;  // a draw, or not known yet
    if (areKnown && Own->Points > Opponent->Points) result = 1;
    if (areKnown && Own->Points < Opponent->Points) result = -1;
    RoundResult.Set(result);
    if (!RoundsBar->Set(tournament) || !areKnown) RefreshUntilLoaded();
    ShowObjectives(tournament, ownPoints, opponentPoints);
}

/// Lists the objectives, which are the types of actions that bring points, with the points of both alliances. `own` and
/// `opponent` are null if these points aren't known yet.
void CvcTournamentTabContext::ShowObjectives(const TournamentInfo& tournament, const Points& own,
                                             const Points& opponent) {
    auto rows = List<CvcRoundObjectiveItem::Data>::New();
    for (const auto& objective : OrEmpty(tournament.Quest->StatisticsWeights)) {
        const auto pointsOf = [&](const Points& points) {
            return points ? std::optional(points.GetValueOrDefault(objective->StatsType)) : std::nullopt;
        };
        rows.Add({objective->StatsType, objective->Value, pointsOf(own), pointsOf(opponent)});
    }
    RoundObjectives->Set(rows);
}

/// Adds the points of a member of an alliance to `points`, separately for each objective of the tournament. The points
/// are part of the member's cached public data (`UserNote`).
static void AddPointsOf(int64_t memberId, const TournamentInfo& tournament,
                        Dictionary<TournamentStatsType, double>& points) {
    const auto member = AppModel::UserNotes()[memberId];
    if (!member || !member->TournamentIdToUserScores) return;
    const auto scores = member->TournamentIdToUserScores.GetValueOrDefault(tournament.State->PrototypeId);
    if (!scores) return;
    for (const auto& score : scores) {
        const bool isObjective = tournament.Quest->StatisticsWeights.Any(
            [&](const auto& objective) { return objective->StatsType == score->StatsType; });
        if (isObjective) points.GetOrAdd(score->StatsType) += score->Value;
    }
}

/// Returns the points of an alliance for each objective. They are the sums of its members' points, so this function
/// first requests the rating of the members, which contains these points. Returns null until the rating is loaded.
CvcTournamentTabContext::Points CvcTournamentTabContext::GetPoints(const TournamentInfo& tournament,
                                                                   std::optional<int64_t> allianceId) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    if (!note) return nullptr;
    const int32_t id = tournament.State->PrototypeId;
    auto& ratings = AppModel::Ratings();
    // The rating is requested at most every few minutes. But when the round has started or ended, the loaded rating is
    // out of date, so a new request is possible at once.
    const auto& standing = *tournament.Standing;
    const auto lastChange = tournament.IsCompleted() ? standing.TournamentEndDate : standing.TournamentStartDate;
    const auto request = ratings.CheckIfRatingUpdatePossible(*allianceId, id, lastChange);  // null if it is too early
    if (request)
        request->Send(New<GetAlliancesUsersTournamentRatingCmd>(static_cast<int32_t>(note->MembersCount), id,
                                                                *allianceId)
                          ->IfOk(_refresh));
    const auto rating =
        ratings.GetRatingTop(RatingPeriod::AllTime, RatingManager::GetAllianceUsersRatingId(id, *allianceId));
    if (!rating) return nullptr;
    auto points = Points::New();
    if (rating->Items)
        for (const auto& item : rating->Items) AddPointsOf(item->EntityId, tournament, points);
    return points;
}

CvcTournamentContext::CvcTournamentContext() {
    Tabs->InitWithTabs({_info, New<CvcTournamentTabContext>(), _rewards, _ranking});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChanged);
}

void CvcTournamentContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-cvcTournament-header");
}

void CvcTournamentContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void CvcTournamentContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (IsRunning) LoadLeagues(user);
}

/// Requests how many alliances each league has, once for each tournament.
void CvcTournamentContext::LoadLeagues(const UserReadGuard& user) {
    const TournamentInfo round(user, CurrentState->Round);
    if (!round || _tournamentOfLeagues == round.State->PrototypeId || !_leaguesRequest->CanSend()) return;
    const int32_t tournament = round.State->PrototypeId;
    _leaguesRequest->Send(New<GetCvCLeaguesDistributionCmd>(tournament)
                       ->IfOk([self = Ref(this), tournament](const Ref<GetCvCLeaguesDistributionCmd>& cmd) {
                           const auto leagues = cmd->Response()->Output();
                           if (!leagues || leagues->LeagueToAlliancesNumber.IsNullOrEmpty())
                               return self->_leaguesRequest->Fail();  // the request is repeated after a pause
                           self->_tournamentOfLeagues = tournament;
                           self->_rewards->SetLeagues(leagues);
                           self->_ranking->SetLeagues(leagues);
                       }));
}

/// Shows the help text of the open tab. The ranking has its own text, and all other tabs share one.
void CvcTournamentContext::ShowHelp() {
    const bool isRanking = CurrentState->TabToOpen == CvcTournamentTab::Ranking;
    HelpText.SetLocalizedValue(isRanking ? "forms-cvcTournament-extraHelpText" : "forms-cvcTournament-helpText");
}

void CvcTournamentContext::OnTabChanged() {
    CurrentState->TabToOpen = CvcTournamentTab{Tabs->Index()};
    ShowHelp();
}

/// Shows the tournament or its announcement. If the player has already collected the reward, returns to the previous
/// screen.
void CvcTournamentContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return Close();
    if (const TournamentInfo round(user, CurrentState->Round); round && !round.IsOpen(user))
        return AppViewModel::Forms()->OpenPrevious();
    // `CurrentState` contains either the announcement of a round (`Event`) or the round itself (`Round`).
    IsRunning.Set(!CurrentState->Event);
    if (CurrentState->Event)
        _info->Set(CurrentState->Event);
    else
        for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Round);
    // Open the requested tab. Afterwards, `_onRewardsTabChanged` stores each tab that the player selects. `Refresh`
    // runs several times, so unsubscribe first. Otherwise the handler would be subscribed several times.
    _rewards->TabIndex.OnChange.Unsubscribe(_onRewardsTabChanged);
    _rewards->TabIndex.Set(CurrentState->RewardsTabToOpen);
    _rewards->TabIndex.OnChange.Subscribe(_onRewardsTabChanged);
    Tabs->SetTab(CurrentState->TabToOpen);
    ShowHelp();
    RefreshOnNormalized(user);
}

}
