"""Boxes of resources that lie in the player's sector. Each day brings new ones."""

from __future__ import annotations

from typing import Any

from .configuration import amounts, resources_of
from .economy import add, give
from .game import Game
from .records.common import Resources

BOXES = {"m": 2, "t": 1, "u": 1}
HELD_PER_LEVEL = {"m": 50, "t": 25, "u": 25}


def lay_out(game: Game) -> None:
    held, level = game.data.TreasureData or {}, game.data.Account.Level
    game.data.TreasureData = {"i": held.get("i", 0), "u": dict(BOXES),
                              "v": {kind: amount * level for kind, amount in HELD_PER_LEVEL.items()}}


def open_box(game: Game, opened: dict[str, Any]) -> None:
    """Unless it was told before, and the answer to that got lost."""
    held = game.data.TreasureData
    kind = next(kind for kind, count in opened["b"].items() if count)
    if not held or opened["i"] <= held["i"] or opened["u"] != game.user.Id or not held["u"].get(kind):
        return
    game.data.TreasureData = held | {"i": opened["i"], "u": held["u"] | {kind: held["u"][kind] - 1}}
    give(game, amounts(Resources({kind: held["v"][kind]})))
    stats = game.data.StatsData
    stats.TreasuresCollected = resources_of(add(amounts(stats.TreasuresCollected), amounts(Resources({kind: 1}))))
