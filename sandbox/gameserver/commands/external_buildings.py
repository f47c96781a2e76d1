"""The player's buildings on the world map."""

from __future__ import annotations

from ..army.homecoming import leave_place
from ..configuration import amounts
from ..errors import (
    EXTERNAL_BUILDING_IN_PROGRESS, EXTERNAL_BUILDING_IS_ACTIVE, EXTERNAL_BUILDING_LEVEL, EXTERNAL_BUILDINGS_DISABLED,
    EXTERNAL_SLOT_IS_TAKEN, NO_EXTERNAL_SLOT, NOT_ENOUGH_SCREWS, NOTHING_PRODUCED, Refusal)
from ..game import Game
from ..map.external_buildings import (
    PRIZE_FACTORY, SCREWS_MINE, all_buildings, external_building_level, external_building_levels, external_slots,
    factory_of, find_external_building, go_on_with_paused, is_constructed, made_so_far, max_external_slots,
    start_building_work, store_building, update_factory)
from ..map.pattern import taken_positions
from ..quests.deeds import collect_screws
from ..quests.rewards import give_prize
from ..records.belonging_types import ExternalBuildingPrice
from ..records.belongings import ExternalBuilding, ExternalSlot, ScrewsBonusFactory, UserPrizeBonusFactory
from ..records.common import MapPos
from ..records.envelope import (
    ConstructExternalBuildingInput, ConstructExternalBuildingOutput, DeployExternalBuildingInput, ExternalBuildingInput)
from ..records.player import ConstructionObjInfo
from ..sector.economy import charge_player
from .registry import action


def check_building_place(game: Game, pos: MapPos) -> None:
    slots = external_slots(game)
    if len(slots.Slots) >= max_external_slots(game):
        raise Refusal(NO_EXTERNAL_SLOT, "Cannot allocate next external slot")
    if (pos.X, pos.Y) in taken_positions(game):
        raise Refusal(EXTERNAL_SLOT_IS_TAKEN, "Slot is taken")


def take_place(game: Game, pos: MapPos) -> int:
    """Occupies a position on the map for one of the player's buildings. Returns the id of the new slot."""
    slots = external_slots(game)
    slot = ExternalSlot(Id=slots.NextSlotId, Pos=pos, KindId=0, IsAllocating=False)
    slots.NextSlotId += 1
    slots.Slots.append(slot)
    if slots.OccupiedAdditionalSlotsCount < slots.AdditionalSlotsCount:
        slots.OccupiedAdditionalSlotsCount += 1
    return slot.Id


def check_no_other(game: Game) -> None:
    if any(map(is_constructed, all_buildings(game))):
        raise Refusal(EXTERNAL_BUILDING_IN_PROGRESS, "ExternalBuilding construction already in progress")


def pay_building_price(game: Game, price: ExternalBuildingPrice) -> None:
    buildings_data = external_slots(game).BuildingsData
    if buildings_data.Screws < price.Screws:
        raise Refusal(NOT_ENOUGH_SCREWS, "Not enough resources to construct ExternalBuilding")
    charge_player(game, amounts(price.Resources))
    buildings_data.Screws -= price.Screws


@action("ConstructExternalBuilding", ConstructExternalBuildingInput)
def construct(game: Game, sent: ConstructExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Builds a building on the map. The player can have one of each type."""
    data = external_slots(game).BuildingsData
    first = external_building_levels(game, sent.TypeId)[0]
    check_building_place(game, sent.MapPos)
    check_no_other(game)
    if data.Buildings.find(TypeId=sent.TypeId) is not None:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "The player has this building already")
    pay_building_price(game, first.Price)
    built = ExternalBuilding(Id=data.NextBuildingId, SlotId=take_place(game, sent.MapPos), TypeId=sent.TypeId,
                             ConstructionInfo=ConstructionObjInfo())
    if sent.TypeId == SCREWS_MINE:
        built.ScrewsFactory = ScrewsBonusFactory()
    if sent.TypeId == PRIZE_FACTORY:
        built.UserPrizeFactory = UserPrizeBonusFactory()
    data.NextBuildingId += 1
    start_building_work(game, built, first.ConstructionMinutes)
    data.Buildings.append(built)
    return ConstructExternalBuildingOutput(Building=built, Price=first.Price)


@action("UpgradeExternalBuilding", ExternalBuildingInput)
def upgrade_external_building(game: Game, sent: ExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Starts to upgrade a building on the map."""
    building = find_external_building(game, sent.Id)
    check_no_other(game)
    if building.SlotId is None or building.IsBroken or building.IsDeploying:
        raise Refusal(EXTERNAL_BUILDING_IN_PROGRESS, "ExternalBuilding is broken, on its way or in storage")
    levels = external_building_levels(game, building.TypeId)
    level = building.ConstructionInfo.Level
    if level >= len(levels):
        raise Refusal(EXTERNAL_BUILDING_LEVEL, "ExternalBuilding maximum level reached")
    pay_building_price(game, levels[level].Price)
    start_building_work(game, building, levels[level].ConstructionMinutes)
    return ConstructExternalBuildingOutput(Building=building, Price=levels[level].Price)


@action("DeployExternalBuilding", DeployExternalBuildingInput)
def deploy(game: Game, sent: DeployExternalBuildingInput) -> None:
    """Moves a building from the storage to a position on the map. This takes some time."""
    building = find_external_building(game, sent.BuildingId)
    check_building_place(game, sent.MapPos)
    if building.SlotId is not None:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "ExternalBuilding is already active")
    building.IsDeploying = True
    start_building_work(game, building, external_building_level(game, building).ReviveMinutes)
    building.SlotId = take_place(game, sent.MapPos)


@action("HideExternalBuilding", ExternalBuildingInput)
def hide_external_building(game: Game, sent: ExternalBuildingInput) -> None:
    building = find_external_building(game, sent.Id)
    if building.SlotId is None or building.IsBroken:
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "ExternalBuilding is broken or in storage")
    leave_place(game, building.SlotId)
    store_building(game, building)
    go_on_with_paused(game)


@action("ReviveExternalBuilding", ExternalBuildingInput)
def repair_external_building(game: Game, sent: ExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Starts to repair a broken building on the map. This costs nothing but time."""
    building = find_external_building(game, sent.Id)
    if not building.IsBroken:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "ExternalBuilding is already active")
    start_building_work(game, building, external_building_level(game, building).ReviveMinutes)
    update_factory(game, building)
    return ConstructExternalBuildingOutput(Building=building)


@action("CollectPrizes", ExternalBuildingInput)
def collect_products(game: Game, sent: ExternalBuildingInput) -> None:
    """Gives the player the screws or prizes that a building on the map has produced."""
    building = find_external_building(game, sent.Id)
    made = factory_of(building)
    if made is None or not made_so_far(building):
        raise Refusal(NOTHING_PRODUCED, "There is nothing to collect")
    if building.ScrewsFactory:
        collect_screws(game, made.ProducedScrews)
        made.ProducedScrews = 0
    else:
        prizes = list(made.ProducedPrizes)
        made.ProducedPrizes = []
        for prize in prizes:
            give_prize(game, prize)
    update_factory(game, building)
