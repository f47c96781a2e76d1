"""Quests. Only the server completes them. The client asks for that when a quest may be complete."""

from __future__ import annotations

from math import inf
from typing import Any, Callable, Iterator

from ..alliance.wars import has_share_in_victory, league_prizes, prizes_of
from ..army.reports import lesson, send_report
from ..configuration import amounts, level_of, resources_of
from ..errors import OBJECT_LIMIT_REACHED, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..mail.mailbox import mark_read
from ..market.item_boxes import item_type, take_items
from ..quests.announcements import announced_events
from ..quests.daily import open_for_today, replace_daily_quests
from ..quests.deeds import (
    COMPLETED, IN_PROGRESS, SPECIAL_ACTIVE, SPECIAL_CLOSED, SPECIAL_COMPLETED, Periodic, complete_conditions,
    complete_fulfilled_quests, count_buildings, count_closed_special_quest, special_entry)
from ..quests.rewards import give_prize
from ..quests.tournaments import (
    gets_award, has_prizes_for_alliance_points, standing_in, tournament_begins)
from ..quests.visits import give_prize_in_packs
from ..records.configuration import UserPrize
from ..records.envelope import CloseQuestsInput, PeriodicQuestItemInput, QuestToClose, StartQuestInput, TryCompleteInput
from ..records.quests import (
    PeriodicQuestData, Quest, QuestCompletion, QuestCompletionDaily, QuestCompletionPeriodic, QuestCompletionTournament,
    QuestState, UserPeriodicQuestData, UserPeriodicQuestGroupData, UserPeriodicQuestStateData, UserQuestDataFutureCity,
    UserQuestDataWizard)
from ..sector.progress import building_levels_left, technology_levels_left
from ..timed_events import TimedEvent, background_event_source, event_source
from ..times import DAY_MS, MINUTE_MS
from .registry import action, query, refreshing_action

# A tour explains the city of the future to the player. Each step of the tour is a quest whose PrototypeId is
# FUTURE_CITY + the number of the step. The step ABILITIES_LESSON explains the abilities of troops with a battle report.
FUTURE_CITY, ABILITIES_LESSON = 390_000, 8


def end_overdue(game: Game) -> bool:
    """Ends the quests whose deadline has passed. A daily quest asks the player only to wait for the deadline, so it
    succeeds. All other quests fail. Tournaments are left out, because end_tournament() ends them. Returns true if any
    quest has ended."""
    now = game.clock.now()
    overdue = [state for state in game.data.QuestData.OpenedStates
               if state.StateId == IN_PROGRESS and state.TimeDeadline is not None and state.TimeDeadline <= now
               and not state.Completions[0].Tournament]
    for state in overdue:
        if state.Completions[0].Daily:
            complete_quest(state)
        else:
            # COMPLETED also stands for failed quests. Their conditions stay incomplete, so has_failed() recognizes
            # them, and the player gets no reward.
            state.StateId = COMPLETED
    return bool(overdue)


def has_failed(state: QuestState) -> bool:
    return any(condition.StateId != COMPLETED and not condition.Daily and not condition.Tournament
               for condition in state.Completions)


def complete_quest(state: QuestState) -> None:
    state.StateId = state.Completions[0].StateId = COMPLETED


@refreshing_action("TryCompleteQuest", TryCompleteInput)
def try_complete(game: Game, sent: TryCompleteInput) -> int:
    """Completes the quests whose conditions are met now, by what the client reports or by the player's state. Returns 1
    if any quest has ended, and otherwise 0."""
    has_ended = end_overdue(game)
    is_any_met = (complete_conditions(game, lambda condition: is_reported(game, condition, sent))
                  or complete_fulfilled_quests(game))
    return int(is_any_met or has_ended)


def is_reported(game: Game, condition: QuestCompletion, sent: TryCompleteInput) -> bool:
    """Returns true if the client reports what a quest wants. This covers actions that only the client knows, and
    buildings."""
    client, building = condition.ByClient, condition.ByBuilding
    if client:
        return (client.Code, client.Param) == (sent.Code, sent.Param)
    return building is not None and count_buildings(game, building) >= building.CountRequired


