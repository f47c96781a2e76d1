"""Quests. The server alone completes them; the client only tells when it is worth a look."""

from __future__ import annotations

from typing import Any

from ..daily import refresh
from ..deeds import COMPLETED, IN_PROGRESS, Periodic, collect_points, count_buildings, fulfil, fulfil_all
from ..errors import OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..item_boxes import item_type, take
from ..mailbox import mark_read
from ..records.configuration import UserPrize
from ..records.envelope import CloseQuestsInput, PeriodicQuestItemInput, QuestToClose, StartQuestInput, TryCompleteInput
from ..records.quests import (
    PeriodicQuestData, QuestCompletion, QuestCompletionPeriodic, QuestState, UserPeriodicQuestData,
    UserPeriodicQuestGroupData, UserPeriodicQuestStateData)
from ..reports import lesson, send_report
from ..rewards import give_prize
from ..times import HOUR_MS
from .registry import action, query, refreshing_action

# Prototypes of the tour through the city of the future begin there. One step is about a report.
FUTURE_CITY, ABILITIES_LESSON = 390_000, 8
PERIODIC_ACTIVE, PERIODIC_COMPLETED, PERIODIC_CLOSED = 10, 15, 20


def end_overdue(game: Game) -> bool:
    """Those of the day are done when their time is over, the others have failed. Tournaments end by themselves."""
    now = game.clock.now()
    over = [state for state in game.data.QuestData.OpenedStates.raw
            if state.get("s") == IN_PROGRESS and state.get("d", now + 1) <= now and "u" not in state["c"][0]]
    for state in over:
        if "l" in state["c"][0]:
            complete(state)
        else:
            state["s"] = COMPLETED
    return bool(over)


def has_failed(state: dict[str, Any]) -> bool:
    return any(condition.get("s") != COMPLETED and not {"l", "u"} & condition.keys()
               for condition in state.get("c") or ())


def complete(state: dict[str, Any]) -> None:
    state["s"] = state["c"][0]["s"] = COMPLETED


@refreshing_action("TryCompleteQuest", TryCompleteInput)
def try_complete(game: Game, sent: TryCompleteInput) -> int:
    if end_overdue(game):
        return 1
    return int(fulfil(game, lambda condition: is_told(game, condition, sent)) or fulfil_all(game))


def is_told(game: Game, condition: dict[str, Any], sent: TryCompleteInput) -> bool:
    """Deeds on the screens, which only the client knows, and buildings that are there."""
    client, building = condition.get("c"), condition.get("b")
    if client is not None:
        return (client.get("c", 0), client.get("p", 0)) == (sent.Code, sent.Param)
    return building is not None and count_buildings(game, building) >= building.get("r", 0)


def find_open(game: Game, quest_id: int) -> dict[str, Any]:
    states = game.data.QuestData.OpenedStates
    for state in states.raw if states is not None else ():
        if state["l"] == quest_id:
            return state
    raise Refusal(OBJECT_NOT_FOUND, "No such quest is open")


@refreshing_action("StartQuest", StartQuestInput)
def start_quest(game: Game, sent: StartQuestInput) -> None:
    state, now = find_open(game, sent.QuestId), game.clock.now()
    state.update({"s": IN_PROGRESS, "t": now})
    daily = state["c"][0].get("l") if state.get("c") else None
    if daily:
        state["d"] = now + int(daily["d"] * 60_000)


@action("ProcessQuestWindowOpening", int)
def open_window(game: Game, quest_id: int) -> None:
    find_open(game, quest_id).update({"w": 1, "z": game.clock.now()})


@query("AddCompletedWizard", list)
def add_wizards(game: Game, wizards: list[int]) -> None:
    """A state that is on its way to the client may not have them."""
    held = game.data.QuestData.WizardData or {}
    game.data.QuestData.WizardData = {"l": sorted({*held.get("l", ()), *wizards})}
    game.raise_revision()


def find_completed(game: Game, quest: QuestToClose) -> dict[str, Any]:
    state = find_open(game, quest.QuestId)
    if state.get("s") != COMPLETED:
        raise Refusal(OBJECT_NOT_FOUND, "The quest isn't completed")
    return state


def close_state(game: Game, state: dict[str, Any], chosen: list[int]) -> None:
    for prize in () if has_failed(state) else rewards(game, state, chosen):
        give_prize(game, UserPrize(prize))
    game.data.QuestData.OpenedStates.raw.remove(state)
    held = game.data.QuestData.PeriodicData
    for group in held.data["g"] if held and state.get("pg") else ():
        for entry in group["p"]:
            if group["g"] == state["pg"] and entry["q"] == state["l"]:
                entry.update({"s": PERIODIC_CLOSED, "qs": state})
    if held and state.get("pg"):
        collect_points(game, Periodic.QuestsClosed, 1)
    if state["i"] > FUTURE_CITY:
        done = game.data.QuestData.FutureCityQuestData or {"c": []}
        game.data.QuestData.FutureCityQuestData = {"c": [*done["c"], state["i"] - FUTURE_CITY]}
    open_next(game, state["l"])


def open_next(game: Game, closed: int | None) -> None:
    """None when the city of the future is opened."""
    following = game.world.next_quest(closed, game.data.NormalizationTime)
    if following is None:
        return
    game.data.QuestData.OpenedStates.append(following)
    game.data.QuestData.LastQuestId = following["l"]
    if following["i"] == FUTURE_CITY + ABILITIES_LESSON:
        mark_read(game, [send_report(game, lesson(game))])  # the client opens what is new by itself
    game.raise_revision()


