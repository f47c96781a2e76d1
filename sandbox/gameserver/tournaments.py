"""Tournaments: what the player does while they last brings points. When one is over it waits for him to take his reward;
then the next of its kind begins."""

from __future__ import annotations

from enum import IntEnum
from random import Random
from typing import Iterator

from . import flags, wars
from .fields import Items
from .game import Game
from .records.battles import BattleResult
from .records.quests import (
    Quest, QuestCompletionTournament, QuestState, TournamentStatistics, TournamentStatisticsItem)
from .records.social import RatingItem, UserNote
from .times import HOUR_MS
from .works import Work, aside
from .world import LEAGUES, ROUNDS_OF_WAR

IN_PROGRESS, COMPLETED = 5, 9
# Of work, for a point each.
MINUTES = 10
FIRST_LEVEL = 5
OF_PLAYERS, OF_ALLIANCES = (40, 41), (42,)
LEVELS_PER_LEAGUE = 10


class Deed(IntEnum):
    Battles = 1
    Raids = 2
    Troops = 3
    Buildings = 6
    Technologies = 7
    Experience = 8


def standing_in(state: QuestState) -> QuestCompletionTournament | None:
    """How the player stands, if it is a tournament."""
    return state.Completions[0].Tournament if state.Completions else None


def running(game: Game) -> Iterator[tuple[QuestState, QuestCompletionTournament]]:
    """Their states, and how the player stands."""
    for state in game.data.QuestData.OpenedStates:
        standing = standing_in(state)
        if standing is not None and state.StateId == IN_PROGRESS:
            yield state, standing


def quest_of(game: Game, state: QuestState) -> Quest:
    return game.world.quest(state.QuestId)


def is_for_flags(quest: Quest) -> bool:
    return quest.StatisticsWeights.find(StatsType=flags.KIND) is not None


