"""Ratings of players by their battles, and of alliances by influence or territory."""

from __future__ import annotations

from typing import Any, Iterator

from ..alliance import wars
from ..alliance.alliances import influence, territory
from ..alliance.flags import LEAGUE
from ..game import Game
from ..mail.mailbox import notify_player
from ..players.glory import FIRST_MONDAY_MS, WEEK_MS, Period, Rating, glory_points, glory_points_of_other
from ..quests import tournaments
from ..quests.visits import give_prize_in_packs
from ..records.answers import (
    FindAllianceInTournamentOutput, GetCvCLeaguesDistributionOutput, GetCvCSummaryOutput,
    GetCvCTournamentTableRecordOutput, TournamentPrizesOutput)
from ..records.common import Resources
from ..records.configuration import UserPrize
from ..records.enums import MessageTypeId
from ..records.envelope import (
    FindAllianceInTournamentInput, FindAllianceRatingInput, FindAlliancesInput, GetCvCSummaryInput,
    GetCvCTournamentTableRecordInput, RatingTopInput, TournamentRatingPageInput, TournamentsRatingsInput)
from ..records.quests import Quest
from ..records.social import (
    AllianceNote, GetRatingTopOutput, RatingItem, RatingOutput, RatingPrizes, RatingTop, UserRating, UserRatingsOutput)
from ..timed_events import TimedEvent, event_source
from .notes import own_note
from .registry import query

ALLIANCE_RATINGS = range(10, 16)  # the numbers of the ratings of alliances
INFLUENCE, TERRITORY = 14, 15
BEST_OF_WEEK = "You were one of last week's best players, Commander. Your reward is waiting in your base."
# An answer can contain several ratings, and the client finds each by an id. The players of a league in a tournament
# have the rating PrototypeId * 100 + league. For example, 7102 is for the players of league 2 in the tournament 71. The
# rating of the alliances in the same league has the id ALLIANCE_LEAGUES + 7102.
ALLIANCE_LEAGUES = 2_000_000_000


def rating_rows(game: Game, rating_type: int, period: int = Period.AllTime) -> list[RatingItem]:
    if rating_type in ALLIANCE_RATINGS:
        return tournaments.ranked(territory(game) if rating_type == TERRITORY else influence(game))
    points = {other_player.Id: glory_points_of_other(game, other_player, rating_type, period)
              for other_player in game.players}
    rows = tournaments.ranked(points | {game.user.Id: glory_points(game, rating_type, period)})
    return [row for row in rows if row.Points > 0]


def rating_prizes(rating_type: int) -> list[UserPrize]:
    """Returns the prizes for the first two places."""
    return [UserPrize(Resources=Resources(GoldMoney=amount * rating_type)) for amount in (100, 10)]


def places_in_ratings(game: Game, user_id: int) -> UserRatingsOutput:
    """Returns the points and the place of a player in each rating: of all time, this week and last week. Places are
    counted from 0. Players without points have the place -1."""
    def points_and_place(rating: Rating, period: Period) -> tuple[int, int]:
        rows = enumerate(rating_rows(game, rating, period))
        return next(((row.Points, place) for place, row in rows if row.EntityId == user_id), (0, tournaments.NO_PLACE))

    def in_rating(rating: Rating) -> UserRating:
        (ever, ever_place), (this, this_place), (last, last_place) = (
            points_and_place(rating, period) for period in Period)
        return UserRating(AllTimePoints=ever, AllTimePlace=ever_place, ThisWeekPoints=this, ThisWeekPlace=this_place,
                          LastWeekPoints=last, LastWeekPlace=last_place)

    return UserRatingsOutput(
        AttackerRating=in_rating(Rating.Attack), DefenderRating=in_rating(Rating.Defence),
        RobberRating=in_rating(Rating.Robbery), RaidsRating=in_rating(Rating.Raids),
        FutureRaidsRating=in_rating(Rating.FutureRaids))