def find_open(game: Game, quest_id: int) -> QuestState:
    state = game.data.QuestData.OpenedStates.find(QuestId=quest_id)
    if state is None:
        raise Refusal(OBJECT_NOT_FOUND, "No such quest is open")
    return state


def daily_condition_of(state: QuestState) -> QuestCompletionDaily | None:
    return state.Completions[0].Daily if state.Completions else None


@refreshing_action("StartQuest", StartQuestInput)
def start_quest(game: Game, sent: StartQuestInput) -> None:
    """Starts a quest. A daily quest is complete after a fixed time. There are several kinds of daily quests, and only
    one of each kind can be in progress."""
    state, now = find_open(game, sent.QuestId), game.clock.now()
    if state.StateId in (IN_PROGRESS, COMPLETED):
        return  # The client repeats the request because it didn't get the answer.
    daily_condition = daily_condition_of(state)  # None if this isn't a daily quest
    daily_kind = game.world.quest(state.QuestId).DailyQuestKind

    def is_in_conflict(other: QuestState) -> bool:
        return (other.StateId == IN_PROGRESS and daily_condition_of(other) is not None
                and game.world.quest(other.QuestId).DailyQuestKind == daily_kind)

    if daily_condition and any(map(is_in_conflict, game.data.QuestData.OpenedStates)):
        raise Refusal(OBJECT_LIMIT_REACHED, "Another quest of this kind is in progress")
    state.StateId = IN_PROGRESS
    state.TimeStarted = now
    if daily_condition:
        state.TimeDeadline = now + int(daily_condition.DurationMinutes * MINUTE_MS)


@action("ProcessQuestWindowOpening", int)
def open_window(game: Game, quest_id: int) -> None:
    state = find_open(game, quest_id)
    state.IsWindowOpened, state.TimeWindowOpened = True, game.clock.now()


@query("AddCompletedWizard", list)
def add_wizards(game: Game, wizards: list[int]) -> None:
    """Records finished steps of the tutorial. A state that is on its way to the client may lack them, so this raises
    the revision."""
    wizard_data = game.data.QuestData.WizardData
    completed_wizards = wizard_data.CompletedWizards.raw if wizard_data else ()
    game.data.QuestData.WizardData = UserQuestDataWizard(CompletedWizards=sorted({*completed_wizards, *wizards}))
    game.refresh_client()


def find_completed(game: Game, quest: QuestToClose) -> QuestState:
    state = find_open(game, quest.QuestId)
    if state.StateId != COMPLETED:
        raise Refusal(OBJECT_NOT_FOUND, "The quest isn't completed")
    return state


def close_state(game: Game, state: QuestState, chosen: list[int],
                pay: Callable[[Game, UserPrize], None] = give_prize) -> None:
    """Closes a quest. Gives the player its rewards unless the quest has failed, and opens the next quest. `chosen` has
    the ids of the prizes that the player has chosen. `pay` is the function that gives a prize to the player."""
    if not has_failed(state):
        give_rewards(game, rewards(game, state, chosen), pay)
    quests = game.data.QuestData
    quests.OpenedStates.remove(state)
    entry = special_entry(game, state.PeriodicQuestGroupId, state.QuestId)
    if entry:  # The quest belongs to the pack of the day, week or month, which has an entry for each of its quests.
        entry.QuestStateId = SPECIAL_CLOSED
        entry.QuestState = state
        count_closed_special_quest(game, entry.GroupId)
    if state.PrototypeId > FUTURE_CITY:  # The quest is a step of the tour through the city of the future.
        if quests.FutureCityQuestData is None:
            quests.FutureCityQuestData = UserQuestDataFutureCity(CompletedWizardPrototypes=[])
        quests.FutureCityQuestData.CompletedWizardPrototypes.append(state.PrototypeId - FUTURE_CITY)
    open_next_quest(game, state.QuestId)
    if state.TimeDeadline is not None and state.TimeDeadline <= game.now:
        # One quest opens every day and ends at midnight. Today's can't open while yesterday's is still in the list. If
        # the closed quest was yesterday's, today's opens now.
        open_for_today(game)


