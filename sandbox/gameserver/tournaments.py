"""Tournaments: what the player does while they last brings points. When one is over it waits for him to take his reward;
then the next of its kind begins."""

from __future__ import annotations

from enum import IntEnum
from random import Random
from typing import Any, Iterator

from .game import Game
from .works import Work, aside

IN_PROGRESS, COMPLETED = 5, 9
# Of work, for a point each.
MINUTES = 10
FIRST_LEVEL = 5
OF_PLAYERS, OF_ALLIANCES = (40, 41), (42, 43)


class Deed(IntEnum):
    Battles = 1
    Raids = 2
    Troops = 3
    Buildings = 6
    Technologies = 7
    Experience = 8


def running(game: Game) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """Their states, and how the player stands."""
    states = game.data.QuestData.OpenedStates
    for state in states.raw if states is not None else ():
        standing = state["c"][0].get("u") if state.get("c") else None
        if standing is not None and state.get("s") == IN_PROGRESS:
            yield state, standing


def quest_of(game: Game, state: dict[str, Any]) -> dict[str, Any]:
    return next((quest for quest in game.world.quests() if quest["l"] == state["l"]), {})


def add(gathered: list[dict[str, Any]], kind: int, points: float) -> None:
    entry = next((each for each in gathered if each["s"] == kind), None)
    if entry is None:
        gathered.append(entry := {"s": kind, "p": 0.0})
    entry["p"] += points


def score(game: Game, deed: Deed, points: float, whole: bool = False) -> None:
    for state, standing in running(game):
        quest = quest_of(game, state)
        weight = next((each["p"] for each in quest.get("sw", ()) if each["s"] == deed), 0)
        if not weight or not points or state.get("d", 0) < game.data.NormalizationTime:
            continue
        gained = max(int(weight * points + 0.5), 1) if whole else weight * points
        gathered = standing.setdefault("gp", [])
        add(gathered, int(deed), gained)
        standing["go"] = int(sum(each["p"] for each in gathered))
        if quest.get("at"):
            standing["au"] = standing.get("au", 0.0) + gained


def scores(game: Game) -> dict[str, Any]:
    """What the player has gathered in each, for others to see."""
    return {str(state["i"]): standing["gp"] for state, standing in running(game) if "gp" in standing}


def others_gather(game: Game, random: Random) -> None:
    """In a war of two alliances somebody of one of them has done something, too."""
    for state, standing in running(game):
        fighting = standing.get("ai"), standing.get("cd", {}).get("ca")
        notes = [note for note in game.state["userNotes"] if note.get("x") in fighting]
        quest = quest_of(game, state)
        if "cd" not in standing or not notes or not quest.get("sw"):
            continue
        note, weight = random.choice(notes), random.choice(quest["sw"])
        gathered = note.setdefault("ts", {}).setdefault(str(state["i"]), [])
        add(gathered, weight["s"], weight["p"] * random.randint(5, 40))
        note["v"] += 1


@aside
def beginnings(game: Game) -> Iterator[Work]:
    """From some level on the player takes part, and with his alliance in those of alliances."""
    states, now = game.data.QuestData.OpenedStates, game.data.NormalizationTime
    if states is None or game.data.Account.Level < FIRST_LEVEL:
        return
    alliance = game.data.AllianceData.AllianceId
    wanted = OF_PLAYERS + (OF_ALLIANCES if alliance is not None and alliance == game.state["alliance"]["i"] else ())
    known = {state["l"] for state in states.raw}
    for quest_id in wanted:
        following = game.world.next_quest(quest_id, now) if quest_id not in known else None
        if following is not None:
            yield now, lambda game, now, following=following: begin(game, following)


def begin(game: Game, state: dict[str, Any]) -> None:
    game.data.QuestData.OpenedStates.append(state)
    game.raise_revision()


@aside
def ends(game: Game) -> Iterator[Work]:
    return ((state.get("d"), lambda game, now, state=state: end(game, state)) for state, _ in running(game))


def end(game: Game, state: dict[str, Any]) -> None:
    state["s"] = state["c"][0]["s"] = COMPLETED
    game.raise_revision()
