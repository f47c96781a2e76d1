"""Tournaments: the player earns points until they end. Then the reward waits for two days. If the player doesn't claim
it, the player finds it in their items. After that, the next tournament of the same kind begins."""

from __future__ import annotations

from enum import IntEnum
from random import Random
from typing import Iterator

from ..alliance import flags, wars
from ..alliance.towers import open_a_tower
from ..fields import Items
from ..game import Game
from ..mail.mailbox import notify_player
from ..records.battles import BattleResult
from ..records.enums import MessageTypeId
from ..records.player import TournamentMessageInfo, TournamentTitleInfo
from ..records.quests import (
    Quest, QuestCompletionTournament, QuestState, TournamentStatistics, TournamentStatisticsItem)
from ..records.social import RatingItem, UserNote
from ..sector.progress import building_levels_left, technology_levels_left
from ..timed_events import TimedEvent, background_event_source
from ..times import HOUR_MS, WEEK_MS
from ..world import COMPLETED, IN_PROGRESS, LEAGUES, ROUNDS_OF_WAR

# The player gets one point in a tournament for this many minutes of construction or research.
MINUTES_PER_POINT = 10
FIRST_LEVEL = 5  # the level of the player at which the tournaments begin
HUNTERS, BUILDERS, OF_ALLIANCES = 40, 41, (42,)  # the ids of the quests for tournaments
IN_TURN = 401, 49  # further tournaments of alliances, of which only one runs at a time
ANNOUNCED_MS = 12 * HOUR_MS  # Tournaments of alliances are announced so long before.
LEVELS_PER_LEAGUE = 10
MIN_RIVALS = 3  # If a league has fewer other players, the player competes in a lower one that has more.
PRACTICE_MS = 4 * WEEK_MS  # After this time, new players earn as many points as others.
NO_PLACE = -1  # the place of players and alliances without points


class Deed(IntEnum):
    Battles = 1
    Raids = 2
    Troops = 3
    Buildings = 6
    Technologies = 7
    Experience = 8
    Massacre = 18


# The most points for a single deed, so that it can't decide a tournament. Construction and research count for at most a
# day.
MOST_POINTS = {Deed.Battles: 500, Deed.Massacre: 500, Deed.Raids: 500,
               Deed.Buildings: 24 * 60 / MINUTES_PER_POINT, Deed.Technologies: 24 * 60 / MINUTES_PER_POINT}


def standing_in(state: QuestState) -> QuestCompletionTournament | None:
    """Returns the player's standing in a tournament, or None if the quest isn't a tournament."""
    return state.Completions[0].Tournament if state.Completions else None


def running_tournaments(game: Game) -> Iterator[tuple[QuestState, QuestCompletionTournament]]:
    """Yields the running tournaments with the player's standing."""
    for state in game.data.QuestData.OpenedStates:
        standing = standing_in(state)
        if standing is not None and state.StateId == IN_PROGRESS:
            yield state, standing


def quest_of(game: Game, state: QuestState) -> Quest:
    return game.world.quest(state.QuestId)


def is_for_flags(quest: Quest) -> bool:
    return quest.StatisticsWeights.find(StatsType=flags.KIND) is not None


def is_about_towers(quest: Quest) -> bool:
    return quest.StatisticsWeights.find(StatsType=Deed.Massacre) is not None


def fights_for_flags(game: Game) -> bool:
    """Returns true during a tournament for flags. The flags don't move between tournaments."""
    return any(is_for_flags(quest_of(game, state)) for state, _ in running_tournaments(game))


def has_prizes_for_alliance_points(quest: Quest) -> bool:
    """Returns true if a tournament has prizes for the points that all members of an alliance have together."""
    return bool(quest.TournamentAlliancePointsBonuses)


