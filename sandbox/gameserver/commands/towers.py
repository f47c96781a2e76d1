"""Places on the map that the player or his alliance holds."""

from __future__ import annotations

from typing import Any

from ..configuration import amounts, resources_of
from ..economy import GOLD, add, charge
from ..errors import INVALID_OFFER, Refusal
from ..game import Game
from ..records.common import Resources
from ..records.envelope import ContributeResourcesInput, LocationIdsInput
from .notes import chosen
from .registry import action, query


def tower_of(game: Game, note: dict[str, Any]) -> dict[str, Any]:
    """What only its owners know of a tower."""
    towers = game.state.setdefault("towers", {})
    return towers.setdefault(str(note["i"]), {"l": note["t"]["l"], "a": 120.5, "r": {}})


@query("GetOwnLocations", LocationIdsInput)
def get_own_locations(game: Game, sent: LocationIdsInput) -> dict[str, Any]:
    def data_of(note: dict[str, Any]) -> dict[str, Any]:
        data = {"r": note.get("v", 0), "m": note.get("m"), "n": note.get("a")}
        if "t" in note:
            data |= {"c": note.get("c"), "td": tower_of(game, note), "wd": {"u": []}}
        return data

    notes = chosen(game.state["locationNotes"], sent.LocationIds.raw)
    return {"l": [{"i": note["i"], "g": data_of(note)} for note in notes]}


@action("ContributeResources", ContributeResourcesInput)
def contribute(game: Game, sent: ContributeResourcesInput) -> Resources:
    """Takes all that is offered. Gold finishes the next level, and so does who starts it."""
    notes = [note for note in chosen(game.state["locationNotes"], [sent.TowerId]) if "t" in note]
    if not notes:
        raise Refusal(INVALID_OFFER, "There is no such tower")
    offered = amounts(sent.Resources)
    charge(game, offered)
    tower = tower_of(game, notes[0])
    if offered[GOLD] > 0 or sent.StartUpgrade:
        tower["l"] += 1
        tower["r"] = {}
        notes[0]["t"]["l"] = tower["l"]
    else:
        tower["r"] = resources_of(add(amounts(Resources(tower["r"])), offered)).data
    return sent.Resources
