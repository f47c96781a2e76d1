"""What the player does with his buildings on the world map."""

from __future__ import annotations

from ..configuration import amounts
from ..economy import charge
from ..errors import (
    EXTERNAL_BUILDING_IN_PROGRESS, EXTERNAL_BUILDING_IS_ACTIVE, EXTERNAL_BUILDING_LEVEL, EXTERNAL_BUILDINGS_DISABLED,
    EXTERNAL_SLOT_IS_TAKEN, NO_EXTERNAL_SLOT, NOT_ENOUGH_SCREWS, NOTHING_PRODUCED, Refusal)
from ..external import (
    PRIZE_FACTORY, SCREWS_MINE, Building, all_buildings, factory, find, is_constructed, level_info, levels, made_so_far,
    owned, put_away, settings, start_work, update_factory)
from ..game import Game
from ..records.common import MapPos, Resources
from ..records.configuration import UserPrize
from ..records.envelope import (
    ConstructExternalBuildingInput, ConstructExternalBuildingOutput, DeployExternalBuildingInput, ExternalBuildingInput)
from ..rewards import add_screws, give_prize
from .registry import action


def check_place(game: Game, pos: MapPos) -> None:
    slots = owned(game)
    unlocked = sum(level <= game.data.Account.Level for level in settings(game).get("u", []))
    if len(slots["s"]) >= unlocked + slots.get("a", 0):
        raise Refusal(NO_EXTERNAL_SLOT, "Cannot allocate next external slot")
    if any(slot["p"] == pos.data for slot in slots["s"]):
        raise Refusal(EXTERNAL_SLOT_IS_TAKEN, "Slot is taken")


def take_place(game: Game, pos: MapPos) -> int:
    slots = owned(game)
    slot_id = slots["i"]
    slots["i"] += 1
    slots["s"].append({"i": slot_id, "p": pos.data, "t": 0, "a": 0})
    if slots.get("o", 0) < slots.get("a", 0):
        slots["o"] = slots.get("o", 0) + 1
    return slot_id


def check_no_other(game: Game) -> None:
    if any(map(is_constructed, all_buildings(game))):
        raise Refusal(EXTERNAL_BUILDING_IN_PROGRESS, "ExternalBuilding construction already in progress")


def pay(game: Game, price: dict) -> None:
    held, screws = owned(game)["b"], price.get("s", 0)
    if held["s"] < screws:
        raise Refusal(NOT_ENOUGH_SCREWS, "Not enough resources to construct ExternalBuilding")
    charge(game, amounts(Resources(price.get("r") or {})))
    held["s"] -= screws


@action("ConstructExternalBuilding", ConstructExternalBuildingInput)
def construct(game: Game, sent: ConstructExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """One of each type."""
    data = owned(game)["b"]
    first = levels(game, sent.TypeId)[0]
    check_place(game, sent.MapPos)
    check_no_other(game)
    if any(building["t"] == sent.TypeId for building in all_buildings(game)):
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "The player has this building already")
    pay(game, first["p"])
    built: Building = {"i": data["i"], "s": take_place(game, sent.MapPos), "t": sent.TypeId, "c": {"l": 0}}
    if sent.TypeId == SCREWS_MINE:
        built["sf"] = {"s": 0, "c": {}}
    if sent.TypeId == PRIZE_FACTORY:
        built["pf"] = {"p": [], "c": {}}
    data["i"] += 1
    start_work(game, built, first["c"])
    data["b"].append(built)
    return ConstructExternalBuildingOutput(Building=built, Price=first["p"])


@action("UpgradeExternalBuilding", ExternalBuildingInput)
def upgrade(game: Game, sent: ExternalBuildingInput) -> ConstructExternalBuildingOutput:
    building = find(game, sent.Id)
    check_no_other(game)
    known, level = levels(game, building["t"]), building["c"].get("l", 0)
    if level >= len(known):
        raise Refusal(EXTERNAL_BUILDING_LEVEL, "ExternalBuilding maximum level reached")
    pay(game, known[level]["p"])
    start_work(game, building, known[level]["c"])
    return ConstructExternalBuildingOutput(Building=building, Price=known[level]["p"])


@action("DeployExternalBuilding", DeployExternalBuildingInput)
def deploy(game: Game, sent: DeployExternalBuildingInput) -> None:
    building = find(game, sent.BuildingId)
    check_place(game, sent.MapPos)
    if "s" in building:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "ExternalBuilding is already active")
    building["d"] = 1
    start_work(game, building, level_info(game, building).get("m", 0))
    building["s"] = take_place(game, sent.MapPos)


@action("HideExternalBuilding", ExternalBuildingInput)
def hide(game: Game, sent: ExternalBuildingInput) -> None:
    building = find(game, sent.Id)
    if "s" not in building or building.get("b"):
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "ExternalBuilding is broken or in storage")
    put_away(game, building)


@action("ReviveExternalBuilding", ExternalBuildingInput)
def repair(game: Game, sent: ExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Takes only time."""
    building = find(game, sent.Id)
    if not building.get("b"):
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "ExternalBuilding is already active")
    start_work(game, building, level_info(game, building).get("m", 0))
    update_factory(game, building)
    return ConstructExternalBuildingOutput(Building=building)


@action("CollectPrizes", ExternalBuildingInput)
def collect(game: Game, sent: ExternalBuildingInput) -> None:
    building = find(game, sent.Id)
    made = factory(building)
    if made is None or not made_so_far(building):
        raise Refusal(NOTHING_PRODUCED, "There is nothing to collect")
    if "sf" in building:
        add_screws(game, made["s"])
        made["s"] = 0
    else:
        prizes, made["p"] = made["p"], []
        for prize in prizes:
            give_prize(game, UserPrize(prize))
    update_factory(game, building)