def give_rewards(game: Game, prizes: list[UserPrize], pay: Callable[[Game, UserPrize], None]) -> None:
    """Gives the player the prizes of a quest. If the client can't compute what a prize brings, it gets the whole
    state."""
    for prize in prizes:
        pay(game, prize)
        prizes_unknown_to_client = (prize.VipPoints, prize.LevelUpPoints, prize.DragonPoints, prize.DragonResources,
                                    prize.TemporarySkins, len(prize.EffectInfos))
        if any(prizes_unknown_to_client):
            game.refresh_client()


def next_in_story(game: Game, closed: int | None) -> QuestState | None:
    """Returns the quest that follows the closed quest in the story, or None if there is none now. The story is a chain
    of quests, and closing one opens the next. Some quests open earlier, for example together with a raid location. If
    B of the chain A, B, C has opened early, closing B opens nothing, and closing A opens C. If C has opened early too,
    closing A opens the quest after C."""
    opened_early = game.state.QuestsOpenedEarly
    if closed in opened_early:
        return None
    former_id = closed
    following = game.world.next_quest(closed, game.now)
    # A tournament can follow itself. The last condition prevents an endless loop in this case.
    while following and following.QuestId in opened_early and following.QuestId != former_id:
        former_id = following.QuestId
        following = game.world.next_quest(former_id, game.now)
    return following


def open_next_quest(game: Game, closed: int | None) -> None:
    """Opens the quest that follows the closed quest in the story. `closed` is the id of the closed quest, or None if
    the player has just opened the city of the future."""
    following = next_in_story(game, closed)
    if following is None:
        # No quest follows `closed` now, but a later version of the game can add one. So store `closed`:
        # continue_stories() then opens the new quest.
        if closed is not None and closed not in game.state.StoryEnds:
            game.state.StoryEnds.append(closed)
        return
    if game.data.QuestData.OpenedStates.find(QuestId=following.QuestId) is not None:
        return
    is_tournament = bool(standing_in(following))
    if is_tournament:
        # Each tournament begins at its own time, which may still be in the future. So don't open `following` itself,
        # but all tournaments that are due now.
        for time, begin in tournament_begins(game):
            if time <= game.now:
                begin(game, time)
        return
    game.data.QuestData.OpenedStates.append(following)
    game.data.QuestData.LastQuestId = following.QuestId
    if following.PrototypeId == FUTURE_CITY + ABILITIES_LESSON:
        # This quest asks the player to open a battle report, so the server sends one. The client would open an unread
        # report by itself, so the report is marked as read.
        mark_read(game, [send_report(game, lesson(game))])
    game.refresh_client()


def rewards(game: Game, state: QuestState, chosen: list[int]) -> list[UserPrize]:
    """Returns the prizes of a quest. If the player can choose between prizes, `chosen` has the ids of the chosen ones.
    A tournament has prizes for the player's points and places, for the league and for a victory. Some tournaments also
    have prizes for the success of the alliance."""
    quest = game.world.quest(state.QuestId)
    if state.SelectableBonuses and chosen:
        choices = [next((bonus for bonus in slot.Bonuses if bonus.BonusesId in chosen), None)
                   for slot in state.SelectableBonuses]
        return [bonus for bonus in choices if bonus is not None]
    tournament = standing_in(state)
    if tournament is None:
        prize = state.Bonuses or quest.Bonuses
        return [prize] if prize else []
    victory = [state.StaticBonuses] if state.StaticBonuses and has_share_in_victory(game, state) else []
    prizes_of_alliance = alliance_rewards(game, quest, tournament) if has_prizes_for_alliance_points(quest) else []
    return [*prizes_for_points(quest, tournament.OverallPoints, chosen), *place_prizes(quest, tournament), *victory,
            *league_prizes(state, quest), *prizes_of_alliance]


