"""The player's buildings on the world map: their work, and what the factories among them make."""

from __future__ import annotations

import json
from typing import Any

from .configuration import amounts
from .errors import EXTERNAL_BUILDING_NOT_FOUND, EXTERNAL_BUILDINGS_DISABLED, OBJECT_TYPE_NOT_FOUND, Refusal
from .game import Game
from .records.common import Resources
from .times import SECOND_MS, TICKS_PER_MS, whole_second

MINUTE_MS = 60 * SECOND_MS
MINES, SCREWS_MINE, PRIZE_FACTORY, ROBOTS = (0, 1, 2), 3, 4, (5, 6)

Building = dict[str, Any]


def settings(game: Game) -> dict[str, Any]:
    return json.loads(game.setting("external_slots_settings:") or "{}")


def owned(game: Game) -> dict[str, Any]:
    """The places and, among their members, the buildings."""
    if not game.data.ExternalSlotsData or not settings(game).get("e"):
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "The player has no external slots")
    return game.data.ExternalSlotsData


def all_buildings(game: Game) -> list[Building]:
    """None without the feature."""
    data = game.data.ExternalSlotsData
    return (data.get("b") or {}).get("b") or [] if data and settings(game).get("e") else []


def find(game: Game, building_id: int) -> Building:
    for building in all_buildings(game):
        if building["i"] == building_id:
            return building
    raise Refusal(EXTERNAL_BUILDING_NOT_FOUND, "ExternalBuilding not found")


def levels(game: Game, type_id: int) -> list[dict[str, Any]]:
    for kind in (game.configuration.data.ExternalSlotsData or {}).get("b", []):
        if kind["t"] == type_id:
            return kind["l"]
    raise Refusal(OBJECT_TYPE_NOT_FOUND, "Invalid ExternalBuilding type")


def level_info(game: Game, building: Building) -> dict[str, Any]:
    return levels(game, building["t"])[max(building["c"].get("l", 0), 1) - 1]


def start_work(game: Game, building: Building, minutes: float) -> None:
    now = game.data.NormalizationTime
    building["c"] |= {"s": now, "f": whole_second(now + int(minutes * MINUTE_MS))}


def stop_work(building: Building) -> None:
    building["c"].pop("s", None)
    building["c"].pop("f", None)


def is_constructed(building: Building) -> bool:
    """In contrast to one that is repaired or put up again."""
    return "s" in building["c"] and not building.get("b") and not building.get("d")


def finish_work(game: Game, building: Building) -> None:
    if is_constructed(building):
        building["c"]["l"] = building["c"].get("l", 0) + 1
    building["b"] = building["d"] = 0
    stop_work(building)
    go_on_with_paused(game)
    update_factory(game, building)


def go_on_with_paused(game: Game) -> None:
    """One construction runs at a time; one that stopped in storage waits for its turn."""
    if any(map(is_constructed, all_buildings(game))):
        return
    for building in all_buildings(game):
        if "l" in building and "s" in building and not building.get("b") and not building.get("d"):
            finish = whole_second(game.data.NormalizationTime + building.pop("l") // TICKS_PER_MS)
            building["c"] |= {"s": finish - int(level_info(game, building)["c"] * MINUTE_MS), "f": finish}
            return


def factory(building: Building) -> dict[str, Any] | None:
    return building.get("pf") or building.get("sf")


def made_so_far(building: Building) -> int:
    return len(building["pf"].get("p", [])) if "pf" in building else building["sf"].get("s", 0)


def update_factory(game: Game, building: Building) -> None:
    """Begins the next piece, stops without a place, and waits while the building is broken."""
    made, now = factory(building), game.data.NormalizationTime
    if made is None or not building["c"].get("l"):
        return
    cycle, bonus = made.setdefault("c", {}), level_info(game, building).get("b")
    if "s" not in building:
        cycle.clear()
        made.update({"p": []} if "pf" in building else {"s": 0})
    elif building.get("b") and "f" in cycle:
        cycle["l"] = (cycle.pop("f") - now) * TICKS_PER_MS
    elif bonus is None or made_so_far(building) >= bonus.get("l", float("inf")):
        return
    elif "l" in cycle:
        cycle["f"] = whole_second(now + cycle.pop("l") // TICKS_PER_MS)
    elif "f" not in cycle:
        cycle |= {"s": now, "f": whole_second(now + int(bonus["m"] * MINUTE_MS))}


def make_piece(game: Game, building: Building) -> None:
    made, bonus = factory(building), level_info(game, building).get("b") or {}
    made["c"].clear()
    prize = bonus.get("u")
    if prize and "pf" in building:
        made["p"] = [*made.get("p", []), prize]
    elif prize:
        made["s"] = min(made.get("s", 0) + int(prize.get("q", 0)), bonus.get("l", 10**9))
    update_factory(game, building)


def put_away(game: Game, building: Building) -> None:
    """Its construction waits; what a factory has made is lost."""
    slots = owned(game)
    place = building.pop("s")
    slots["s"] = [slot for slot in slots["s"] if slot["i"] != place]
    slots["o"] = max(slots.get("o", 0) - 1, 0)
    if "f" in building["c"]:
        if is_constructed(building):
            building["l"] = (building["c"]["f"] - game.data.NormalizationTime) * TICKS_PER_MS
        stop_work(building)
    building["b"] = building["d"] = 0
    update_factory(game, building)


def mined(game: Game) -> list[float]:
    """What the mines that stand bring in an hour, without bonuses."""
    total = amounts(None)
    for building in all_buildings(game):
        if building["t"] in MINES and "s" in building and building["c"].get("l") and not (
                building.get("b") or building.get("d")):
            brought = amounts(Resources(level_info(game, building).get("s") or {}))
            total = [one + other for one, other in zip(total, brought)]
    return total
