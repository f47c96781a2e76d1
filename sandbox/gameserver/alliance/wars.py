"""The war of the alliances: a tournament in rounds, in each of which two alliances fight against each other. Who has
gathered more points by its end wins the round. After the last round the places bring prizes, and the best alliance of a
league changes places with the last one of the next."""

from __future__ import annotations

from itertools import zip_longest
from random import Random
from typing import Any

from ..game import Game
from ..records.answers import CvCTournamentTableRecord
from ..records.cities import QuestBonusObtainItem
from ..records.configuration import UserPrize
from ..records.enums import AllianceMemberRankId
from ..records.quests import CompletionCompetitorAllianceData, CompletionCvCSummaryInfo, Quest, QuestState
from ..records.social import RatingItem
from ..times import HOUR_MS
from .money import win_resources

UNKNOWN, LOST, WON, DRAW = range(4)
ROUNDS = 5
OPPOSITE = {WON: LOST, LOST: WON}


def make_history(game: Game) -> None:
    """Creates the missing members of the history of wars, which is `game.state.War`."""
    first: dict[str, Any] = {
        "enemies": [],  # the other alliance in each round, over all wars
        "results": [],  # how each round ended
        "begin": 0,  # the index of the first round of the latest war
        "begins": {},  # the same for the war of each quest
        "alliance": game.alliance.AllianceId,  # the alliance with which the player fought the latest war
        "places": [],  # the alliances by their places after the latest round
        "leagues": {},  # the league of each alliance that has changed its league
        "fighting": {},  # the leagues as they were in the latest round of each quest
    }
    for name, value in first.items():
        game.state.War.setdefault(name, value)


def leagues(game: Game) -> dict[str, list[int]]:
    """The alliances in each, as they stand now. Who is new begins in the first."""
    held = game.state.War["leagues"]
    found: dict[str, list[int]] = {"1": [], "2": []}
    for note in game.alliances:
        found[str(held.get(str(note.Id), 2 if note.Id in game.world["HigherLeague"] else 1))].append(note.Id)
    return found


def draw(game: Game, alliance_id: int | None) -> tuple[int, list[int]]:
    """The league of an alliance, and against whom it can fight there."""
    found = leagues(game)
    number = next((number for number, ids in found.items() if alliance_id in ids), "1")
    everybody = [each for ids in found.values() for each in ids if each != alliance_id]
    return int(number), [each for each in found[number] if each != alliance_id] or everybody


def movers(game: Game) -> int:
    """How many go up from the first league to the second, and down from there."""
    return int(all(leagues(game).values()))


def first_round(game: Game, state: QuestState) -> int:
    """Of the same war, counted over all wars."""
    return game.state.War["begins"].get(str(state.QuestId), 0)


def rounds_before(game: Game, state: QuestState) -> list[tuple[int, int]]:
    """Those of the same war."""
    past, begin = game.state.War, first_round(game, state)
    return list(zip(past["enemies"], past["results"]))[begin:begin + state.RoundData["a"]]


def league(game: Game, state: QuestState, number: int | None = None) -> list[int]:
    """Who fights in the same one, or in another. The alliance with which the player began this round comes first."""
    standing = state.Completions[0].Tournament
    ids = game.state.War["fighting"].get(str(state.QuestId), leagues(game)).get(str(number or standing.AllianceLeague), [])
    own = [standing.AllianceId] * (number in (None, standing.AllianceLeague))
    return own + [each for each in ids if each != standing.AllianceId]


def meeting(own: int, fighting: list[int], alliance_id: int | None, number: int, enemy: int, ended: int) -> tuple[int, int]:
    """Against whom an alliance fought in a round, and how that ended, when the player's fought against `enemy`. The
    others meet as they come; who is left over meets somebody of elsewhere."""
    if alliance_id == own:
        return enemy, ended
    if alliance_id == enemy:
        return own, OPPOSITE.get(ended, ended)
    others = [each for each in fighting if each not in (own, enemy)]
    others = others[number % len(others):] + others[:number % len(others)] if others else others
    for first, second in zip_longest(others[::2], others[1::2], fillvalue=0):
        result = Random(f"{number}/{first}/{second}").choice((LOST, WON))
        if alliance_id == first:
            return second, result
        if alliance_id == second:
            return first, OPPOSITE.get(result, result)
    return 0, UNKNOWN


