"""The flags of alliances' cities, for which they fight in a tournament."""

from __future__ import annotations

from typing import Any

from .game import Game
from .marches import change_note, location_note
from .times import HOUR_MS

PEACE_HOURS = 4


def set_flags(game: Game, city: dict[str, Any], flags: list[dict[str, Any]]) -> None:
    """The player's alliance has them in its own record, too."""
    change_note(city, l=city["l"] | {"tf": flags})
    if city["i"] == own_city(game):
        game.state["city"].setdefault("fd", {})["f"] = flags


def own_city(game: Game) -> int | None:
    return (game.state["alliance"]["d"].get("i") or {}).get("i")


def snatch(game: Game, city: dict[str, Any], time: int) -> dict[str, Any]:
    """Who wins at another alliance's city takes its flags home. Gives what the report tells of it."""
    flags, own = city["l"].get("tf") or [], location_note(game, -(own_city(game) or 0))
    if own is None or not flags or city["l"].get("cd", {}).get("l", 0) > time:
        return {}
    set_flags(game, own, [*(own["l"].get("tf") or []), *flags])
    set_flags(game, city, [])
    change_note(city, l=city["l"] | {"cd": {"l": time + PEACE_HOURS * HOUR_MS}})
    return {"fr": {"a": game.state["alliance"]["i"], "t": flags[0]["t"], "f": flags}}
