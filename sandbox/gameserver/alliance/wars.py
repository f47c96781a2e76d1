"""The war of the alliances: a tournament in rounds. In each round, two alliances fight against each other, and the one
with more points at the end wins. After the last round, the places bring prizes, and the best alliance of a league
changes places with the last one of the next league."""

from __future__ import annotations

from itertools import zip_longest
from random import Random
from typing import Any

from ..game import Game
from ..records.answers import CvCTournamentTableRecord
from ..records.cities import QuestBonusObtainItem
from ..records.configuration import UserPrize
from ..records.enums import AllianceMemberRankId
from ..records.quests import BonusScale, CompletionCompetitorAllianceData, CompletionCvCSummaryInfo, Quest, QuestState
from ..records.social import RatingItem
from ..times import HOUR_MS
from .money import win_resources

UNKNOWN, LOST, WON, DRAW = range(4)  # results of a round
ROUNDS = 5  # the number of rounds in a war
OPPOSITE = {WON: LOST, LOST: WON}
CURRENT_ROUND, NUMBER_OF_ROUNDS = "c", "a"  # the names of the numbers in a quest's `RoundData`


def make_history(game: Game) -> None:
    """Creates `game.state.War`, which has the records of all wars. If an older saved game lacks some of these records,
    adds them. A war has several rounds, and each round is a quest."""
    defaults: dict[str, Any] = {
        "enemies": [],  # the opponent of the player's alliance in each round of all wars
        "results": [],  # how each of these rounds ended
        "begin": 0,  # the index in `results` at which the latest war begins
        "begins": {},  # quest of a round -> the index in `results` at which its war begins
        "alliance": game.alliance.AllianceId,  # the alliance with which the player fought the latest war
        "places": [],  # the alliances by their places after the latest round
        "leagues": {},  # the league of each alliance that has changed its league
        "fighting": {},  # quest of a round -> the alliances that were in each league in this round
        "outside": {},  # quest of a round -> the player's points that don't count for the alliance of this round
    }
    for name, value in defaults.items():
        game.state.War.setdefault(name, value)


def leagues(game: Game) -> dict[str, list[int]]:
    """Returns the alliances in each league. New alliances start in the first league."""
    league_by_alliance = game.state.War["leagues"]
    found: dict[str, list[int]] = {"1": [], "2": []}
    for alliance in game.alliances:
        first_league = 2 if alliance.Id in game.world["HigherLeague"] else 1
        found[str(league_by_alliance.get(str(alliance.Id), first_league))].append(alliance.Id)
    return found


def possible_opponents(game: Game, alliance_id: int | None) -> tuple[int, list[int]]:
    """Returns the league of an alliance and the alliances that it can meet in this league."""
    found = leagues(game)
    number = next((number for number, ids in found.items() if alliance_id in ids), "1")
    everybody = [each for ids in found.values() for each in ids if each != alliance_id]
    return int(number), [each for each in found[number] if each != alliance_id] or everybody


def number_of_movers(game: Game) -> int:
    """Returns how many alliances change between the two leagues after a war."""
    return int(all(leagues(game).values()))


def first_round(game: Game, state: QuestState) -> int:
    """Returns the index of the first round of this war, counted over all wars."""
    return game.state.War["begins"].get(str(state.QuestId), 0)


def is_last_round(state: QuestState) -> bool:
    """Returns true if this is the last round of a war."""
    return state.RoundData[CURRENT_ROUND] >= state.RoundData[NUMBER_OF_ROUNDS]


def rounds_before(game: Game, state: QuestState) -> list[tuple[int, int]]:
    """Returns the opponent and the result of each earlier round of this war."""
    past, begin = game.state.War, first_round(game, state)
    return list(zip(past["enemies"], past["results"]))[begin:begin + state.RoundData[NUMBER_OF_ROUNDS]]


def alliances_in_league(game: Game, state: QuestState, league: int | None = None) -> list[int]:
    """Returns the alliances that fight in `league` in this round. The default is the league of the player's alliance,
    which then comes first in the list. If the player has left the alliance during the round, the round still belongs to
    this former alliance."""
    standing = state.Completions[0].Tournament
    # Alliances may have changed their league after this round, so use the leagues that were recorded for the round.
    leagues_in_round = game.state.War["fighting"].get(str(state.QuestId)) or leagues(game)
    others = [each for each in leagues_in_round.get(str(league or standing.AllianceLeague), [])
              if each != standing.AllianceId]
    if league in (None, standing.AllianceLeague):
        return [standing.AllianceId, *others]
    return others