def table(game: Game, alliance_id: int | None, state: QuestState, is_prediction: bool = False) -> CvCTournamentTableRecord:
    """The rounds of an alliance in the war of this one. A prediction has also this one, as it stands now between the
    player's alliance and its enemy; how the others will do nobody knows."""
    rounds = rounds_before(game, state)
    if is_prediction:
        rounds.append((state.Completions[0].Tournament.CompetitorAllianceData.CompetitorAllianceId, result(game, state)))
    own, fighting = state.Completions[0].Tournament.AllianceId, league(game, state)
    if alliance_id not in fighting:
        fighting = next((ids for number in (1, 2) if alliance_id in (ids := league(game, state, number))), fighting)
    fought = [meeting(own, fighting, alliance_id, number, *each)
              for number, each in enumerate(rounds, first_round(game, state))]
    if is_prediction and alliance_id not in (own, rounds[-1][0]):
        fought[-1] = fought[-1][0], UNKNOWN
    return CvCTournamentTableRecord(AllianceId=alliance_id, CompetitorsAllianceIds=[enemy for enemy, _ in fought],
                                    VictoryStatuses=[ended for _, ended in fought])


def victories(game: Game, alliance_id: int, state: QuestState) -> int:
    return sum(ended == WON for ended in table(game, alliance_id, state).VictoryStatuses)


def war_ranking(game: Game, state: QuestState, number: int | None = None) -> list[RatingItem]:
    """Of the same league or another: by victories, then by the points of the round. Until there are any the places stay
    as they were."""
    before = game.state.War["places"]
    fighting = sorted(league(game, state, number), key=lambda each: before.index(each) if each in before else len(before))
    rows = [RatingItem(EntityId=each, Points=round_points(game, state, each)) for each in fighting]
    return sorted(rows, key=lambda row: (-victories(game, row.EntityId, state), -row.Points))


def update_place_in_war(game: Game, state: QuestState) -> bool:
    """Tells whether the alliance has another place than before."""
    standing = state.Completions[0].Tournament
    place = next(place for place, row in enumerate(war_ranking(game, state), 1) if row.EntityId == standing.AllianceId)
    if standing.CvCSummaryInfo and standing.CvCSummaryInfo.LeaguePosition == place:
        return False
    standing.CvCSummaryInfo = CompletionCvCSummaryInfo(LeaguePosition=place)
    return True


def round_points(game: Game, state: QuestState, alliance_id: int | None) -> int:
    """What the members have done in this round, as all can see. The player's own deeds stay with the alliance with which
    he began it."""
    standing = state.Completions[0].Tournament
    if alliance_id not in league(game, state):  # nobody sees more of them
        pace = Random(f"{standing.TournamentStartDate}/{alliance_id}").uniform(10, 40)
        until = min(game.data.NormalizationTime, standing.TournamentEndDate)
        return int(pace * (until - standing.TournamentStartDate) / HOUR_MS)
    scores = [note.TournamentIdToUserScores.get(state.PrototypeId) for note in game.players
              if note.AllianceId == alliance_id]
    if standing.AllianceId == alliance_id:
        scores.append(standing.GatheredUserPoints)
    return int(sum(each.Value for items in scores if items for each in items))


def sides(game: Game, state: QuestState) -> tuple[int, int]:
    """The points of the player's alliance, and of the one that it fights against."""
    standing = state.Completions[0].Tournament
    return (round_points(game, state, standing.AllianceId),
            round_points(game, state, standing.CompetitorAllianceData.CompetitorAllianceId))


def result(game: Game, state: QuestState) -> int:
    """As it stands now."""
    own, others = sides(game, state)
    return WON if own > others else LOST if own < others else DRAW


