"""The player's buildings on the world map and the production of their factories."""

from __future__ import annotations

from typing import Any

from ..configuration import amounts, level_of, no_resources
from ..errors import EXTERNAL_BUILDING_NOT_FOUND, EXTERNAL_BUILDINGS_DISABLED, OBJECT_TYPE_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.powers import Effect, effect_bonus
from ..records.belonging_types import ExternalBuildingLevelInfo
from ..records.belongings import BonusConstructionInfo, ExternalBuilding, ExternalSlotsData
from ..records.enums import ObjectTypeId
from ..records.login import ExternalSlotsSettings
from ..times import MINUTE_MS, SECOND_MS, TICKS_PER_MS, whole_second

# The types of the player's buildings on the map.
MINES, SCREWS_MINE, PRIZE_FACTORY = (0, 1, 2), 3, 4


def external_slots_settings(game: Game) -> ExternalSlotsSettings:
    return game.settings("external_slots_settings:", ExternalSlotsSettings)


def travel_time_to_slot(game: Game) -> int:
    """Returns how long troops need between the base and one of the player's buildings on the map, in milliseconds."""
    return int(external_slots_settings(game).SecondsMovingToSlot * SECOND_MS)


def external_slots(game: Game) -> ExternalSlotsData:
    """Returns the record of the player's places and buildings on the map. Refuses the request without this feature."""
    if not external_slots_settings(game).Enabled:
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "The player has no external slots")
    return game.data.ExternalSlotsData


def all_buildings(game: Game) -> list[ExternalBuilding]:
    """Returns the player's buildings on the map, or none without this feature."""
    data = game.data.ExternalSlotsData
    if not data or not data.BuildingsData or not external_slots_settings(game).Enabled:
        return []
    return list(data.BuildingsData.Buildings)


def working_buildings(game: Game) -> list[ExternalBuilding]:
    """Returns the buildings on the map that work."""
    return [building for building in all_buildings(game) if building.SlotId is not None
            and building.ConstructionInfo.Level
            and not building.IsBroken and not building.IsDeploying]


def max_external_slots(game: Game) -> int:
    """Returns how many places on the map the player can have."""
    unlocked = sum(level <= game.data.Account.Level for level in external_slots_settings(game).SlotUnlockLevels)
    return unlocked + external_slots(game).AdditionalSlotsCount + int(effect_bonus(game, Effect.PlacesOutside))


def find_external_building(game: Game, building_id: int) -> ExternalBuilding:
    for building in all_buildings(game):
        if building.Id == building_id:
            return building
    raise Refusal(EXTERNAL_BUILDING_NOT_FOUND, "ExternalBuilding not found")


def external_building_levels(game: Game, type_id: int) -> list[ExternalBuildingLevelInfo]:
    kind = game.configuration.data.ExternalSlotsData.BuildingTypes.find(TypeId=type_id)
    if kind is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "Invalid ExternalBuilding type")
    return list(kind.LevelInfos)


def external_building_level(game: Game, building: ExternalBuilding) -> ExternalBuildingLevelInfo:
    return external_building_levels(game, building.TypeId)[max(building.ConstructionInfo.Level, 1) - 1]


def start_building_work(game: Game, building: ExternalBuilding, minutes: float) -> None:
    work, now = building.ConstructionInfo, game.now
    work.ConstructionStartTime, work.ConstructionFinishTime = now, whole_second(now + int(minutes * MINUTE_MS))


def stop_building_work(building: ExternalBuilding) -> None:
    building.ConstructionInfo.ConstructionStartTime = building.ConstructionInfo.ConstructionFinishTime = None


def is_under_construction(building: ExternalBuilding) -> bool:
    """Returns true while a building is under construction, but not while it is repaired or put up again."""
    return (building.ConstructionInfo.ConstructionStartTime is not None
            and not building.IsBroken and not building.IsDeploying)


