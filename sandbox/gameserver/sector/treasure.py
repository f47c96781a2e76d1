"""Boxes of resources in the player's base. New ones come each day."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..game import Game
from ..records.common import Resources
from ..records.envelope import OpenedBoxInfo
from ..records.player import UserTreasureData
from .economy import add_amounts, add_resources

BOXES = {"Money": 2, "Titanite": 1, "Uranium": 1}  # the number of boxes with each resource
HELD_PER_LEVEL = {"Money": 50, "Titanite": 25, "Uranium": 25}  # what a box contains for each level of the player


def lay_out_boxes(game: Game) -> None:
    treasure = game.data.TreasureData or UserTreasureData()
    level = game.data.Account.Level
    values = {kind: amount * level for kind, amount in HELD_PER_LEVEL.items()}
    game.data.TreasureData = UserTreasureData(
        LastBoxId=treasure.LastBoxId, UserBoxesQuantity=Resources(**BOXES), BoxesValues=Resources(**values))


def open_box(game: Game, opened: OpenedBoxInfo) -> None:
    """Gives the player the content of a box that they have found at the base. Ignores a box that the client reports
    again because an answer was lost, and boxes at other players' bases."""
    treasure = game.data.TreasureData
    kind = next(kind for kind in BOXES if getattr(opened.Box, kind))  # the resource in the box
    remaining_boxes = getattr(treasure.UserBoxesQuantity, kind) if treasure else 0
    if not remaining_boxes or opened.LastBoxId <= treasure.LastBoxId or opened.UserId != game.user.Id:
        return
    treasure.LastBoxId = opened.LastBoxId
    setattr(treasure.UserBoxesQuantity, kind, remaining_boxes - 1)
    add_resources(game, amounts(Resources(**{kind: getattr(treasure.BoxesValues, kind)})))
    stats = game.data.StatsData
    collected = amounts(stats.TreasuresCollected)
    stats.TreasuresCollected = resources_of(add_amounts(collected, amounts(Resources(**{kind: 1}))))