@event_source
def rating_weeks(game: Game) -> Iterator[TimedEvent]:
    """Yields the time on Monday at which the best players of the week get a prize. Without other players there is no
    competition."""
    if game.has_other_players:
        yield FIRST_MONDAY_MS + (game.state.Glory["week"] + 1) * WEEK_MS, reward_week


def reward_week(game: Game, now: int) -> None:
    """Gives the player a prize for each rating in which they had one of the first places last week, and a message about
    it. Then raises the level of weaker players, so that they stay a match for the player. They stop at different
    levels, up to five below the player's."""
    game.state.Glory["week"] += 1  # From this number, rating_weeks() calculates the next Monday with prizes.
    prizes = list(game.configuration.data.WeeklyRatingPrizes)
    places = []  # the player's places that bring a prize
    for rating in Rating:
        winner_ids = [row.EntityId for row in rating_rows(game, rating, Period.LastWeek)[:len(prizes)]]
        if game.user.Id in winner_ids:
            places.append(winner_ids.index(game.user.Id))
    for place in places:
        give_prize_in_packs(game, prizes[place])
    if places:
        text = game.translated(BEST_OF_WEEK)
        notify_player(game, MessageTypeId.UserMessage, now, UserIdFrom=0, Text=text)
        game.refresh_client()
    for note in game.players:
        if note.Level < game.data.Account.Level - note.Id % 6:
            note.Level += 1
            note.Revision += 1


@query("Rating.GetTop", RatingTopInput)
def get_top(game: Game, sent: RatingTopInput) -> GetRatingTopOutput:
    """Returns a page of a rating. The request names the last player or alliance that the client already has, and the
    page begins with the next one. If the rating doesn't contain this player or alliance, the page begins at the top."""
    rows = rating_rows(game, sent.RatingType, sent.RatingPeriod)
    ids = [row.EntityId for row in rows]
    start = ids.index(sent.EntityId) + 1 if sent.EntityId in ids else 0
    page = rows[start:start + sent.Count]
    answer = GetRatingTopOutput(TopItems=page, StartPosition=start)
    shown_ids = {row.EntityId for row in page}
    if sent.RatingType in ALLIANCE_RATINGS:
        answer.AllianceNotes = [alliance for alliance in game.alliances if alliance.Id in shown_ids]
        # The client also shows the territory of each alliance. So add the same alliances from the rating by territory.
        answer.AdditionalItems = [row for row in rating_rows(game, TERRITORY) if row.EntityId in shown_ids]
    else:
        answer.UserNotes = [other_player for other_player in game.players if other_player.Id in shown_ids]
    return answer


@query("Rating.GetUserRatingsWithPosition", int)
def get_user_ratings(game: Game, user_id: int) -> UserRatingsOutput:
    return places_in_ratings(game, user_id)


@query("Rating.GetPrizes", int)
def get_prizes(game: Game, rating_type: int) -> RatingPrizes:
    return RatingPrizes(RatingType=rating_type, Prizes=rating_prizes(rating_type))


@query("Rating.GetPrizes2", list)
def get_all_prizes(game: Game, rating_types: list[int]) -> list[RatingPrizes]:
    return [get_prizes(game, each) for each in rating_types]


@query("Rating.GetTournamentRatingBonuses", int)
def get_tournament_prizes(game: Game, prototype_id: int) -> TournamentPrizesOutput:
    """Returns the prizes of a tournament, which are the same in each league."""
    quest = next((quest for quest in game.world.quests() if quest.PrototypeId == prototype_id), Quest())
    return TournamentPrizesOutput(UserPrizes=quest.TournamentUserRatingToBonuses,
                                  AlliancePrizes=quest.TournamentAllianceRatingBonuses,
                                  GroupPrizes=quest.TournamentGroupRatingBonuses,
                                  SuperLeaguePrizes=quest.TournamentSuperleagueBonuses)