def opponent_and_result(own_alliance_id: int, league_members: list[int], alliance_id: int | None, round_index: int,
                        own_opponent: int, own_result: int) -> tuple[int, int]:
    """Returns the opponent of the alliance `alliance_id` in a round of a war, and how the round ended for
    `alliance_id`. Only the player's alliance really fights: `own_alliance_id` has met `own_opponent` with the result
    `own_result`. All other alliances in the league (`league_members`) meet in pairs, and have random results. The same
    round always has the same pairs and results, so they needn't be saved. If an alliance has no partner, its opponent
    is 0. If `alliance_id` isn't in `league_members`, returns (0, UNKNOWN)."""
    if alliance_id == own_alliance_id:
        return own_opponent, own_result
    if alliance_id == own_opponent:
        return own_alliance_id, OPPOSITE.get(own_result, own_result)
    others = [each for each in league_members if each not in (own_alliance_id, own_opponent)]
    if others:  # The pairs change with each round.
        start = round_index % len(others)
        others = others[start:] + others[:start]
    for first, second in zip_longest(others[::2], others[1::2], fillvalue=0):
        result = Random(f"{round_index}/{first}/{second}").choice((LOST, WON))
        if alliance_id == first:
            return second, result
        if alliance_id == second:
            return first, OPPOSITE.get(result, result)
    return 0, UNKNOWN


def members_of_same_league(game: Game, state: QuestState, alliance_id: int | None) -> list[int]:
    """Returns the alliances that fight in the same league as the alliance `alliance_id`. If it is in no league, returns
    those in the league of the player's alliance."""
    own_league = alliances_in_league(game, state)
    if alliance_id in own_league:
        return own_league
    both_leagues = [alliances_in_league(game, state, number) for number in (1, 2)]
    return next((members for members in both_leagues if alliance_id in members), own_league)


def war_table(game: Game, alliance_id: int | None, state: QuestState,
              is_prediction: bool = False) -> CvCTournamentTableRecord:
    """Returns the opponents and results of an alliance in a war (`CvC`), in the order of the rounds. With
    `is_prediction`, the table also has the present round, with the result that it would have if it ended now."""
    rounds = rounds_before(game, state)
    standing = state.Completions[0].Tournament
    if is_prediction:
        rounds.append((standing.CompetitorAllianceData.CompetitorAllianceId, result_now(game, state)))
    own_alliance_id = standing.AllianceId
    league_members = members_of_same_league(game, state, alliance_id)
    # The server records only the rounds of the player's alliance. opponent_and_result() computes the rounds of all
    # other alliances.
    opponents, results = [], []
    for round_index, (own_opponent, own_result) in enumerate(rounds, first_round(game, state)):
        opponent, result = opponent_and_result(
            own_alliance_id, league_members, alliance_id, round_index, own_opponent, own_result)
        opponents.append(opponent)
        results.append(result)
    if is_prediction:
        # All other alliances have random results. These aren't shown before the round ends.
        present_opponent, _ = rounds[-1]
        if alliance_id not in (own_alliance_id, present_opponent):
            results[-1] = UNKNOWN
    return CvCTournamentTableRecord(AllianceId=alliance_id, CompetitorsAllianceIds=opponents, VictoryStatuses=results)


def number_of_victories(game: Game, alliance_id: int, state: QuestState) -> int:
    """Returns the number of rounds that an alliance has won in this war."""
    return sum(ended == WON for ended in war_table(game, alliance_id, state).VictoryStatuses)


def war_ranking(game: Game, state: QuestState, number: int | None = None) -> list[RatingItem]:
    """Returns the alliances of a league by their places: by victories, then by the points of the present round. Equal
    alliances keep their former order."""
    before = game.state.War["places"]
    fighting = sorted(alliances_in_league(game, state, number),
                      key=lambda each: before.index(each) if each in before else len(before))
    rows = [RatingItem(EntityId=each, Points=round_points(game, state, each)) for each in fighting]
    return sorted(rows, key=lambda row: (-number_of_victories(game, row.EntityId, state), -row.Points))


