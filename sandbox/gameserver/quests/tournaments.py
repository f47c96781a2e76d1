"""Tournaments: what the player does while they last brings points. When one is over it waits for him to take his reward;
then the next of its kind begins."""

from __future__ import annotations

from enum import IntEnum
from random import Random
from typing import Iterator

from ..alliance import flags, wars
from ..fields import Items
from ..game import Game
from ..mail.mailbox import inform
from ..records.battles import BattleResult
from ..records.enums import MessageTypeId
from ..records.player import TournamentMessageInfo, TournamentTitleInfo
from ..records.quests import (
    Quest, QuestCompletionTournament, QuestState, TournamentStatistics, TournamentStatisticsItem)
from ..records.social import RatingItem, UserNote
from ..timed_events import Work, aside
from ..times import HOUR_MS
from ..world import LEAGUES, ROUNDS_OF_WAR

IN_PROGRESS, COMPLETED = 5, 9
# Of work, for a point each.
MINUTES = 10
FIRST_LEVEL = 5
OF_PLAYERS, OF_ALLIANCES = (40, 41), (42,)
IN_TURN = 401, 49  # these too, one after the other
ANNOUNCED_MS = 12 * HOUR_MS  # before those of alliances begin
LEVELS_PER_LEAGUE = 10


class Deed(IntEnum):
    Battles = 1
    Raids = 2
    Troops = 3
    Buildings = 6
    Technologies = 7
    Experience = 8
    Massacre = 18


def standing_in(state: QuestState) -> QuestCompletionTournament | None:
    """How the player stands, if it is a tournament."""
    return state.Completions[0].Tournament if state.Completions else None


def running_tournaments(game: Game) -> Iterator[tuple[QuestState, QuestCompletionTournament]]:
    """Their states, and how the player stands."""
    for state in game.data.QuestData.OpenedStates:
        standing = standing_in(state)
        if standing is not None and state.StateId == IN_PROGRESS:
            yield state, standing


def quest_of(game: Game, state: QuestState) -> Quest:
    return game.world.quest(state.QuestId)


def is_for_flags(quest: Quest) -> bool:
    return quest.StatisticsWeights.find(StatsType=flags.KIND) is not None


def fights_for_flags(game: Game) -> bool:
    """The flags stay where they are between two tournaments."""
    return any(is_for_flags(quest_of(game, state)) for state, _ in running_tournaments(game))


def counts_together(quest: Quest) -> bool:
    """Whether an alliance is rewarded for what its members do."""
    return bool(quest.TournamentAlliancePointsBonuses)