def prizes_for_points(quest: Quest, points: int, chosen: list[int]) -> list[UserPrize]:
    """Returns the prizes for the player's points in a tournament. The tournament has one or more lists of steps, such
    as 100 and 500 points, and each step has one or more prizes. From each list, the player gets one prize of the
    highest step that they have reached: the chosen prize, or else the first. More points can also multiply the
    prizes."""
    scale = quest.TournamentPointsToBonusFactor
    multiplier = max((value for step, value in scale.Items.items() if step <= points), default=1.0) if scale else 1.0
    found = []
    for steps in quest.TournamentUserPointsBonuses:
        reached_steps = {step: list(prizes) for step, prizes in steps.Items.items() if step <= points}
        if reached_steps:
            prizes = reached_steps[max(reached_steps)]
            prize = next((each for each in prizes if each.BonusesId in chosen), prizes[0])
            found.append(scaled_prize(prize, multiplier))
    return found


def alliance_rewards(game: Game, quest: Quest, tournament: QuestCompletionTournament) -> list[UserPrize]:
    """Returns the player's prizes for the success of the alliance in a tournament. The alliance's points bring a prize
    only if the player has contributed enough of them. New members are on trial for some time. This trial must be over
    by the middle of the tournament. There are further prizes for the alliance's place, for the player's place in a
    group of players, and for the player's place among the players of all leagues."""
    found = []
    has_earned_share = gets_award(game, tournament) and tournament.AllianceUserPoints >= quest.UserRequiredPoints
    if has_earned_share:
        for scale in quest.TournamentAlliancePointsBonuses:
            # A scale has steps, such as 1000 and 5000 points, and each step has its prizes. Only the highest step that
            # the alliance has reached counts. The player gets the first prize of this step, and can't choose another.
            reached = [step for step, _ in scale.Items.items() if step <= tournament.AllianceOverallPoints]
            found += list(scale.Items.get(max(reached)))[:1] if reached else []
    for group in quest.TournamentGroupRatingBonuses:
        found += prizes_of(group.Bonuses, tournament.UserRatingPosition)
    if quest.TournamentSuperleagueBonuses:
        found += prizes_of(quest.TournamentSuperleagueBonuses, tournament.SuperLeagueRatingPosition)
    for league in quest.TournamentAllianceRatingBonuses:
        found += prizes_of(league, tournament.AllianceRatingPosition)
    return found


def scaled_prize(prize: UserPrize, multiplier: float) -> UserPrize:
    """Returns a prize with its resources and experience multiplied."""
    found = UserPrize(dict(prize.data))
    if prize.Resources:
        found.Resources = resources_of([float(int(amount * multiplier)) for amount in amounts(prize.Resources)])
    if prize.Experience:
        found.Experience = int(prize.Experience * multiplier)
    return found


def place_prizes(quest: Quest, tournament: QuestCompletionTournament) -> list[UserPrize]:
    """Returns the prize for the player's place in a tournament. Places are counted from 0."""
    leagues = list(quest.TournamentUserRatingToBonuses)
    return prizes_of(leagues[tournament.UserLeague - 1], tournament.UserRatingPosition) if leagues else []


@refreshing_action("CloseQuest", QuestToClose)
def close_quest(game: Game, sent: QuestToClose) -> None:
    """Closes a completed quest, which gives the player its rewards and opens the next quest."""
    close_state(game, find_completed(game, sent), sent.SelectableBonusesIds.raw)


