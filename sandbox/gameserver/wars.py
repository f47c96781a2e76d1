"""The war of the alliances: a tournament in rounds, in each of which two alliances fight against each other. Who has
gathered more points by its end wins the round."""

from __future__ import annotations

from typing import Any

from .game import Game
from .records.quests import CompletionCompetitorAllianceData, QuestState

LOST, WON, DRAW = 1, 2, 3


def history(game: Game) -> dict[str, list[int]]:
    """Of the rounds before: against whom, and how each ended."""
    return game.state["war"]


def points_of(game: Game, state: QuestState, alliance_id: int | None) -> int:
    """What the members have done in this round, as all can see."""
    scores = [note.TournamentIdToUserScores.get(state.PrototypeId) for note in game.players
              if note.AllianceId == alliance_id]
    if game.data.AllianceData.AllianceId == alliance_id:
        scores.append(state.Completions[0].Tournament.GatheredUserPoints)
    return int(sum(each.Value for items in scores if items for each in items))


def sides(game: Game, state: QuestState) -> tuple[int, int]:
    """The points of the player's alliance, and of the one that it fights against."""
    standing = state.Completions[0].Tournament
    return (points_of(game, state, standing.AllianceId),
            points_of(game, state, standing.CompetitorAllianceData.CompetitorAllianceId))


def result(game: Game, state: QuestState) -> int:
    """As it stands now."""
    own, others = sides(game, state)
    return WON if own > others else LOST if own < others else DRAW


def end_round(game: Game, state: QuestState) -> None:
    standing, past, ended = state.Completions[0].Tournament, history(game), result(game, state)
    enemy = standing.CompetitorAllianceData
    standing.AllianceOverallPoints, enemy.CompetitorAllianceOverallPoints = sides(game, state)
    standing.VictoryPoints += ended == WON
    enemy.CompetitorVictoryPoints += ended == LOST
    past["enemies"].append(enemy.CompetitorAllianceId)
    past["results"].append(ended)


def has_share(game: Game, state: QuestState) -> bool:
    """In the victory, as a full member of the alliance that has won."""
    standing = state.Completions[0].Tournament
    enemy = standing.CompetitorAllianceData
    return (enemy is not None and standing.AllianceOverallPoints > enemy.CompetitorAllianceOverallPoints
            and (game.data.AllianceData.TrialFinishExpectedDate or 0) <= game.data.NormalizationTime)


def begin_round(game: Game, state: QuestState) -> None:
    """After the last one another war begins."""
    standing, past, rounds = state.Completions[0].Tournament, history(game), state.RoundData["a"]
    if len(past["results"]) >= rounds:
        past["enemies"], past["results"] = [], []
    number, enemies = len(past["results"]), [note.Id for note in game.alliances if note.Id != standing.AllianceId]
    state.RoundData = {"c": number + 1, "a": rounds}
    standing.VictoryPoints = past["results"].count(WON)
    standing.CompetitorAllianceData = CompletionCompetitorAllianceData(
        CompetitorGroupId=1, CompetitorAllianceId=enemies[number % len(enemies)])
    for note in game.players:
        if state.PrototypeId in note.TournamentIdToUserScores:
            del note.TournamentIdToUserScores[state.PrototypeId]
            note.Revision += 1


def table(game: Game, alliance_id: int | None) -> dict[str, Any]:
    """Only the rounds of the player's alliance are known."""
    past = history(game) if alliance_id == game.alliance.AllianceId else {"enemies": [], "results": []}
    return {"a": alliance_id, "c": past["enemies"], "s": past["results"]}
