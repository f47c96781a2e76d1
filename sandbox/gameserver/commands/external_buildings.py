"""The player's buildings on the world map."""

from __future__ import annotations

from ..army.homecoming import send_troops_home_from_slot
from ..configuration import amounts
from ..errors import (
    EXTERNAL_BUILDING_IN_PROGRESS, EXTERNAL_BUILDING_IS_ACTIVE, EXTERNAL_BUILDING_LEVEL, EXTERNAL_BUILDINGS_DISABLED,
    EXTERNAL_SLOT_IS_TAKEN, NO_EXTERNAL_SLOT, NOT_ENOUGH_SCREWS, NOTHING_PRODUCED, Refusal)
from ..game import Game
from ..map.external_buildings import (
    PRIZE_FACTORY, SCREWS_MINE, all_buildings, external_building_level, external_building_levels, external_slots,
    factory_of, find_external_building, is_under_construction, max_external_slots, product_count,
    resume_paused_construction, start_building_work, store_building, update_factory)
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


def create_slot(game: Game, pos: MapPos) -> int:
    """Creates a slot for one of the player's buildings at a position on the map. Returns the id of the slot."""
    slots = external_slots(game)
    slot = ExternalSlot(Id=slots.NextSlotId, Pos=pos, KindId=0, IsAllocating=False)
    slots.NextSlotId += 1
    slots.Slots.append(slot)
    # The player gets most slots by reaching a level, and additional ones from items. The data contain only the number
    # of occupied additional slots, so assume that a new building occupies an additional slot if one is free.
    if slots.OccupiedAdditionalSlotsCount < slots.AdditionalSlotsCount:
        slots.OccupiedAdditionalSlotsCount += 1
    return slot.Id


def check_no_construction(game: Game) -> None:
    if any(map(is_under_construction, all_buildings(game))):
        raise Refusal(EXTERNAL_BUILDING_IN_PROGRESS, "ExternalBuilding construction already in progress")


def pay_building_price(game: Game, price: ExternalBuildingPrice) -> None:
    buildings_data = external_slots(game).BuildingsData
    if buildings_data.Screws < price.Screws:
        raise Refusal(NOT_ENOUGH_SCREWS, "Not enough resources to construct ExternalBuilding")
    charge_player(game, amounts(price.Resources))
    buildings_data.Screws -= price.Screws


@action("ConstructExternalBuilding", ConstructExternalBuildingInput)
def construct_external_building(game: Game, sent: ConstructExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Starts to build a building on the map. The player can have one of each type, and can construct only one at a
    time."""
    data = external_slots(game).BuildingsData
    first_level = external_building_levels(game, sent.TypeId)[0]
    check_building_place(game, sent.MapPos)
    check_no_construction(game)
    if data.Buildings.find(TypeId=sent.TypeId) is not None:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "The player has this building already")
    pay_building_price(game, first_level.Price)
    building = ExternalBuilding(Id=data.NextBuildingId, SlotId=create_slot(game, sent.MapPos), TypeId=sent.TypeId,
                                ConstructionInfo=ConstructionObjInfo())
    if sent.TypeId == SCREWS_MINE:
        building.ScrewsFactory = ScrewsBonusFactory()
    if sent.TypeId == PRIZE_FACTORY:
        building.UserPrizeFactory = UserPrizeBonusFactory()
    data.NextBuildingId += 1
    start_building_work(game, building, first_level.ConstructionMinutes)
    data.Buildings.append(building)
    return ConstructExternalBuildingOutput(Building=building, Price=first_level.Price)


@action("UpgradeExternalBuilding", ExternalBuildingInput)
def upgrade_external_building(game: Game, sent: ExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Starts the next level of a building on the map. Refuses this while the building is broken, in storage or on its
    way to the map."""
    building = find_external_building(game, sent.Id)
    check_no_construction(game)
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
def deploy_external_building(game: Game, sent: DeployExternalBuildingInput) -> None:
    """Moves a building from the storage to a position on the map. The building needs some time before it works
    there."""
    building = find_external_building(game, sent.BuildingId)
    check_building_place(game, sent.MapPos)
    if building.SlotId is not None:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "ExternalBuilding is already active")
    building.IsDeploying = True
    start_building_work(game, building, external_building_level(game, building).ReviveMinutes)
    building.SlotId = create_slot(game, sent.MapPos)


@action("HideExternalBuilding", ExternalBuildingInput)
def hide_external_building(game: Game, sent: ExternalBuildingInput) -> None:
    building = find_external_building(game, sent.Id)
    if building.SlotId is None or building.IsBroken:
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "ExternalBuilding is broken or in storage")
    send_troops_home_from_slot(game, building.SlotId)
    store_building(game, building)
    resume_paused_construction(game)


@action("ReviveExternalBuilding", ExternalBuildingInput)
def repair_external_building(game: Game, sent: ExternalBuildingInput) -> ConstructExternalBuildingOutput:
    """Starts to repair a broken building on the map. This takes time, but costs nothing."""
    building = find_external_building(game, sent.Id)
    if not building.IsBroken:
        raise Refusal(EXTERNAL_BUILDING_IS_ACTIVE, "ExternalBuilding is already active")
    start_building_work(game, building, external_building_level(game, building).ReviveMinutes)
    update_factory(game, building)  # The production waits until the building is repaired.
    return ConstructExternalBuildingOutput(Building=building)


@action("CollectPrizes", ExternalBuildingInput)
def collect_products(game: Game, sent: ExternalBuildingInput) -> None:
    """Gives the player the screws or prizes that a building on the map has produced since the last time. Its production
    continues."""
    building = find_external_building(game, sent.Id)
    factory = factory_of(building)
    if factory is None or not product_count(building):
        raise Refusal(NOTHING_PRODUCED, "There is nothing to collect")
    if building.ScrewsFactory:
        collect_screws(game, factory.ProducedScrews)
        factory.ProducedScrews = 0
    else:
        prizes = list(factory.ProducedPrizes)
        factory.ProducedPrizes = []
        for prize in prizes:
            give_prize(game, prize)
    update_factory(game, building)