def rewards(game: Game, state: dict[str, Any], chosen: list[int]) -> list[dict[str, Any]]:
    """What the player has chosen, or what this one has for him, or what it has for everybody. Tournaments reward the
    points that he has reached."""
    quest = next((quest for quest in game.world.quests() if quest["l"] == state["l"]), {})
    slots = state.get("sb") or []
    if slots and chosen:
        return [bonus for slot in slots for bonus in slot.get("l", []) if bonus.get("i") in chosen]
    tournament = state["c"][0].get("u") if state.get("c") else None
    if tournament is None:
        prize = state.get("b") or quest.get("b")
        return [prize] if prize else []
    reached = [bonuses for scale in quest.get("ubs", []) for points, bonuses in scale["s"].items()
               if int(points) <= tournament.get("go", 0)]
    return [next((bonus for bonus in bonuses if bonus.get("i") in chosen), bonuses[0]) for bonuses in reached
            if bonuses]


@refreshing_action("CloseQuest", QuestToClose)
def close_quest(game: Game, sent: QuestToClose) -> None:
    close_state(game, find_completed(game, sent), sent.SelectableBonusesIds.raw)


@action("CloseQuests", CloseQuestsInput)
def close_quests(game: Game, sent: CloseQuestsInput) -> None:
    states = [find_completed(game, quest) for quest in sent.Quests]
    if len({id(state) for state in states}) < len(states):
        raise Refusal(OBJECT_NOT_FOUND, "A quest can be closed only once")
    for state, quest in zip(states, sent.Quests):
        close_state(game, state, quest.SelectableBonusesIds.raw)


@refreshing_action("RefreshDailyQuests")
def refresh_daily(game: Game) -> None:
    refresh(game, game.clock.now())


@refreshing_action("PeriodicQuestManager.Refresh")
def refresh_periodic(game: Game) -> None:
    """A pack whose time is over comes again. What was done in it but not yet closed is paid all the same."""
    quests, now = game.data.QuestData, game.clock.now()
    held = list(quests.PeriodicData.Groups) if quests.PeriodicData else []
    for pack in game.world["SpecialQuests"]:
        former = next((group for group in held if group.GroupId == pack["GroupId"]), None)
        if former is not None and former.DeadLine > now:
            continue
        for state in [state for state in quests.OpenedStates.raw if state.get("pg") == pack["GroupId"]]:
            if state.get("s") == COMPLETED:
                close_state(game, state, [])
            else:
                quests.OpenedStates.raw.remove(state)
        held = [group for group in held if group is not former]
        held.append(open_pack(game, pack, former.CycleIndex + 1 if former else 0))
    quests.PeriodicData = UserPeriodicQuestData(Groups=held)


def open_pack(game: Game, pack: dict[str, Any], cycle: int) -> UserPeriodicQuestGroupData:
    now, group_id = game.clock.now(), pack["GroupId"]
    deadline, entries = now + pack["Hours"] * HOUR_MS, []
    for quest in pack["Quests"]:
        about = PeriodicQuestData(PrototypeId=quest["PrototypeId"], NeedCollectPoints=quest["Points"])
        game.data.QuestData.OpenedStates.append(QuestState(
            QuestId=quest["QuestId"], PrototypeId=quest["PrototypeId"], StateId=IN_PROGRESS, TimeOpened=now,
            PeriodicQuestGroupId=group_id, Bonuses=UserPrize.parse(quest["Bonuses"], now),
            Completions=[QuestCompletion(Periodic=QuestCompletionPeriodic(QuestData=about, CurrentPoints=0))]))
        entries.append(UserPeriodicQuestStateData(GroupId=group_id, QuestStateId=PERIODIC_ACTIVE,
                                                  QuestId=quest["QuestId"],
                                                  DeadLine=deadline, QuestStaticData=about))
    return UserPeriodicQuestGroupData(GroupId=group_id, QuestsPackId=1, CycleIndex=cycle, StartTime=now,
                                      DeadLine=deadline,
                                      PeriodicQuestsData=entries)


@refreshing_action("PeriodicQuestManager.ActivateItem", PeriodicQuestItemInput)
def finish_with_item(game: Game, sent: PeriodicQuestItemInput) -> None:
    """An item for a group of special quests completes one of them."""
    kind = item_type(game, sent.ItemId).PeriodicQuestData
    held = game.data.QuestData.PeriodicData
    entry = next((entry for group in held.data["g"] for entry in group["p"]
                  if kind and group["g"] == kind["g"] and entry["q"] == sent.QuestId), None) if held else None
    if entry is None or entry["s"] != PERIODIC_ACTIVE:
        raise Refusal(OBJECT_NOT_FOUND, "Quest is not active.")
    state = find_open(game, sent.QuestId)
    take(game, sent.ItemId, 1)
    complete(state)
    entry["s"] = PERIODIC_COMPLETED


def announced_events() -> list[dict]:
    """A tournament of alliances."""
    return [{"i": 1, "q": {"q": {"l": 5000, "i": 200500, "c": 200}}, "td": {"t": {"al": 1}}}]


@query("GetUpcomingGlobalEvents")
def get_upcoming_events(game: Game) -> dict[str, Any]:
    return {"g": announced_events()}