def league_of(level: int) -> int:
    return min(1 + max(level - 1, 0) // LEVELS_PER_LEAGUE, LEAGUES)


def points_of(game: Game, note: UserNote, state: QuestState) -> int:
    """What another player has by now. In a war it is what others see of him, otherwise he gathers all the time."""
    seen = note.TournamentIdToUserScores.get(state.PrototypeId)
    if seen is not None:
        return int(sum(each.Value for each in seen))
    standing, pace = standing_in(state), Random(f"{state.PrototypeId}/{note.Id}").uniform(0.3, 3.0)
    passed = min(game.data.NormalizationTime, standing.TournamentEndDate) - standing.TournamentStartDate
    return int(note.Level * pace * max(passed, 0) / HOUR_MS)


def ranked(points: dict[int, int]) -> list[RatingItem]:
    """Whoever has most comes first."""
    return [RatingItem(EntityId=each, Points=points[each]) for each in sorted(points, key=lambda each: -points[each])]


def ranking(game: Game, prototype_id: int | None, league: int | None = None) -> list[RatingItem]:
    """Of a tournament that the player takes part in. Whoever has done nothing has no place."""
    state = game.data.QuestData.OpenedStates.find(PrototypeId=prototype_id)
    standing = standing_in(state) if state else None
    if standing is None:
        return []
    points = {note.Id: points_of(game, note, state) for note in game.players if league in (None, league_of(note.Level))}
    if league in (None, standing.UserLeague):
        points[game.user.Id] = standing.OverallPoints
    return [row for row in ranked(points) if row.Points > 0]


def alliance_ranking(game: Game, prototype_id: int | None) -> list[RatingItem]:
    """By what their members have gathered together, or by the flags in their cities."""
    state = game.data.QuestData.OpenedStates.find(PrototypeId=prototype_id)
    if state is not None and is_for_flags(quest_of(game, state)):
        return ranked(flags.points(game))
    alliances = {note.Id: note.AllianceId for note in game.players}
    alliances[game.user.Id] = game.data.AllianceData.AllianceId
    points: dict[int, int] = {}
    for row in ranking(game, prototype_id):
        alliance = alliances.get(row.EntityId)
        if alliance is not None:
            points[alliance] = points.get(alliance, 0) + row.Points
    return ranked(points)


def rank(game: Game) -> bool:
    """Tells whether the player's place has changed in any."""
    has_changed = False
    for state, standing in running(game):
        if state.RoundData:
            has_changed |= wars.rank(game, state)
            continue
        if standing.AllianceId:
            has_changed |= flags.rank(game, standing)
            continue
        rows = ranking(game, state.PrototypeId, standing.UserLeague)
        place = next((place for place, row in enumerate(rows) if row.EntityId == game.user.Id), -1)
        has_changed |= standing.UserRatingPosition != place
        standing.UserRatingPosition = place
    return has_changed


def add(gathered: Items, kind: int, points: float) -> None:
    entry = gathered.find(StatsType=kind)
    if entry is None:
        gathered.append(entry := TournamentStatisticsItem(StatsType=kind, Value=0.0))
    entry.Value += points


def score(game: Game, deed: Deed, points: float, whole: bool = False, report: BattleResult | None = None) -> None:
    """The report of a battle tells what it has brought."""
    for state, standing in running(game):
        if state.RoundData and standing.AllianceId != game.data.AllianceData.AllianceId:
            continue  # he has left those for whom he fought
        quest = quest_of(game, state)
        item = quest.StatisticsWeights.find(StatsType=deed)
        weight = item.Value if item else 0
        if not weight or not points or (state.TimeDeadline or 0) < game.data.NormalizationTime:
            continue
        gained = max(int(weight * points + 0.5), 1) if whole else weight * points
        add(standing.GatheredUserPoints, int(deed), gained)
        if report is not None:
            report.StatisticsByTournament.append(TournamentStatistics(
                PrototypeId=state.PrototypeId, QuestId=state.QuestId,
                Statistics=[TournamentStatisticsItem(StatsType=int(deed), Value=gained)]))
        standing.OverallPoints = int(sum(each.Value for each in standing.GatheredUserPoints))
        if quest.TournamentForAlliances:
            standing.AllianceUserPoints += gained


def scores(game: Game) -> dict[int, Items]:
    """What the player has gathered in each, for others to see."""
    standings = {state.PrototypeId: standing_in(state) for state in game.data.QuestData.OpenedStates}
    return {prototype_id: standing.GatheredUserPoints for prototype_id, standing in standings.items()
            if standing is not None and standing.GatheredUserPoints}


def others_gather(game: Game, random: Random) -> None:
    """In a war of the alliances somebody of one of them has done something, too."""
    for state, standing in running(game):
        if not state.RoundData:
            continue
        quest, fighting = quest_of(game, state), wars.league(game, state)
        notes = [note for note in game.players if note.AllianceId in fighting]
        if not notes or not quest.StatisticsWeights:
            continue
        note, weight = random.choice(notes), random.choice(quest.StatisticsWeights)
        seen = note.TournamentIdToUserScores
        if state.PrototypeId not in seen:
            seen[state.PrototypeId] = []
        add(seen.get(state.PrototypeId), weight.StatsType, weight.Value * random.randint(5, 40))
        note.Revision += 1


@aside
def beginnings(game: Game) -> Iterator[Work]:
    """From some level on the player takes part, and with his alliance in those of alliances."""
    states, now = game.data.QuestData.OpenedStates, game.data.NormalizationTime
    if game.data.Account.Level < FIRST_LEVEL:
        return
    alliance = game.data.AllianceData.AllianceId
    known, wanted = {state.QuestId for state in states}, OF_PLAYERS
    if alliance is not None and alliance == game.alliance.AllianceId:
        is_at_war = any(state.RoundData for state, _ in running(game))
        free_rounds = [quest_id for quest_id in ROUNDS_OF_WAR if quest_id not in known]
        wanted += OF_ALLIANCES + tuple(free_rounds[:not is_at_war])
    for quest_id in wanted:
        following = game.world.next_quest(quest_id, now) if quest_id not in known else None
        if following is not None:
            yield now, lambda game, now, following=following: begin(game, following)


def begin(game: Game, state: QuestState) -> None:
    standing = standing_in(state)
    standing.UserLeague, standing.UserRatingPosition = league_of(game.data.Account.Level), -1
    if standing.AllianceId:
        alliance = game.alliance
        standing.AllianceId = alliance.AllianceId
        standing.AllianceMembersCount = len(alliance.AllianceData.MembershipData.Members)
    if state.RoundData:
        wars.begin_round(game, state)
    elif is_for_flags(quest_of(game, state)):
        flags.send_home(game, state.PrototypeId)
    game.data.QuestData.OpenedStates.append(state)
    game.raise_revision()


@aside
def ends(game: Game) -> Iterator[Work]:
    return ((state.TimeDeadline, lambda game, now, state=state: end(game, state)) for state, _ in running(game))


def end(game: Game, state: QuestState) -> None:
    rank(game)
    quest = quest_of(game, state)
    if state.RoundData:
        wars.end_round(game, state)
    elif is_for_flags(quest):
        flags.reward(game, state, quest, state.TimeDeadline)
    state.StateId = state.Completions[0].StateId = COMPLETED
    game.raise_revision()
