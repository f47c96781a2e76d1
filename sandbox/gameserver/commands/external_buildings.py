"""Buildings on the world map, for a state that has them."""

from __future__ import annotations

from ..errors import EXTERNAL_BUILDINGS_DISABLED, Refusal
from ..game import Game
from ..records.envelope import ConstructExternalBuildingInput, ConstructExternalBuildingOutput
from ..times import HOUR_MS
from .registry import action

PRICE_SCREWS = 10


@action("ConstructExternalBuilding", ConstructExternalBuildingInput)
def construct(game: Game, sent: ConstructExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """All cost the same here and take an hour, after which nothing happens."""
    data = game.data.ExternalSlotsData
    if not data:
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "The player has no external slots")
    buildings, now = data["b"], game.data.NormalizationTime
    data["s"].append({"i": data["i"], "p": sent.MapPos.data, "t": 0, "a": 0})
    built = {"i": buildings["i"], "s": data["i"], "t": sent.TypeId,
             "c": {"l": 0, "s": now, "f": now + HOUR_MS}}
    buildings["b"].append(built)
    buildings["s"] -= PRICE_SCREWS
    buildings["i"] += 1
    data["i"] += 1
    return ConstructExternalBuildingOutput(Building=built, Price={"s": PRICE_SCREWS})