def update_place_in_war(game: Game, state: QuestState) -> bool:
    """Updates the place of the player's alliance in its league. Returns true if it has changed."""
    standing = state.Completions[0].Tournament
    place = next(place for place, row in enumerate(war_ranking(game, state), 1) if row.EntityId == standing.AllianceId)
    if standing.CvCSummaryInfo and standing.CvCSummaryInfo.LeaguePosition == place:
        return False
    standing.CvCSummaryInfo = CompletionCvCSummaryInfo(LeaguePosition=place)
    return True


def round_points(game: Game, state: QuestState, alliance_id: int | None) -> int:
    """Returns the points of an alliance in the present round. The server doesn't simulate the members of alliances in
    another league, so these alliances get a random number of points per hour."""
    standing = state.Completions[0].Tournament
    if alliance_id not in alliances_in_league(game, state):
        points_per_hour = Random(f"{standing.TournamentStartDate}/{alliance_id}").uniform(10, 40)
        until = min(game.now, standing.TournamentEndDate)
        return int(points_per_hour * (until - standing.TournamentStartDate) / HOUR_MS)
    scores = [other_player.TournamentIdToUserScores.get(state.PrototypeId) for other_player in game.players
              if other_player.AllianceId == alliance_id]
    points = sum(each.Value for items in scores if items for each in items)
    if standing.AllianceId == alliance_id:
        own_points = sum(each.Value for each in standing.GatheredUserPoints)
        points += own_points - game.state.War["outside"].get(str(state.QuestId), 0)
    return int(points)


def count_outside_points(game: Game, state: QuestState, points: float) -> None:
    """Records points that the player has earned in this round after leaving the alliance that fights. They only count
    for the player."""
    points_by_quest = game.state.War["outside"]
    points_by_quest[str(state.QuestId)] = points_by_quest.get(str(state.QuestId), 0) + points


def points_of_both_sides(game: Game, state: QuestState) -> tuple[int, int]:
    """Returns the points of the player's alliance and of its opponent."""
    standing = state.Completions[0].Tournament
    return (round_points(game, state, standing.AllianceId),
            round_points(game, state, standing.CompetitorAllianceData.CompetitorAllianceId))


def result_now(game: Game, state: QuestState) -> int:
    """Returns how the round would end for the player's alliance now."""
    own_points, others = points_of_both_sides(game, state)
    if own_points == others:
        return DRAW
    return WON if own_points > others else LOST


def end_round(game: Game, state: QuestState) -> None:
    """Ends a round of a war, and records its result in `game.state.War`. If the player's alliance has won, it gets
    resources, unless the player has left it. After the last round of the war, the best alliance of the lower league
    moves up, and the last one of the higher league moves down."""
    standing = state.Completions[0].Tournament
    history = game.state.War
    result = result_now(game, state)
    enemy = standing.CompetitorAllianceData
    standing.AllianceOverallPoints, enemy.CompetitorAllianceOverallPoints = points_of_both_sides(game, state)
    history["enemies"].append(enemy.CompetitorAllianceId)
    history["results"].append(result)
    # Record which alliances were in each league in this round, unless begin_round() has already done so.
    history["fighting"].setdefault(str(state.QuestId), leagues(game))
    # Each round of the war has a quest, which shows how many rounds the alliance has won. The quest of an earlier round
    # stays open until the player takes the reward. So update the number in the quests of all rounds of this war.
    for quest_state in game.data.QuestData.OpenedStates:
        if quest_state.RoundData and first_round(game, quest_state) == history["begin"]:
            count_victories(game, quest_state)
    history["places"] = [row.EntityId for row in war_ranking(game, state)]
    if is_last_round(state):
        change_places(game, state)
    if result == WON and game.alliance.AllianceId == standing.AllianceId:
        name = game.translated(game.world.quest(state.QuestId).Name.Value)
        win_resources(game, state.StaticBonuses, QuestBonusObtain=QuestBonusObtainItem(TournamentName=name))


def change_places(game: Game, state: QuestState) -> None:
    """Moves the best alliance of the first league up to the second league, and the last one of the second league
    down."""
    lower, higher = war_ranking(game, state, 1), war_ranking(game, state, 2)
    if lower and higher:
        game.state.War["leagues"] |= {str(lower[0].EntityId): 2, str(higher[-1].EntityId): 1}