def resume_paused_construction(game: Game) -> None:
    """Resumes an interrupted construction of a building on the map. Does nothing if another building is under
    construction, because only one can be constructed at a time. The start time is set back by the full duration of the
    construction, so that the client shows the right progress."""
    if any(map(is_under_construction, all_buildings(game))):
        return
    for building in all_buildings(game):
        can_be_resumed = building.SlotId is not None and not building.IsBroken and not building.IsDeploying
        if building.ConstructionLeftTime is not None and can_be_resumed:
            finish = whole_second(game.now + building.ConstructionLeftTime // TICKS_PER_MS)
            building.ConstructionLeftTime = None
            work = building.ConstructionInfo
            work.ConstructionFinishTime = finish
            minutes = external_building_levels(game, building.TypeId)[work.Level].ConstructionMinutes
            work.ConstructionStartTime = finish - int(minutes * MINUTE_MS)
            return


def factory_of(building: ExternalBuilding) -> Any:
    """Returns the UserPrizeBonusFactory or the ScrewsBonusFactory of a building, or None."""
    return building.UserPrizeFactory or building.ScrewsFactory


def product_count(building: ExternalBuilding) -> int:
    made = building.UserPrizeFactory
    return len(made.ProducedPrizes) if made else building.ScrewsFactory.ProducedScrews


def update_factory(game: Game, building: ExternalBuilding) -> None:
    """Updates the production of a factory on the map after its building has changed. In storage, the factory loses its
    products, and later starts from the beginning. While the building is broken, the production pauses. If the factory
    is full, nothing starts until the player collects the products. Otherwise the interrupted production continues, or
    the next one starts."""
    factory, now = factory_of(building), game.now
    if factory is None or not building.ConstructionInfo.Level:
        return
    if factory.ConstructionInfo is None:
        factory.ConstructionInfo = BonusConstructionInfo()
    production = factory.ConstructionInfo
    bonus = external_building_level(game, building).PrizeBonus
    is_full = bonus is not None and bonus.CountLimit is not None and product_count(building) >= bonus.CountLimit
    if building.SlotId is None:  # The building is in storage.
        factory.ConstructionInfo = BonusConstructionInfo()
        if building.UserPrizeFactory:
            factory.ProducedPrizes = []
        else:
            factory.ProducedScrews = 0
    elif building.IsBroken:
        if production.FinishTime is not None:
            production.LeftTime = (production.FinishTime - now) * TICKS_PER_MS
            production.FinishTime = None
    elif bonus is None or is_full:
        return
    elif production.LeftTime is not None:  # The building was repaired, so the interrupted production continues.
        production.FinishTime = whole_second(now + production.LeftTime // TICKS_PER_MS)
        production.LeftTime = None
    elif production.FinishTime is None:  # Nothing is in production.
        production.StartTime = now
        production.FinishTime = whole_second(now + int(bonus.ConstructionMinutes * MINUTE_MS))


def finish_product(game: Game, building: ExternalBuilding) -> None:
    """Stores what a factory on the map has just produced, a prize or screws, until the player collects it. Starts the
    next production."""
    factory = factory_of(building)
    bonus = external_building_level(game, building).PrizeBonus
    factory.ConstructionInfo = BonusConstructionInfo()
    prize = bonus and bonus.Prize
    if prize and building.UserPrizeFactory:
        factory.ProducedPrizes.append(prize)
    elif prize:
        before = factory.ProducedScrews
        factory.ProducedScrews += prize.ExternalBuildingScrews
        if bonus.CountLimit is not None:  # In older saved games, the factory can already hold more.
            factory.ProducedScrews = max(before, min(factory.ProducedScrews, bonus.CountLimit))
    update_factory(game, building)


def interrupt_work(game: Game, building: ExternalBuilding) -> None:
    """Interrupts the work on a building. A construction can go on later, and other work has to start again."""
    work = building.ConstructionInfo
    if work.ConstructionFinishTime is not None:
        if is_under_construction(building):
            building.ConstructionLeftTime = (work.ConstructionFinishTime - game.now) * TICKS_PER_MS
        stop_building_work(building)


def break_building(game: Game, building: ExternalBuilding) -> None:
    """Breaks a building, so the player has to repair it."""
    interrupt_work(game, building)
    building.IsBroken = True
    update_factory(game, building)
    resume_paused_construction(game)


def store_building(game: Game, building: ExternalBuilding, keeps_products: bool = False) -> None:
    """Takes one of the player's buildings off the map and puts it into storage. An interrupted construction can go on
    later. A factory stops its production and loses its finished products. If `keeps_products` is true, it keeps the
    finished ones."""
    slots = external_slots(game)
    slots.Slots.remove(slots.Slots.find(Id=building.SlotId))
    # The player's level opens usual slots for buildings on the map, and items bring additional ones. The server counts
    # the occupied additional slots, but doesn't save which buildings are on them. So, as in the client, each building
    # that goes into storage frees an additional slot, as long as one is occupied.
    slots.OccupiedAdditionalSlotsCount = max(slots.OccupiedAdditionalSlotsCount - 1, 0)
    building.SlotId = None
    interrupt_work(game, building)
    building.IsBroken = building.IsDeploying = False
    if keeps_products and factory_of(building):
        factory_of(building).ConstructionInfo = BonusConstructionInfo()
    else:
        update_factory(game, building)


def mined_on_map(game: Game) -> list[float]:
    """Returns what the player's mines on the map produce in an hour, without bonuses."""
    total = no_resources()
    for building in working_buildings(game):
        if building.TypeId in MINES:
            produced = amounts(external_building_level(game, building).Resources)
            total = [one + other for one, other in zip(total, produced)]
    return total


def add_screws(game: Game, screws: float) -> None:
    """Gives the player screws, up to the limit of the command centre."""
    buildings_data = game.data.ExternalSlotsData.BuildingsData
    buildings_data.Screws = min(buildings_data.Screws + screws, max(buildings_data.Screws, most_screws(game)))


def most_screws(game: Game) -> float:
    rules = external_slots_settings(game).BuildingsSettings
    limits = rules.MaxScrewsByCommandCenterLevel.raw if rules else []
    center = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdCommandCenter)
    level = level_of(center) if center else 0
    return limits[level - 1] if 1 <= level <= len(limits) else 0