@background_event_source
def unclaimed_tournaments(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the server closes ended tournaments, so that they can start again. Usually the player
    closes a tournament by collecting the reward. Two days after its end, the server does this."""
    for state in game.data.QuestData.OpenedStates:
        if state.StateId == COMPLETED and standing_in(state):
            yield state.TimeDeadline + 2 * DAY_MS, lambda game, now, state=state: close_unclaimed(game, state)


def close_unclaimed(game: Game, state: QuestState) -> None:
    """Closes a tournament. The resources of its reward come as items that the player can open later, so that nothing is
    lost if the stores are full."""
    close_state(game, state, chosen=[], pay=give_prize_in_packs)
    game.refresh_client()


@action("CloseQuests", CloseQuestsInput)
def close_quests(game: Game, sent: CloseQuestsInput) -> None:
    """Closes several completed quests, each with the prizes that the player has chosen for it."""
    states = [find_completed(game, quest) for quest in sent.Quests]
    if len({state.QuestId for state in states}) < len(states):
        raise Refusal(OBJECT_NOT_FOUND, "A quest can be closed only once")
    for state, quest in zip(states, sent.Quests):
        close_state(game, state, quest.SelectableBonusesIds.raw)


@refreshing_action("RefreshDailyQuests")
def refresh_daily(game: Game) -> None:
    replace_daily_quests(game, game.clock.now())


@refreshing_action("PeriodicQuestManager.Refresh")
def refresh_periodic(game: Game) -> None:
    renew_packs(game, game.clock.now())


@event_source
def quest_packs(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which new packs of special quests begin while the player is away. While the player plays, the
    client asks for the next pack itself, because the player may be taking a prize of the former one."""
    periodic_data, now = game.data.QuestData.PeriodicData, game.clock.now()
    return ((group.DeadLine, renew_while_away) for group in (periodic_data.Groups if periodic_data else ())
            if group.DeadLine + MINUTE_MS < now)


def renew_while_away(game: Game, now: int) -> None:
    renew_packs(game, now)
    game.refresh_client()


def renew_packs(game: Game, now: int) -> None:
    """When the time of a pack of special quests (`Periodic`) is over, a new pack replaces it. There is a pack for the
    day, the week and the month."""
    quests = game.data.QuestData
    # A saved game can contain packs that the world file no longer has. Leave them out.
    group_ids = {pack["GroupId"] for pack in game.world["SpecialQuests"]}
    former_groups = quests.PeriodicData.Groups if quests.PeriodicData else ()
    groups = [group for group in former_groups if group.GroupId in group_ids]
    for pack in game.world["SpecialQuests"]:
        former = next((group for group in groups if group.GroupId == pack["GroupId"]), None)
        if former is not None and former.DeadLine > now:
            continue
        end_pack(game, pack["GroupId"])
        groups = [group for group in groups if group is not former]
        groups.append(open_pack(game, pack, former.CycleIndex + 1 if former else 0, now))
    # The client has a tab for each pack. It first opens the tab of the first pack in this list that has an open quest,
    # unless a reward is waiting. This should be the daily pack if possible, so sort by id: its id is the lowest.
    quests.PeriodicData = UserPeriodicQuestData(Groups=sorted(groups, key=lambda group: group.GroupId))


def end_pack(game: Game, group_id: int) -> None:
    """Removes the quests of a pack. Completed quests are closed first, which gives the player their rewards. The
    resources come as items that the player can open later, so that nothing is lost if the stores are full."""
    ending = [state for state in game.data.QuestData.OpenedStates if state.PeriodicQuestGroupId == group_id]
    # The quest that asks the player to close all others comes last, because closing the others can complete it.
    for state in sorted(ending, key=lambda state: state.PrototypeId == Periodic.QuestsClosed):
        complete_fulfilled_quests(game)
        if state.StateId == COMPLETED:
            close_state(game, state, chosen=[], pay=give_prize_in_packs)
        else:
            game.data.QuestData.OpenedStates.remove(state)


def open_pack(game: Game, pack: dict[str, Any], cycle_index: int, now: int) -> UserPeriodicQuestGroupData:
    """Opens a pack of special quests (`Periodic`), which lasts until midnight of its last day. Some of its quests are
    the same in each pack. One more comes from the list "InTurn": the first pack has the first quest of this list, the
    next pack the second, and so on. Some quests ask for new levels of buildings, technologies or skills. They ask for
    at most as many levels as the player can still reach, and are left out if there are none."""
    group_id, entries = pack["GroupId"], []
    deadline = now // DAY_MS * DAY_MS + pack["Days"] * DAY_MS

    def possible_quests(name: str) -> list[dict[str, Any]]:
        return [quest for quest in pack.get(name, []) if levels_left(game, quest["PrototypeId"]) > 0]

    quests = possible_quests("Quests")  # the same in each pack
    changing_quests = possible_quests("InTurn")
    if changing_quests:
        quests.append(changing_quests[cycle_index % len(changing_quests)])
    for quest in quests:
        points = min(quest["Points"], levels_left(game, quest["PrototypeId"]))
        state = special_quest(group_id, quest | {"Points": points}, now)
        game.data.QuestData.OpenedStates.append(state)
        entries.append(UserPeriodicQuestStateData(GroupId=group_id, QuestStateId=SPECIAL_ACTIVE,
                                                  QuestId=quest["QuestId"], DeadLine=deadline,
                                                  QuestStaticData=state.Completions[0].Periodic.QuestData))
    return UserPeriodicQuestGroupData(GroupId=group_id, QuestsPackId=1, CycleIndex=cycle_index, StartTime=now,
                                      DeadLine=deadline,
                                      PeriodicQuestsData=entries)


def special_quest(group_id: int, quest: dict[str, Any], now: int) -> QuestState:
    about = PeriodicQuestData(
        PrototypeId=quest["PrototypeId"], NeedCollectPoints=quest["Points"], Filter=quest.get("Filter"))
    return QuestState(
        QuestId=quest["QuestId"], PrototypeId=quest["PrototypeId"], StateId=IN_PROGRESS, TimeOpened=now,
        PeriodicQuestGroupId=group_id, Bonuses=UserPrize.parse(quest["Bonuses"], now),
        Completions=[QuestCompletion(Periodic=QuestCompletionPeriodic(QuestData=about, CurrentPoints=0))])


def all_quests(game: Game) -> list[QuestState]:
    """Returns the states of all quests that open later."""
    now = game.now
    return game.world.all_quests(now) + [
        special_quest(pack["GroupId"], quest, now)
        for pack in game.world["SpecialQuests"] for quest in [*pack["Quests"], *pack.get("InTurn", [])]]


def levels_left(game: Game, prototype: int) -> float:
    """Returns how many levels the player can still reach, if the special quest is about buildings, technologies or
    skills. Other quests can always be completed, so the result is infinite. A pack leaves out quests that nobody can
    complete."""
    if prototype == Periodic.Buildings:
        return building_levels_left(game)
    if prototype == Periodic.Technologies:
        return technology_levels_left(game)
    if prototype != Periodic.Skills:
        return inf
    highest_levels = {kind.Id: len(kind.LevelInfos) for kind in game.configuration.data.SkillData.SkillTypes}
    # A saved game can still have skills that no longer exist. Leave them out.
    return sum(highest_levels.values()) - sum(
        level_of(each) for each in (game.data.SkillData.Skills if game.data.SkillData else ())
        if each.TypeId in highest_levels)


@refreshing_action("PeriodicQuestManager.ActivateItem", PeriodicQuestItemInput)
def finish_with_item(game: Game, sent: PeriodicQuestItemInput) -> None:
    """Completes a special quest (`Periodic`) with an item, as if the player had done everything. Each type of item
    works for the quests of one pack."""
    item_data = item_type(game, sent.ItemId).PeriodicQuestData
    entry = special_entry(game, item_data.GroupId, sent.QuestId) if item_data else None
    if entry is None or entry.QuestStateId != SPECIAL_ACTIVE:
        raise Refusal(OBJECT_NOT_FOUND, "Quest is not active.")
    state = find_open(game, sent.QuestId)
    if state.StateId != IN_PROGRESS:
        raise Refusal(OBJECT_NOT_FOUND, "Quest is not active.")
    take_items(game, sent.ItemId, 1)
    complete_quest(state)
    condition = state.Completions[0].Periodic
    condition.CurrentPoints = condition.QuestData.NeedCollectPoints
    entry.QuestStateId = SPECIAL_COMPLETED


@query("GetUpcomingGlobalEvents")
def get_upcoming_events(game: Game) -> dict[str, Any]:
    return {"g": announced_events(game)}