def players_top(game: Game, rating: int, rows: list[RatingItem]) -> RatingOutput:
    """Returns the first players of a rating. `rating` is the id by which the client finds it in the answer."""
    return RatingOutput(Tops={rating: RatingTop(Items=rows)}, UserNotes=game.players)


@query("Rating.GetUsersTournamentRating", TournamentsRatingsInput)
def get_tournament_players(game: Game, sent: TournamentsRatingsInput) -> RatingOutput:
    """Returns the best players of a league in a tournament."""
    rows = tournaments.tournament_ranking(game, sent.PrototypeId, sent.League)
    return players_top(game, sent.PrototypeId * 100 + sent.League, rows[:sent.Count])


@query("Rating.GetAllianceUsersTournamentRating", TournamentsRatingsInput)
def get_tournament_members(game: Game, sent: TournamentsRatingsInput) -> RatingOutput:
    """Returns the players of an alliance who take part in a tournament, the best first."""
    members = [member for member in [*game.players, own_note(game)] if member.AllianceId == sent.AllianceId]
    ids = {member.Id for member in members}
    rows = [row for row in tournaments.tournament_ranking(game, sent.PrototypeId) if row.EntityId in ids]
    return RatingOutput(Tops={sent.PrototypeId * 1_000_000 + sent.AllianceId: RatingTop(Items=rows)}, UserNotes=members)


@query("Rating.GetUserGroupsTournamentRating", TournamentsRatingsInput)
def get_group(game: Game, sent: TournamentsRatingsInput) -> RatingOutput:
    """Returns the best players of a league in a tournament with groups."""
    rows = tournaments.tournament_ranking(game, sent.PrototypeId, sent.League)
    return players_top(game, sent.PrototypeId * 1000 + sent.League, rows[:sent.Count])


@query("Rating.GetSuperLeagueTournamentRating", TournamentsRatingsInput)
def get_super_league(game: Game, sent: TournamentsRatingsInput) -> RatingOutput:
    """Returns the best players of all leagues in a tournament."""
    rows = tournaments.tournament_ranking(game, sent.PrototypeId)
    return players_top(game, sent.PrototypeId * 1000, rows[:sent.Count])


@query("Rating.GetAlliancesTournamentRating", TournamentsRatingsInput)
def get_alliances_league(game: Game, sent: TournamentsRatingsInput) -> RatingOutput:
    """Returns the alliances of a tournament. They are all in one league."""
    rating = ALLIANCE_LEAGUES + sent.PrototypeId * 100 + sent.League
    rows = tournaments.alliance_ranking(game, sent.PrototypeId) if sent.League == LEAGUE else []
    return RatingOutput(Tops={rating: RatingTop(Items=rows[:sent.Count])}, AllianceNotes=game.alliances)


@query("Rating.FindAlliance", FindAllianceRatingInput)
def find_alliance(game: Game, sent: FindAllianceRatingInput) -> RatingOutput:
    """Returns the rating from this alliance on."""
    rows = rating_rows(game, INFLUENCE)
    start = next((place for place, row in enumerate(rows) if row.EntityId == sent.AllianceId), len(rows))
    top = RatingTop(Items=rows[start:start + sent.Count], StartPosition=start)
    return RatingOutput(Tops={INFLUENCE: top, TERRITORY: RatingTop(Items=rating_rows(game, TERRITORY))},
                        AllianceNotes=game.alliances)


