"""Tournaments: what the player does while they last brings points. When one is over it waits for him to take his reward;
then the next of its kind begins."""

from __future__ import annotations

from enum import IntEnum
from random import Random
from typing import Any, Iterator

from .game import Game
from .times import HOUR_MS
from .works import Work, aside
from .world import LEAGUES

IN_PROGRESS, COMPLETED = 5, 9
# Of work, for a point each.
MINUTES = 10
FIRST_LEVEL = 5
OF_PLAYERS, OF_ALLIANCES = (40, 41), (42, 43)
LEVELS_PER_LEAGUE = 10


class Deed(IntEnum):
    Battles = 1
    Raids = 2
    Troops = 3
    Buildings = 6
    Technologies = 7
    Experience = 8


def standing_in(state: dict[str, Any]) -> dict[str, Any] | None:
    """How the player stands, if it is a tournament."""
    return state["c"][0].get("u") if state.get("c") else None


def running(game: Game) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """Their states, and how the player stands."""
    states = game.data.QuestData.OpenedStates
    for state in states.raw if states is not None else ():
        standing = standing_in(state)
        if standing is not None and state.get("s") == IN_PROGRESS:
            yield state, standing


def quest_of(game: Game, state: dict[str, Any]) -> dict[str, Any]:
    return next((quest for quest in game.world.quests() if quest["l"] == state["l"]), {})


def league_of(level: int) -> int:
    return min(1 + max(level - 1, 0) // LEVELS_PER_LEAGUE, LEAGUES)


def points_of(game: Game, note: dict[str, Any], state: dict[str, Any]) -> int:
    """What another player has by now. In a war it is what others see of him, otherwise he gathers all the time."""
    seen = note.get("ts", {}).get(str(state["i"]))
    if seen is not None:
        return int(sum(each["p"] for each in seen))
    standing, pace = state["c"][0]["u"], Random(f"{state['i']}/{note['i']}").uniform(0.3, 3.0)
    passed = min(game.data.NormalizationTime, standing["ed"]) - standing["sd"]
    return int(note["l"] * pace * max(passed, 0) / HOUR_MS)


def ranking(game: Game, prototype_id: int | None, league: int | None = None) -> list[dict[str, Any]]:
    """Of a tournament that the player takes part in. Whoever has done nothing has no place."""
    state = next((each for each in game.data.QuestData.OpenedStates.raw if each["i"] == prototype_id), {})
    standing = standing_in(state)
    if standing is None:
        return []
    points = {note["i"]: points_of(game, note, state) for note in game.state["userNotes"]
              if league in (None, league_of(note["l"]))}
    if league in (None, standing.get("l")):
        points[game.user.Id] = standing.get("go", 0)
    return [{"u": each, "p": points[each]} for each in sorted(points, key=lambda each: -points[each]) if points[each] > 0]


def alliance_ranking(game: Game, prototype_id: int | None) -> list[dict[str, Any]]:
    """By what their members have gathered together."""
    alliances = {note["i"]: note.get("x") for note in game.state["userNotes"]}
    alliances[game.user.Id] = game.data.AllianceData.AllianceId
    points: dict[int, int] = {}
    for row in ranking(game, prototype_id):
        if alliances.get(row["u"]) is not None:
            points[alliances[row["u"]]] = points.get(alliances[row["u"]], 0) + row["p"]
    return [{"u": each, "p": points[each]} for each in sorted(points, key=lambda each: -points[each])]


def rank(game: Game) -> bool:
    """Tells whether the player's place has changed in any."""
    has_changed = False
    for state, standing in running(game):
        if "ai" in standing:
            continue
        rows = ranking(game, state["i"], standing.get("l"))
        place = next((place for place, row in enumerate(rows) if row["u"] == game.user.Id), -1)
        has_changed |= standing.get("rp", -1) != place
        standing["rp"] = place
    return has_changed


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
    state["c"][0]["u"]["l"] = league_of(game.data.Account.Level)
    game.data.QuestData.OpenedStates.append(state)
    game.raise_revision()


@aside
def ends(game: Game) -> Iterator[Work]:
    return ((state.get("d"), lambda game, now, state=state: end(game, state)) for state, _ in running(game))


def end(game: Game, state: dict[str, Any]) -> None:
    rank(game)
    state["s"] = state["c"][0]["s"] = COMPLETED
    game.raise_revision()