def league_of(level: int) -> int:
    return min(1 + max(level - 1, 0) // LEVELS_PER_LEAGUE, LEAGUES)


def tournament_points(game: Game, note: UserNote, state: QuestState) -> int:
    """Returns another player's points in a tournament. For an alliance war, the player's note has them. In other
    tournaments, the points grow with the time, the player's level and a random talent. New players earn fewer points at
    first, so that the player can still win against them."""
    war_points = note.TournamentIdToUserScores.get(state.PrototypeId)
    if war_points is not None:
        return int(sum(each.Value for each in war_points))
    standing = standing_in(state)
    talent = Random(f"{state.PrototypeId}/{note.Id}").uniform(0.3, 3.0)
    running_time = min(game.now, standing.TournamentEndDate) - standing.TournamentStartDate
    practice = min((standing.TournamentStartDate - (note.RegistrationTime or 0)) / PRACTICE_MS, 1)
    return int(note.Level * talent * max(practice, 0) * max(running_time, 0) / HOUR_MS)


def ranked(points: dict[int, int]) -> list[RatingItem]:
    """Returns the rows of a rating, with the highest points first."""
    return [RatingItem(EntityId=each, Points=points[each]) for each in sorted(points, key=lambda each: -points[each])]


def tournament_ranking(game: Game, prototype_id: int | None, league: int | None = None) -> list[RatingItem]:
    """Returns the ranking of players in a tournament. The list is empty if the player doesn't take part in the
    tournament. `league` limits the ranking to players of similar levels. Players without points aren't listed."""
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
    """Returns the ranking of alliances in a tournament. The points of their members decide the order, or the flags in
    their cities if the tournament is about flags."""
    # The tournament may have ended, so this looks at all quests and not only at the running tournaments.
    if any(quest.PrototypeId == prototype_id and is_for_flags(quest) for quest in game.world.quests()):
        return ranked(flags.flag_points(game))
    alliances = {note.Id: note.AllianceId for note in game.players}
    alliances[game.user.Id] = game.data.AllianceData.AllianceId
    points: dict[int, int] = {}
    for row in tournament_ranking(game, prototype_id):
        alliance = alliances.get(row.EntityId)
        if alliance is not None:
            points[alliance] = points.get(alliance, 0) + row.Points
    return ranked(points)


def place_in(ranking: list[RatingItem], entity_id: int) -> int:
    """Returns the place of a player or an alliance in a ranking, counted from 0, or NO_PLACE."""
    return next((place for place, row in enumerate(ranking) if row.EntityId == entity_id), NO_PLACE)


def update_tournament_places(game: Game, is_final: bool = False) -> bool:
    """Updates the places of the player and of the alliance in all running tournaments. Returns true if the client
    should get the new values. `is_final` is true at the end of a tournament. Then the client gets even small changes of
    the alliance's points."""
    has_changed = False
    for state, standing in running_tournaments(game):
        if state.RoundData:
            has_changed |= wars.update_place_in_war(game, state)
            continue
        quest = quest_of(game, state)
        if is_for_flags(quest):
            has_changed |= flags.update_place_by_flags(game, standing)
            continue
        if has_prizes_for_alliance_points(quest):
            has_changed |= rank_alliance(game, state, standing, is_final)
        rows = tournament_ranking(game, state.PrototypeId, standing.UserLeague)
        place = place_in(rows, game.user.Id)
        has_changed |= standing.UserRatingPosition != place
        standing.UserRatingPosition = place
    return has_changed


def rank_alliance(game: Game, state: QuestState, standing: QuestCompletionTournament, is_final: bool) -> bool:
    """Updates the place and the points of the player's alliance in a tournament, and the player's place among all
    players. If the player has joined another alliance, the result of that alliance counts. Returns true if the client
    should get the new values. To get them, the client must load the player's whole state. So if only the points have
    changed, they are updated only after a rise by a twentieth, or when the tournament ends."""
    rows = alliance_ranking(game, state.PrototypeId)
    alliance_id = game.data.AllianceData.AllianceId
    has_changed_alliance = alliance_id not in (None, standing.AllianceId)
    if has_changed_alliance:
        standing.AllianceId = alliance_id
    place = place_in(rows, standing.AllianceId)
    points = 0 if place == NO_PLACE else rows[place].Points
    place_among_all = place_in(tournament_ranking(game, state.PrototypeId), game.user.Id)
    has_new_place = (place, place_among_all) != (standing.AllianceRatingPosition, standing.SuperLeagueRatingPosition)
    former_points = standing.AllianceOverallPoints
    has_many_new_points = points > former_points and points * 20 >= former_points * 21  # at least a twentieth more
    if not (has_new_place or has_changed_alliance or is_final or has_many_new_points):
        return False
    standing.AllianceRatingPosition = place
    standing.SuperLeagueRatingPosition = place_among_all
    standing.AllianceOverallPoints = points
    return True


def gets_award(game: Game, standing: QuestCompletionTournament) -> bool:
    """Returns true if the player gets a part of the alliance's reward. Members who were still on trial in the middle of
    the tournament get none."""
    membership = game.data.AllianceData
    middle = (standing.TournamentStartDate + standing.TournamentEndDate) / 2
    if membership.AllianceId is None:
        return False
    return membership.TrialFinishExpectedDate is None or membership.TrialFinishExpectedDate < middle


def counts_for_alliance(game: Game, quest: Quest, standing: QuestCompletionTournament) -> bool:
    """Returns true if the player's new points also count for the player's alliance. In the tournament about towers
    (`Massacre`), the points of all members count. In others, the player must not be on trial, and must be able to get a
    part of the alliance's reward. The client uses the same rule."""
    membership = game.data.AllianceData
    if not quest.TournamentForAlliances or membership.AllianceId is None:
        return False
    is_on_trial = (membership.TrialFinishExpectedDate or 0) > game.now
    return is_about_towers(quest) or (not is_on_trial and gets_award(game, standing))


def add_statistic(gathered: Items, kind: int, points: float) -> None:
    entry = gathered.find(StatsType=kind)
    if entry is None:
        gathered.append(entry := TournamentStatisticsItem(StatsType=kind, Value=0.0))
    entry.Value += points


def add_score(game: Game, deed: Deed, points: float, is_rounded: bool = False,
              report: BattleResult | None = None) -> None:
    """Adds points to the running tournaments for a deed, which is something that the player has done. If the deed was a
    battle, also adds the points to the battle's report. A single deed brings only limited points. Each tournament has a
    list of deeds with a weight. The points are multiplied by the weight of the deed. Deeds that aren't in the list
    bring no points. With `is_rounded`, the result is a whole number, and at least 1."""
    most_points = MOST_POINTS.get(deed, points)
    if points > most_points:
        points = most_points
        game.refreshes_client_later = True  # The client adds all points, because it doesn't know the limit.
    for state, standing in running_tournaments(game):
        quest = quest_of(game, state)
        item = quest.StatisticsWeights.find(StatsType=deed)
        weight = item.Value if item else 0
        if not weight or not points or (state.TimeDeadline or 0) < game.now:
            continue
        gained = max(int(weight * points + 0.5), 1) if is_rounded else weight * points
        add_statistic(standing.GatheredUserPoints, int(deed), gained)
        if state.RoundData and standing.AllianceId != game.data.AllianceData.AllianceId:
            wars.count_outside_points(game, state, gained)
        if report is not None:
            report.StatisticsByTournament.append(TournamentStatistics(
                PrototypeId=state.PrototypeId, QuestId=state.QuestId,
                Statistics=[TournamentStatisticsItem(StatsType=int(deed), Value=gained)]))
        standing.OverallPoints = int(sum(each.Value for each in standing.GatheredUserPoints))
        if counts_for_alliance(game, quest, standing):
            standing.AllianceUserPoints += gained


def scores_of_player(game: Game) -> dict[int, Items]:
    """Returns the player's points in each tournament, as other players see them."""
    standings = {state.PrototypeId: standing_in(state) for state in game.data.QuestData.OpenedStates}
    return {prototype_id: standing.GatheredUserPoints for prototype_id, standing in standings.items()
            if standing is not None and standing.GatheredUserPoints}


def let_members_gather_points(game: Game, random: Random) -> None:
    """Lets a random player earn points for their alliance in the current war. Each alliance has the same chance, so
    large ones have no advantage."""
    for state, standing in running_tournaments(game):
        if not state.RoundData:
            continue
        quest = quest_of(game, state)
        alliance_ids = wars.alliances_in_league(game, state)
        members_by_alliance = [[note for note in game.players if note.AllianceId == each] for each in alliance_ids]
        candidates = [members for members in members_by_alliance if members]
        if not candidates or not quest.StatisticsWeights:
            continue
        member = random.choice(random.choice(candidates))
        deed = random.choice(quest.StatisticsWeights)  # one of the deeds that bring points in this war
        points_by_tournament = member.TournamentIdToUserScores
        if state.PrototypeId not in points_by_tournament:
            points_by_tournament[state.PrototypeId] = []
        add_statistic(points_by_tournament.get(state.PrototypeId), deed.StatsType, deed.Value * random.randint(5, 40))
        member.Revision += 1


@background_event_source
def tournament_begins(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the next tournaments begin. Most tournaments of alliances must be announced some hours
    before. If such a tournament hasn't been announced yet, yields an event that announces it now."""
    for quest_id, time in next_tournaments(game):
        if time is None:
            yield game.now, lambda game, now, quest_id=quest_id: announce_tournament(
                game, quest_id, now)
        else:
            yield time, lambda game, now, quest_id=quest_id: begin_tournament(
                game, game.world.next_quest(quest_id, now))


def announce_tournament(game: Game, quest_id: int, now: int) -> None:
    game.state.Announced[str(quest_id)] = now + ANNOUNCED_MS


def next_round_of_war(game: Game, open_ids: set[int]) -> tuple[int, ...]:
    """Returns the quest for the next round of the alliance war, or nothing while a round is running. `open_ids` are the
    ids of all open quests. The quest of the previous round stays open until the player takes its reward, so the rounds
    use several quests in turn. If the next round is already announced, returns the announced quest, even if another
    quest has become free."""
    is_at_war = any(state.RoundData for state, _ in running_tournaments(game))
    if is_at_war:
        return ()
    free_quests = [quest_id for quest_id in ROUNDS_OF_WAR if quest_id not in open_ids]
    return tuple(sorted(free_quests, key=lambda quest_id: str(quest_id) not in game.state.Announced)[:1])


def possible_tournaments(game: Game, open_ids: set[int]) -> tuple[int, ...]:
    """Returns the ids of the quests for all tournaments that can run now. Tournaments of alliances are only for
    members. BUILDERS is only for players who can still build or research something. Of the tournaments in IN_TURN,
    only one runs at a time. `open_ids` are the ids of all open quests."""
    quest_ids: tuple[int, ...] = (HUNTERS,)
    if BUILDERS in open_ids or building_levels_left(game) + technology_levels_left(game) > 0:
        quest_ids += (BUILDERS,)
    alliance_id = game.data.AllianceData.AllianceId
    if alliance_id is not None and alliance_id == game.alliance.AllianceId:
        quest_ids += next_round_of_war(game, open_ids)
        if flags.own_city_note(game) is not None:  # An alliance without a city can't win flags.
            quest_ids += OF_ALLIANCES
        if not open_ids.intersection(IN_TURN):
            quest_ids += (IN_TURN[game.state.Turn],)
    return quest_ids


def next_tournaments(game: Game) -> list[tuple[int, int | None]]:
    """Returns the tournaments that begin next: the ids of their quests, and the times at which they begin. The time is
    None if the tournament must be announced first."""
    now = game.now
    if game.data.Account.Level < FIRST_LEVEL:
        return []
    open_ids = {state.QuestId for state in game.data.QuestData.OpenedStates}
    found: list[tuple[int, int | None]] = []
    for quest_id in possible_tournaments(game, open_ids):
        if quest_id in open_ids or game.world.next_quest(quest_id, now) is None:
            continue
        # Tournaments in OF_ALLIANCES and IN_TURN are announced some hours before they begin, and so is the first round
        # of an alliance war. `Announced` has the times at which they begin. The next rounds of a war and the
        # tournaments of players begin at once.
        needs_announcement = quest_id in OF_ALLIANCES + IN_TURN or quest_id in ROUNDS_OF_WAR and wars.is_war_over(game)
        found.append((quest_id, game.state.Announced.get(str(quest_id)) if needs_announcement else now))
    return found


def begin_tournament(game: Game, state: QuestState) -> None:
    """Starts a tournament for the player. If alliances compete in it, it also starts for the player's alliance. `state`
    is the new state of the tournament's quest."""
    standing, quest = standing_in(state), quest_of(game, state)
    game.state.Announced.pop(str(state.QuestId), None)
    # The player competes in the highest league, up to the player's own, that has enough other players. If none has
    # enough, the player competes in the one with the most. Of equal leagues, max() returns the first, which is the
    # highest.
    leagues_of_others = [league_of(note.Level) for note in game.players]
    standing.UserLeague = max(range(league_of(game.data.Account.Level), 0, -1),
                              key=lambda league: min(leagues_of_others.count(league), MIN_RIVALS))
    standing.UserRatingPosition = NO_PLACE
    if standing.AllianceId:
        alliance = game.alliance
        # The world file sets `AllianceId` in all tournaments in which alliances compete, but it can't know the player's
        # alliance. So the id of this alliance is set here.
        standing.AllianceId = alliance.AllianceId
        standing.AllianceMembersCount = len(alliance.AllianceData.MembershipData.Members)
    if state.RoundData:
        wars.begin_round(game, state)
    elif is_for_flags(quest):
        flags.reset_flags(game, state.PrototypeId)
    elif quest.TournamentGroupRatingBonuses:
        standing.UserGroup = 1  # This server has only one group of players.
    # While the player is away, tournaments can begin and end. Then no tower is opened, because the player couldn't
    # attack it in time.
    if is_about_towers(quest) and state.TimeDeadline > game.now:
        open_a_tower(game, game.now)
    if state.QuestId in IN_TURN:  # Next time, the next tournament in IN_TURN begins.
        game.state.Turn = (IN_TURN.index(state.QuestId) + 1) % len(IN_TURN)
    game.data.QuestData.OpenedStates.append(state)
    game.refresh_client()


@background_event_source
def tournament_ends(game: Game) -> Iterator[TimedEvent]:
    return ((state.TimeDeadline, lambda game, now, state=state: end_tournament(game, state))
            for state, _ in running_tournaments(game))


def end_tournament(game: Game, state: QuestState) -> None:
    """Ends a tournament. This fixes the final places and sends the player a message. The reward comes when the quest is
    closed, by the player or later by the server."""
    update_tournament_places(game, is_final=True)
    quest = quest_of(game, state)
    if state.RoundData:
        wars.end_round(game, state)
    elif is_for_flags(quest):
        flags.reward_alliances(game, state, quest, state.TimeDeadline)
    state.StateId = state.Completions[0].StateId = COMPLETED
    if game.has_other_players:  # Without other players there is no mail.
        send_result(game, state, quest)
    game.refresh_client()


def send_result(game: Game, state: QuestState, quest: Quest) -> None:
    """Sends the player a message about the end of a tournament. For an alliance war, the message comes only after the
    last round. In a tournament of players, only players with points get the message."""
    standing = standing_in(state)
    if state.RoundData:
        if wars.is_last_round(state):
            text = game.translated(
                "The alliance war is over. Your alliance won {0} of {1} rounds. After two days, unclaimed rewards are "
                "added automatically. Resources go to “My items”.")
            notify_player(game, MessageTypeId.TournamentFinish, state.TimeDeadline, UserIdFrom=0,
                          Text=text.format(standing.VictoryPoints, state.RoundData[wars.NUMBER_OF_ROUNDS]))
        return
    info = TournamentMessageInfo(
        TitleInfo=TournamentTitleInfo(Name=game.translated(quest.Name.Value)),
        UserPointsGathered=list(standing.GatheredUserPoints), AlliancePointsGathered=standing.AllianceOverallPoints,
        AllianceUserPointsGathered=standing.AllianceUserPoints, AllianceRatingPosition=standing.AllianceRatingPosition,
        TournamentStartDate=standing.TournamentStartDate, TournamentEndDate=standing.TournamentEndDate)
    if standing.AllianceId:
        add_alliance_result(game, state, quest, info)
    elif standing.OverallPoints > 0:
        points_for_prizes = [step for scale in quest.TournamentUserPointsBonuses for step, _ in scale.Items.items()]
        is_rewarded_for_place = has_place(quest.TournamentUserRatingToBonuses, standing.UserRatingPosition)
        is_rewarded = is_rewarded_for_place or standing.OverallPoints >= min(points_for_prizes)
        has_all_prizes = standing.OverallPoints >= max(points_for_prizes)
        info.UserMessageSubType = award_in_message(is_rewarded, has_all_prizes)
        info.HasUserPointsBonus = True
    else:
        return
    notify_player(game, MessageTypeId.TournamentFinish, state.TimeDeadline, UserIdFrom=0, TournamentInfo=info)


def add_alliance_result(game: Game, state: QuestState, quest: Quest, info: TournamentMessageInfo) -> None:
    """Adds the result of the alliance to a message about a tournament: whether the alliance gets a prize, and whether
    it has reached the best result. In tournaments with prizes for points, this depends on the alliance's points, and in
    all others on its place."""
    standing = standing_in(state)
    points_for_prizes = [step for scale in quest.TournamentAlliancePointsBonuses for step, _ in scale.Items.items()]
    if points_for_prizes:
        is_best = standing.AllianceOverallPoints >= max(points_for_prizes)
        is_rewarded = standing.AllianceOverallPoints >= min(points_for_prizes)
        info.HasAlliancePointsBonus = True
        # Members whose trial ended too late get no part of the alliance's reward. The client uses this date to explain
        # that in the message.
        info.TrialFinishExpectedDate = game.data.AllianceData.TrialFinishExpectedDate
    else:
        is_best = standing.AllianceRatingPosition == 0
        is_rewarded = standing.AllianceOverallPoints > 0 and has_place(
            quest.TournamentAllianceRatingBonuses, standing.AllianceRatingPosition)
    info.AllianceMessageSubType = award_in_message(is_rewarded, is_best)
    info.HasAllianceRatingBonus = True
    info.PureAllianceTournament = is_for_flags(quest)


def has_place(prizes: Items, place: int) -> bool:
    """Returns true if a place brings a prize. Places are counted from 0."""
    return any(wars.prizes_of(scale, place) for scale in prizes)


def award_in_message(is_rewarded: bool, is_highest: bool) -> int:
    """Returns how the message shows the reward: 1 for the highest, 2 for any, 3 for none."""
    if not is_rewarded:
        return 3
    return 1 if is_highest else 2