@query("Rating.FindAlliances", FindAlliancesInput)
def find_alliances(game: Game, sent: FindAlliancesInput) -> RatingOutput:
    """Returns a page of the alliances whose name contains a text, with their places in the rating by influence. The
    client also shows the territory of these alliances, so the answer has the rating by territory too."""
    wanted, start = (sent.Name or "").lower(), max(sent.IndexFrom, 0)

    def is_wanted(alliance: AllianceNote) -> bool:
        has_short_name = bool(sent.WithShortNames) and wanted in (alliance.ShortName or "").lower()
        return wanted in (alliance.Name or "").lower() or has_short_name

    alliances = {alliance.Id: alliance for alliance in game.alliances if is_wanted(alliance)}
    found = [(place, row) for place, row in enumerate(rating_rows(game, INFLUENCE)) if row.EntityId in alliances]
    found = found[start:start + max(sent.MaxCount, 0)]
    top = RatingTop(Items=[row for _, row in found], StartPosition=start, ItemPositions=[place for place, _ in found])
    return RatingOutput(Tops={INFLUENCE: top, TERRITORY: RatingTop(Items=rating_rows(game, TERRITORY))},
                        AllianceNotes=[alliances[row.EntityId] for _, row in found])


@query("Rating.GetNextPageAlliancesInTournamentRating", TournamentRatingPageInput)
def get_tournament_alliances(game: Game, sent: TournamentRatingPageInput) -> GetRatingTopOutput:
    """Returns the alliances of a tournament. They are all in one league and fit on one page."""
    is_first = sent.League == 1 and sent.AllianceId is None
    return GetRatingTopOutput(TopItems=tournaments.alliance_ranking(game, sent.PrototypeId) if is_first else [],
                              AllianceNotes=game.alliances)


@query("FindAllianceInTournamentByName", FindAllianceInTournamentInput)
def find_tournament_alliance(game: Game, sent: FindAllianceInTournamentInput) -> FindAllianceInTournamentOutput:
    """Returns the alliances of a tournament whose name contains a text."""
    wanted = (sent.Name or "").lower()
    fighting = {row.EntityId for row in tournaments.alliance_ranking(game, sent.TournamentPrototypeId)}
    return FindAllianceInTournamentOutput(AllianceIdToLeague={
        alliance.Id: 1 for alliance in game.alliances
        if alliance.Id in fighting and wanted in (alliance.Name or "").lower() and (sent.League or 1) == 1})


@query("Tournament.GetCvCLeaguesDistribution", dict)
def get_leagues(game: Game, sent: dict[str, Any]) -> GetCvCLeaguesDistributionOutput:
    """Returns how many alliances are in each league of the alliance war, and how many will change their league."""
    count = wars.number_of_movers(game)
    return GetCvCLeaguesDistributionOutput(
        LeagueToAlliancesNumber={int(number): len(ids) for number, ids in wars.leagues(game).items()},
        LeagueToAlliancesToUpgrade={1: count}, LeagueToAlliancesToDowngrade={2: count})


@query("Rating.GetCvCSummary", GetCvCSummaryInput)
def get_summary(game: Game, sent: GetCvCSummaryInput) -> GetCvCSummaryOutput:
    """Returns a page of the results of an alliance war (`CvC`). Without a running or ended war, the page is empty. If
    the client wants a prediction, the results include the present round."""
    state = game.data.QuestData.OpenedStates.find(PrototypeId=sent.PrototypeId)
    if state is None or not state.RoundData:
        return GetCvCSummaryOutput(Items=[])
    is_prediction = bool(sent.WithPrediction) and state.StateId == tournaments.IN_PROGRESS
    rows = [row for row in wars.war_ranking(game, state, sent.League) if sent.AllianceId in (None, row.EntityId)]
    page = rows[max(sent.StartPosition or 0, 0):][:max(sent.Count, 0)]
    return GetCvCSummaryOutput(
        Items=page, AllianceNotes=game.alliances,
        Records=[wars.war_table(game, row.EntityId, state, is_prediction) for row in page])


@query("GetCvCTournamentTableRecord", GetCvCTournamentTableRecordInput)
def get_record(game: Game, sent: GetCvCTournamentTableRecordInput) -> GetCvCTournamentTableRecordOutput:
    state = game.data.QuestData.OpenedStates.find(PrototypeId=sent.PrototypeId)
    is_war = state is not None and state.RoundData
    return GetCvCTournamentTableRecordOutput(Record=wars.war_table(game, sent.AllianceId, state) if is_war else None)