def end_round(game: Game, state: QuestState) -> None:
    standing, past, ended = state.Completions[0].Tournament, game.state.War, result(game, state)
    enemy = standing.CompetitorAllianceData
    standing.AllianceOverallPoints, enemy.CompetitorAllianceOverallPoints = sides(game, state)
    past["enemies"].append(enemy.CompetitorAllianceId)
    past["results"].append(ended)
    past["fighting"].setdefault(str(state.QuestId), leagues(game))
    for each in game.data.QuestData.OpenedStates:  # also rounds whose rewards still wait
        if each.RoundData and first_round(game, each) == past["begin"]:
            count_victories(game, each)
    past["places"] = [row.EntityId for row in war_ranking(game, state)]
    if state.RoundData["c"] >= state.RoundData["a"]:
        change_places(game, state)
    if ended == WON and game.alliance.AllianceId == standing.AllianceId:
        name = game.translated(game.world.quest(state.QuestId).Name.Value)
        win_resources(game, state.StaticBonuses, QuestBonusObtain=QuestBonusObtainItem(TournamentName=name))


def change_places(game: Game, state: QuestState) -> None:
    if movers(game):
        held = game.state.War["leagues"]
        held[str(war_ranking(game, state, 1)[0].EntityId)], held[str(war_ranking(game, state, 2)[-1].EntityId)] = 2, 1


def count_victories(game: Game, state: QuestState) -> None:
    standing = state.Completions[0].Tournament
    enemy = standing.CompetitorAllianceData
    standing.VictoryPoints = victories(game, standing.AllianceId, state)
    enemy.CompetitorVictoryPoints = victories(game, enemy.CompetitorAllianceId, state)
    update_place_in_war(game, state)


def has_share(game: Game, state: QuestState) -> bool:
    """In the victory, as a member who was past his trial by the middle of the round, or leads the alliance."""
    standing, own = state.Completions[0].Tournament, game.data.AllianceData
    enemy = standing.CompetitorAllianceData
    if (enemy is None or standing.AllianceOverallPoints <= enemy.CompetitorAllianceOverallPoints
            or own.AllianceId != standing.AllianceId):
        return False
    if own.RankId == AllianceMemberRankId.Leader or own.JoinDate is None:
        return True
    trial = game.configuration.data.AllianceData.TrialPeriodHours * HOUR_MS
    return ((own.TrialFinishExpectedDate or own.JoinDate + trial)
            <= (standing.TournamentStartDate + standing.TournamentEndDate) // 2)


def league_prizes(state: QuestState, quest: Quest) -> list[UserPrize]:
    """What the victories and the place of the alliance bring after the last round."""
    standing, leagues = state.Completions[0].Tournament, list(quest.TournamentAllianceSummaryRatingBonuses)
    if not state.RoundData or state.RoundData["c"] < state.RoundData["a"] or not leagues:
        return []
    places = leagues[standing.AllianceLeague - 1].PointsToScale.get(standing.VictoryPoints)
    return list(places.Items.get(standing.CvCSummaryInfo.LeaguePosition) or [])[:1] if places else []


def is_war_over(game: Game) -> bool:
    """Whether the alliance has fought its last round, so that another war follows."""
    past = game.state.War
    return past["alliance"] == game.alliance.AllianceId and len(past["results"]) - past["begin"] >= ROUNDS


def enemy(others: list[int], number: int) -> int:
    """Against whom the player's alliance fights in a round."""
    return others[number % len(others)]


def begin_round(game: Game, state: QuestState) -> None:
    """After the last one another war begins, and with another alliance, too."""
    past, rounds, own = game.state.War, state.RoundData["a"], state.Completions[0].Tournament.AllianceId
    if past["alliance"] != own or len(past["results"]) - past["begin"] >= rounds:
        past["alliance"], past["begin"], past["places"] = own, len(past["results"]), []
    past["begins"][str(state.QuestId)] = past["begin"]
    number = len(past["results"]) - past["begin"]
    state.Completions[0].Tournament.AllianceLeague, enemies = draw(game, own)
    past["fighting"][str(state.QuestId)] = leagues(game)
    state.RoundData = {"c": number + 1, "a": rounds}
    state.Completions[0].Tournament.CompetitorAllianceData = CompletionCompetitorAllianceData(
        CompetitorGroupId=1, CompetitorAllianceId=enemy(enemies, number + 1))
    for note in game.players:
        if state.PrototypeId in note.TournamentIdToUserScores:
            del note.TournamentIdToUserScores[state.PrototypeId]
            note.Revision += 1
    count_victories(game, state)
