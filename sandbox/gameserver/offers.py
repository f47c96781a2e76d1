"""What the server would answer to a purchase, without making it."""

from __future__ import annotations

from typing import Any, Iterator

from .bonuses import construction_ticks, in_progress
from .configuration import level_of
from .errors import Refusal
from .game import Game
from .prices import instant_price, price
from .purchase_rules import check_purchase


def offers(game: Game) -> Iterator[dict[str, Any]]:
    """The next level of each building and technology that the player has and isn't working on."""
    buildings = game.data.Sector.SectorScene.SceneObjects
    for thing in (*buildings, *game.data.TechnologyCenter.ReasearchedTechnologies):
        kind = game.configuration.types[thing.TypeId]
        level = level_of(thing)
        if in_progress(thing) or game.configuration.saleable_level(kind.Id, level + 1) is None:
            continue
        others = sum(building.TypeId == kind.Id for building in buildings)
        try:
            check_purchase(game, kind, thing, False, others)
            refusal = None
        except Refusal as refused:
            refusal = str(refused)
        yield {"Id": thing.Id, "TypeId": kind.Id, "Level": level + 1, "Refusal": refusal,
               "Price": price(game, kind, level + 1),
               "InstantPrice": instant_price(game, thing, others),
               "Ticks": construction_ticks(game, thing, others)}