def league_of(level: int) -> int:
    return min(1 + max(level - 1, 0) // LEVELS_PER_LEAGUE, LEAGUES)


def tournament_points(game: Game, note: UserNote, state: QuestState) -> int:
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


def tournament_ranking(game: Game, prototype_id: int | None, league: int | None = None) -> list[RatingItem]:
    """Of a tournament that the player takes part in. Whoever has done nothing has no place."""
    state = game.data.QuestData.OpenedStates.find(PrototypeId=prototype_id)
    standing = standing_in(state) if state else None
    if standing is None:
        return []
    points = {note.Id: tournament_points(game, note, state)
              for note in game.players if league in (None, league_of(note.Level))}
    if league in (None, standing.UserLeague):
        points[game.user.Id] = standing.OverallPoints
    return [row for row in ranked(points) if row.Points > 0]


def alliance_ranking(game: Game, prototype_id: int | None) -> list[RatingItem]:
    """By what their members have gathered together, or by the flags in their cities: these are asked for also when the
    tournament is over, as its effects are given then."""
    if any(quest.PrototypeId == prototype_id and is_for_flags(quest) for quest in game.world.quests()):
        return ranked(flags.points(game))
    alliances = {note.Id: note.AllianceId for note in game.players}
    alliances[game.user.Id] = game.data.AllianceData.AllianceId
    points: dict[int, int] = {}
    for row in tournament_ranking(game, prototype_id):
        alliance = alliances.get(row.EntityId)
        if alliance is not None:
            points[alliance] = points.get(alliance, 0) + row.Points
    return ranked(points)


def update_tournament_places(game: Game, is_final: bool = False) -> bool:
    """Tells whether the player's place has changed in any."""
    has_changed = False
    for state, standing in running_tournaments(game):
        if state.RoundData:
            has_changed |= wars.update_place_in_war(game, state)
            continue
        quest = quest_of(game, state)
        if is_for_flags(quest):
            has_changed |= flags.update_place_by_flags(game, standing)
            continue
        if counts_together(quest):
            has_changed |= rank_alliance(game, state, standing, is_final)
        rows = tournament_ranking(game, state.PrototypeId, standing.UserLeague)
        place = next((place for place, row in enumerate(rows) if row.EntityId == game.user.Id), -1)
        has_changed |= standing.UserRatingPosition != place
        standing.UserRatingPosition = place
    return has_changed


def rank_alliance(game: Game, state: QuestState, standing: QuestCompletionTournament, is_final: bool) -> bool:
    """The player's, and he himself among all. Who has joined another one brings his points along. Until the end more
    points are worth telling when there is a twentieth more of them."""
    rows, alliance_id = alliance_ranking(game, state.PrototypeId), game.data.AllianceData.AllianceId
    has_moved = alliance_id not in (None, standing.AllianceId)
    if has_moved:
        standing.AllianceId = alliance_id
    place, points = next(((place, row.Points) for place, row in enumerate(rows) if row.EntityId == standing.AllianceId),
                         (-1, 0))
    everybody = [row.EntityId for row in tournament_ranking(game, state.PrototypeId)]
    among_all = everybody.index(game.user.Id) if game.user.Id in everybody else -1
    has_changed = (place, among_all) != (standing.AllianceRatingPosition, standing.SuperLeagueRatingPosition)
    if not (has_changed or has_moved or is_final) and points * 20 < standing.AllianceOverallPoints * 21:
        return False
    standing.AllianceRatingPosition, standing.SuperLeagueRatingPosition = place, among_all
    standing.AllianceOverallPoints = points
    return True


def gets_award(game: Game, standing: QuestCompletionTournament) -> bool:
    """Whether the player has a share in what his alliance's points bring. Who was still on trial in the middle has joined
    it too late."""
    own = game.data.AllianceData
    middle = (standing.TournamentStartDate + standing.TournamentEndDate) / 2
    return own.AllianceId is not None and (own.TrialFinishExpectedDate is None or own.TrialFinishExpectedDate < middle)


def counts_for_alliance(game: Game, quest: Quest, standing: QuestCompletionTournament) -> bool:
    """Returns true if the player's points are added to their share in the alliance's result. Members on trial have no
    share, except in the defence of towers. The client uses the same rule."""
    own = game.data.AllianceData
    if not quest.TournamentForAlliances or own.AllianceId is None:
        return False
    is_on_trial = (own.TrialFinishExpectedDate or 0) > game.data.NormalizationTime
    defends_towers = quest.StatisticsWeights.find(StatsType=Deed.Massacre) is not None
    return defends_towers or not is_on_trial and gets_award(game, standing)


def add_statistic(gathered: Items, kind: int, points: float) -> None:
    entry = gathered.find(StatsType=kind)
    if entry is None:
        gathered.append(entry := TournamentStatisticsItem(StatsType=kind, Value=0.0))
    entry.Value += points


def score(game: Game, deed: Deed, points: float, whole: bool = False, report: BattleResult | None = None) -> None:
    """The report of a battle tells what it has brought."""
    for state, standing in running_tournaments(game):
        if state.RoundData and standing.AllianceId != game.data.AllianceData.AllianceId:
            continue  # he has left those for whom he fought
        quest = quest_of(game, state)
        item = quest.StatisticsWeights.find(StatsType=deed)
        weight = item.Value if item else 0
        if not weight or not points or (state.TimeDeadline or 0) < game.data.NormalizationTime:
            continue
        gained = max(int(weight * points + 0.5), 1) if whole else weight * points
        add_statistic(standing.GatheredUserPoints, int(deed), gained)
        if report is not None:
            report.StatisticsByTournament.append(TournamentStatistics(
                PrototypeId=state.PrototypeId, QuestId=state.QuestId,
                Statistics=[TournamentStatisticsItem(StatsType=int(deed), Value=gained)]))
        standing.OverallPoints = int(sum(each.Value for each in standing.GatheredUserPoints))
        if counts_for_alliance(game, quest, standing):
            standing.AllianceUserPoints += gained


def scores(game: Game) -> dict[int, Items]:
    """What the player has gathered in each, for others to see."""
    standings = {state.PrototypeId: standing_in(state) for state in game.data.QuestData.OpenedStates}
    return {prototype_id: standing.GatheredUserPoints for prototype_id, standing in standings.items()
            if standing is not None and standing.GatheredUserPoints}


def others_gather(game: Game, random: Random) -> None:
    """In a war of the alliances somebody of one of them has done something, too: no more where they are many."""
    for state, standing in running_tournaments(game):
        if not state.RoundData:
            continue
        quest, fighting = quest_of(game, state), wars.league(game, state)
        members = [notes for each in fighting if (notes := [note for note in game.players if note.AllianceId == each])]
        if not members or not quest.StatisticsWeights:
            continue
        note, weight = random.choice(random.choice(members)), random.choice(quest.StatisticsWeights)
        seen = note.TournamentIdToUserScores
        if state.PrototypeId not in seen:
            seen[state.PrototypeId] = []
        add_statistic(seen.get(state.PrototypeId), weight.StatsType, weight.Value * random.randint(5, 40))
        note.Revision += 1


@aside
def tournament_begins(game: Game) -> Iterator[Work]:
    """Some tournaments begin at once. Those of alliances are announced first."""
    for quest_id, time in next_tournaments(game):
        if time is None:
            yield game.data.NormalizationTime, lambda game, now, quest_id=quest_id: announce_tournament(
                game, quest_id, now)
        else:
            yield time, lambda game, now, quest_id=quest_id: begin_tournament(
                game, game.world.next_quest(quest_id, now))


def announce_tournament(game: Game, quest_id: int, now: int) -> None:
    game.state.Announced[str(quest_id)] = now + ANNOUNCED_MS


def next_tournaments(game: Game) -> list[tuple[int, int | None]]:
    """Returns the quest and the time of each tournament that begins next. The time is None if the tournament has to be
    announced first."""
    states, now = game.data.QuestData.OpenedStates, game.data.NormalizationTime
    wanted: tuple[int, ...] = OF_PLAYERS
    if game.data.Account.Level < FIRST_LEVEL:
        return []
    alliance = game.data.AllianceData.AllianceId
    known = {state.QuestId for state in states}
    if alliance is not None and alliance == game.alliance.AllianceId:
        is_at_war = any(state.RoundData for state, _ in running_tournaments(game))
        free_rounds = [quest_id for quest_id in ROUNDS_OF_WAR if quest_id not in known]
        wanted += OF_ALLIANCES + tuple(free_rounds[:not is_at_war])
        if not known.intersection(IN_TURN):
            wanted += IN_TURN[game.state.Turn],
    found: list[tuple[int, int | None]] = []
    for quest_id in wanted:
        if quest_id in known or game.world.next_quest(quest_id, now) is None:
            continue
        waits = quest_id in OF_ALLIANCES + IN_TURN or quest_id in ROUNDS_OF_WAR and wars.is_war_over(game)
        found.append((quest_id, game.state.Announced.get(str(quest_id)) if waits else now))
    return found


def begin_tournament(game: Game, state: QuestState) -> None:
    standing, quest = standing_in(state), quest_of(game, state)
    game.state.Announced.pop(str(state.QuestId), None)
    standing.UserLeague, standing.UserRatingPosition = league_of(game.data.Account.Level), -1
    if standing.AllianceId:
        alliance = game.alliance
        standing.AllianceId = alliance.AllianceId
        standing.AllianceMembersCount = len(alliance.AllianceData.MembershipData.Members)
    if state.RoundData:
        wars.begin_round(game, state)
    elif is_for_flags(quest):
        flags.reset_flags(game, state.PrototypeId)
    elif quest.TournamentGroupRatingBonuses:
        standing.UserGroup = 1
    if state.QuestId in IN_TURN:
        game.state.Turn = (IN_TURN.index(state.QuestId) + 1) % len(IN_TURN)
    game.data.QuestData.OpenedStates.append(state)
    game.raise_revision()


@aside
def tournament_ends(game: Game) -> Iterator[Work]:
    return ((state.TimeDeadline, lambda game, now, state=state: end(game, state))
            for state, _ in running_tournaments(game))


def end(game: Game, state: QuestState) -> None:
    update_tournament_places(game, is_final=True)
    quest = quest_of(game, state)
    if state.RoundData:
        wars.end_round(game, state)
    elif is_for_flags(quest):
        flags.reward(game, state, quest, state.TimeDeadline)
    state.StateId = state.Completions[0].StateId = COMPLETED
    if game.state.Neighbours is not None:  # else nobody writes
        tell_end(game, state, quest)
    game.raise_revision()


def tell_end(game: Game, state: QuestState, quest: Quest) -> None:
    """By a letter, also to who is away: of the war when its last round is over, of his own if he has done anything."""
    standing = standing_in(state)
    info = TournamentMessageInfo(
        TitleInfo=TournamentTitleInfo(Name=game.translated(quest.Name.Value)),
        UserPointsGathered=list(standing.GatheredUserPoints), AlliancePointsGathered=standing.AllianceOverallPoints,
        AllianceUserPointsGathered=standing.AllianceUserPoints, AllianceRatingPosition=standing.AllianceRatingPosition,
        TournamentStartDate=standing.TournamentStartDate, TournamentEndDate=standing.TournamentEndDate)
    if standing.AllianceId:
        points = [step for scale in quest.TournamentAlliancePointsBonuses for step, _ in scale.Items.items()]
        if state.RoundData and state.RoundData["c"] < state.RoundData["a"]:
            return
        is_first, is_rewarded = standing.AllianceRatingPosition == 0, standing.AllianceOverallPoints > 0 and has_place(
            quest.TournamentAllianceRatingBonuses, standing.AllianceRatingPosition)
        if state.RoundData:
            is_first, is_rewarded = (standing.CvCSummaryInfo.LeaguePosition == 1,
                                     bool(wars.league_prizes(state, quest)))
            info.TrialFinishExpectedDate = game.data.AllianceData.TrialFinishExpectedDate
        elif points:
            is_first, is_rewarded = (standing.AllianceOverallPoints >= max(points),
                                     standing.AllianceOverallPoints >= min(points))
            info.HasAlliancePointsBonus = True
            info.TrialFinishExpectedDate = game.data.AllianceData.TrialFinishExpectedDate
        info.AllianceMessageSubType = award(is_rewarded, is_first)
        info.HasAllianceRatingBonus, info.PureAllianceTourmanent = True, is_for_flags(quest)
    elif standing.OverallPoints > 0:
        steps = [step for ladder in quest.TournamentUserPointsBonuses for step, _ in ladder.Items.items()]
        is_rewarded = has_place(quest.TournamentUserRatingToBonuses, standing.UserRatingPosition)
        info.UserMessageSubType = award(is_rewarded or standing.OverallPoints >= min(steps),
                                        standing.OverallPoints >= max(steps))
        info.HasUserPointsBonus = True
    else:
        return
    inform(game, MessageTypeId.TournamentFinish, state.TimeDeadline, UserIdFrom=0, TournamentInfo=info)


def has_place(prizes: Items, place: int) -> bool:
    """Among those that bring something. Places count from 0."""
    return any(last > place >= 0 for scale in prizes for last, _ in scale.Items.items())


def award(is_rewarded: bool, is_highest: bool) -> int:
    """As the letter tells it: the highest, one, or none."""
    return 3 if not is_rewarded else 1 if is_highest else 2
