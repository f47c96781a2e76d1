"""The raid locations around the player's base, which open one after the other."""

from __future__ import annotations

from typing import Any, Iterator

from .game import Game
from .map_pattern import free_place
from .marches import home
from .times import DAY_MS
from .works import Work, aside

REGULAR_OPEN, CLOSED_KEPT = 3, 10
REFRESH = 2
ATTACKING, DEFENSIVE, FUTURE_ATTACKING, FUTURE_DEFENSIVE = range(4)


def story(game: Game, story_id: int) -> dict[str, Any]:
    return next(each for each in game.configuration.data.RaidLocationStoryTypes or [] if each["i"] == story_id)


def type_of(game: Game, location: dict[str, Any]) -> dict[str, Any]:
    kinds = list(game.configuration.data.RaidData["t"])
    for each in game.configuration.data.RaidLocationStoryTypes or []:
        kinds += each["r"]
    return next(kind for kind in kinds if kind["i"] == location["t"])


def is_defensive(game: Game, location: dict[str, Any]) -> bool:
    return type_of(game, location)["k"] in (DEFENSIVE, FUTURE_DEFENSIVE)


def is_future(game: Game, location: dict[str, Any]) -> bool:
    return type_of(game, location)["k"] >= FUTURE_ATTACKING


def bonus_of(game: Game, location: dict[str, Any]) -> dict[str, Any]:
    """What its step of a story brings besides the loot, in wire form."""
    if "r" not in location:
        return {}
    step = next(each for each in story(game, location["r"]["i"])["s"] if each["i"] == location["r"]["s"])
    return step.get("db" if is_defensive(game, location) else "ab", {}).get("r", {})


def close(game: Game, location: dict[str, Any]) -> None:
    """The player has won it. A step of a story is done with its last location."""
    data = game.data.RaidData
    location["f"] = 1
    data["w"] = location["t"]
    reached = "k" if is_future(game, location) else "m"
    data[reached] = max(data.get(reached, 0), location["l"])
    if "r" in location and not any(each.get("r") == location["r"] and not each.get("f") for each in data["l"]):
        data.setdefault("s", {}).setdefault("s", {})[str(location["r"]["i"])] = {"s": location["r"]["s"]}
    open_next(game)


def open_next(game: Game) -> None:
    """Scouts find new ones as the player wins; what he won long before is forgotten."""
    data = game.data.RaidData
    for old in [each for each in data["l"] if each.get("f")][:-CLOSED_KEPT]:
        data["l"].remove(old)
    reached, reached_future = data.get("m", 0) + 1, data.get("k", 0) + 1 if game.data.FutureCityData else 0
    for each in game.configuration.data.RaidLocationStoryTypes or []:
        done = data.get("s", {}).get("s", {}).get(str(each["i"]), {}).get("s", 0)
        step = next((step for step in each["s"] if step["i"] > done), None)
        if step is None or (reached_future if is_future(game, {"t": step["a"]}) else reached) < step["l"]:
            continue
        place = {"i": each["i"], "s": step["i"]}
        if not any(location.get("r") == place for location in data["l"]):
            for kind in (step["a"], step["o"]):
                add(game, kind, step["v"], step["h"], place)
    open_regular(game, reached, False)
    if reached_future:
        open_regular(game, reached_future, True)


def search(game: Game, kind: int, count: int, future: bool) -> None:
    """One more search, with an item: for places to attack or to defend, or for others in place of those that are open."""
    data = game.data.RaidData
    reached = data.get("k" if future else "m", 0) + 1
    data["d"] = game.data.NormalizationTime
    if kind == REFRESH:
        for old in [each for each in data["l"] if "r" not in each and not each.get("f") and is_future(game, each) == future]:
            data["l"].remove(old)
        open_regular(game, reached, future)
        count -= REGULAR_OPEN
    kinds = [each["i"] for each in game.configuration.data.RaidData["t"]
             if (each["k"] >= FUTURE_ATTACKING) == future and kind in (REFRESH, each["k"] % FUTURE_ATTACKING)]
    for number in range(count):
        add(game, kinds[number % len(kinds)], min(reached, game.configuration.data.RaidLevelupLocationMaxLevel),
            1 + data["i"] % 3, None)


@aside
def searches(game: Game) -> Iterator[Work]:
    """They are counted by the day."""
    data = game.data.RaidData or {}
    if data.get("b") or data.get("x"):
        yield (data["d"] // DAY_MS + 1) * DAY_MS, lambda game, now: forget(game)


def forget(game: Game) -> None:
    game.data.RaidData.update(b=0, x=0)
    game.raise_revision()


def open_regular(game: Game, reached: int, future: bool) -> None:
    data, rules = game.data.RaidData, game.configuration.data
    kinds = [kind["i"] for kind in rules.RaidData["t"] if (kind["k"] >= FUTURE_ATTACKING) == future]
    while sum("r" not in each and not each.get("f") and is_future(game, each) == future for each in data["l"]) < REGULAR_OPEN:
        add(game, kinds[data["i"] % len(kinds)], min(reached, rules.RaidLevelupLocationMaxLevel), 1 + data["i"] % 3, None)


def add(game: Game, kind: int, level: int, strength: int, step: dict[str, int] | None) -> None:
    data = game.data.RaidData
    x, y = free_place(game, home(game), raid=True)
    location = {"i": data["i"], "t": kind, "a": game.data.NormalizationTime, "m": {"x": x, "y": y}, "l": level,
                "s": strength}
    data["l"].append(location | ({"r": step} if step else {}))
    data["i"] += 1