def count_victories(game: Game, state: QuestState) -> None:
    """Updates the number of victories of the player's alliance and its opponent."""
    standing = state.Completions[0].Tournament
    enemy = standing.CompetitorAllianceData
    standing.VictoryPoints = number_of_victories(game, standing.AllianceId, state)
    enemy.CompetitorVictoryPoints = number_of_victories(game, enemy.CompetitorAllianceId, state)
    update_place_in_war(game, state)


def has_share_in_victory(game: Game, state: QuestState) -> bool:
    """Returns true if the alliance has won the round and the player gets a reward for it. Members who were still on
    probation (`Trial`) in the middle of the round get no reward. The leader always gets one."""
    standing, membership = state.Completions[0].Tournament, game.data.AllianceData
    enemy = standing.CompetitorAllianceData
    has_won = enemy is not None and standing.AllianceOverallPoints > enemy.CompetitorAllianceOverallPoints
    if not has_won or membership.AllianceId != standing.AllianceId:
        return False
    if membership.RankId == AllianceMemberRankId.Leader or membership.JoinDate is None:
        return True
    trial_ms = game.configuration.data.AllianceData.TrialPeriodHours * HOUR_MS
    end_of_trial = membership.TrialFinishExpectedDate or membership.JoinDate + trial_ms
    return end_of_trial <= (standing.TournamentStartDate + standing.TournamentEndDate) // 2


def league_prizes(state: QuestState, quest: Quest) -> list[UserPrize]:
    """Returns what the victories and the place of the alliance bring after the last round."""
    standing = state.Completions[0].Tournament
    leagues = list(quest.TournamentAllianceSummaryRatingBonuses)
    if not state.RoundData or not is_last_round(state) or not leagues:
        return []
    places = leagues[standing.AllianceLeague - 1].PointsToScale.get(standing.VictoryPoints)
    return list(places.Items.get(standing.CvCSummaryInfo.LeaguePosition) or [])[:1] if places else []


def prizes_of(scale: BonusScale, place: int) -> list[UserPrize]:
    """Returns the prizes for a place. Places are counted from 0. Each step of the scale is for all places up to a last
    one."""
    steps = sorted(scale.Items.items(), key=lambda each: each[0]) if place >= 0 else []
    return next((list(prize) for last, prize in steps if last > place), [])


def is_war_over(game: Game) -> bool:
    """Returns true if the alliance has fought the last round of its war, so that another war follows."""
    return game.state.War["alliance"] == game.alliance.AllianceId and rounds_fought(game) >= ROUNDS


def rounds_fought(game: Game) -> int:
    """Returns how many rounds of the latest war are over."""
    history = game.state.War
    return len(history["results"]) - history["begin"]


def opponent_in_round(others: list[int], number: int) -> int:
    """Returns the opponent of the player's alliance in a round."""
    return others[number % len(others)]


def begin_round(game: Game, state: QuestState) -> None:
    """Starts the next round of a war, with another opponent. If the last war is over, or if the player is in another
    alliance now, this is the first round of a new war. make_history() explains the records in `game.state.War`. The
    points that other players gathered in the former round are deleted."""
    history = game.state.War
    standing = state.Completions[0].Tournament
    number_of_rounds = state.RoundData[NUMBER_OF_ROUNDS]
    own_alliance_id = standing.AllianceId
    is_new_war = history["alliance"] != own_alliance_id or rounds_fought(game) >= number_of_rounds
    if is_new_war:
        history["alliance"], history["begin"], history["places"] = own_alliance_id, len(history["results"]), []
    history["begins"][str(state.QuestId)] = history["begin"]
    history["outside"].pop(str(state.QuestId), None)
    round_number = rounds_fought(game) + 1
    standing.AllianceLeague, possible_enemies = possible_opponents(game, own_alliance_id)
    history["fighting"][str(state.QuestId)] = leagues(game)
    state.RoundData = {CURRENT_ROUND: round_number, NUMBER_OF_ROUNDS: number_of_rounds}
    standing.CompetitorAllianceData = CompletionCompetitorAllianceData(
        CompetitorGroupId=1, CompetitorAllianceId=opponent_in_round(possible_enemies, round_number))
    for other_player in game.players:
        if state.PrototypeId in other_player.TournamentIdToUserScores:
            del other_player.TournamentIdToUserScores[state.PrototypeId]
            other_player.Revision += 1
    count_victories(game, state)
