"""Buildings on the world map, for a state that has them."""

from __future__ import annotations

from ..errors import EXTERNAL_BUILDINGS_DISABLED, Refusal
from ..game import Game
from ..records.envelope import (ConstructExternalBuildingInput, ConstructExternalBuildingOutput,
                                ExternalBuildingInput)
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


@action("CollectPrizes", ExternalBuildingInput)
def collect(game: Game, sent: ExternalBuildingInput) -> None:
    """Only screws are made here."""
    buildings = (game.data.ExternalSlotsData or {"b": {"b": []}})["b"]
    built = [each for each in buildings["b"] if each["i"] == sent.Id and each.get("sf", {}).get("s")]
    if not built:
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "There is nothing to collect")
    buildings["s"] += built[0]["sf"]["s"]
    built[0]["sf"]["s"] = 0
