"""The player's buildings on the world map: their work, and what the factories among them make."""

from __future__ import annotations

from typing import Any

from ..configuration import amounts, level_of
from ..errors import EXTERNAL_BUILDING_NOT_FOUND, EXTERNAL_BUILDINGS_DISABLED, OBJECT_TYPE_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.powers import Effect, effects
from ..records.belonging_types import ExternalBuildingLevelInfo
from ..records.belongings import BonusConstructionInfo, ExternalBuilding, ExternalSlotsData
from ..records.enums import ObjectTypeId
from ..records.login import ExternalSlotsSettings
from ..times import MINUTE_MS, SECOND_MS, TICKS_PER_MS, whole_second

MINES, SCREWS_MINE, PRIZE_FACTORY, ROBOTS = (0, 1, 2), 3, 4, (5, 6)


def external_slots_settings(game: Game) -> ExternalSlotsSettings:
    return game.settings("external_slots_settings:", ExternalSlotsSettings)


def time_to_place(game: Game) -> int:
    """How long troops are on their way between the base and there."""
    return int(external_slots_settings(game).SecondsMovingToSlot * SECOND_MS)


def external_slots(game: Game) -> ExternalSlotsData:
    """The places and, among their members, the buildings."""
    if not external_slots_settings(game).Enabled:
        raise Refusal(EXTERNAL_BUILDINGS_DISABLED, "The player has no external slots")
    return game.data.ExternalSlotsData


def all_buildings(game: Game) -> list[ExternalBuilding]:
    """None without the feature."""
    data = game.data.ExternalSlotsData
    if not data or not data.BuildingsData or not external_slots_settings(game).Enabled:
        return []
    return list(data.BuildingsData.Buildings)


def working(game: Game) -> list[ExternalBuilding]:
    """Those that stand on the map and do what they are there for."""
    return [building for building in all_buildings(game) if building.SlotId is not None
            and building.ConstructionInfo.Level
            and not building.IsBroken and not building.IsDeploying]


def max_external_slots(game: Game) -> int:
    """How many the player may have."""
    unlocked = sum(level <= game.data.Account.Level for level in external_slots_settings(game).SlotUnlockLevels)
    return unlocked + external_slots(game).AdditionalSlotsCount + int(effects(game, Effect.PlacesOutside))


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
    work, now = building.ConstructionInfo, game.data.NormalizationTime
    work.ConstructionStartTime, work.ConstructionFinishTime = now, whole_second(now + int(minutes * MINUTE_MS))


def stop_building_work(building: ExternalBuilding) -> None:
    building.ConstructionInfo.ConstructionStartTime = building.ConstructionInfo.ConstructionFinishTime = None


def is_constructed(building: ExternalBuilding) -> bool:
    """In contrast to one that is repaired or put up again."""
    return (building.ConstructionInfo.ConstructionStartTime is not None
            and not building.IsBroken and not building.IsDeploying)


def go_on_with_paused(game: Game) -> None:
    """Resumes a paused construction, unless another one is in progress. Only one runs at a time."""
    if any(map(is_constructed, all_buildings(game))):
        return
    for building in all_buildings(game):
        if (building.ConstructionLeftTime is not None and building.SlotId is not None
                and not building.IsBroken and not building.IsDeploying):
            finish = whole_second(game.data.NormalizationTime + building.ConstructionLeftTime // TICKS_PER_MS)
            building.ConstructionLeftTime, work = None, building.ConstructionInfo
            work.ConstructionFinishTime = finish
            minutes = external_building_levels(game, building.TypeId)[work.Level].ConstructionMinutes
            work.ConstructionStartTime = finish - int(minutes * MINUTE_MS)
            return


def factory(building: ExternalBuilding) -> Any:
    """Returns the UserPrizeBonusFactory or the ScrewsBonusFactory of a building, or None."""
    return building.UserPrizeFactory or building.ScrewsFactory


def made_so_far(building: ExternalBuilding) -> int:
    made = building.UserPrizeFactory
    return len(made.ProducedPrizes) if made else building.ScrewsFactory.ProducedScrews


def update_factory(game: Game, building: ExternalBuilding) -> None:
    """Begins the next piece, stops without a place, and waits while the building is broken."""
    made, now = factory(building), game.data.NormalizationTime
    if made is None or not building.ConstructionInfo.Level:
        return
    if made.ConstructionInfo is None:
        made.ConstructionInfo = BonusConstructionInfo()
    cycle, bonus = made.ConstructionInfo, external_building_level(game, building).PrizeBonus
    if building.SlotId is None:
        made.ConstructionInfo = BonusConstructionInfo()
        if building.UserPrizeFactory:
            made.ProducedPrizes = []
        else:
            made.ProducedScrews = 0
    elif building.IsBroken:
        if cycle.FinishTime is not None:
            cycle.LeftTime, cycle.FinishTime = (cycle.FinishTime - now) * TICKS_PER_MS, None
    elif bonus is None or bonus.CountLimit is not None and made_so_far(building) >= bonus.CountLimit:
        return
    elif cycle.LeftTime is not None:
        cycle.FinishTime, cycle.LeftTime = whole_second(now + cycle.LeftTime // TICKS_PER_MS), None
    elif cycle.FinishTime is None:
        cycle.StartTime, cycle.FinishTime = now, whole_second(now + int(bonus.ConstructionMinutes * MINUTE_MS))


def make_piece(game: Game, building: ExternalBuilding) -> None:
    made, bonus = factory(building), external_building_level(game, building).PrizeBonus
    made.ConstructionInfo = BonusConstructionInfo()
    prize = bonus and bonus.Prize
    if prize and building.UserPrizeFactory:
        made.ProducedPrizes.append(prize)
    elif prize:
        made.ProducedScrews += prize.ExternalBuildingScrews
        if bonus.CountLimit is not None:
            made.ProducedScrews = min(made.ProducedScrews, bonus.CountLimit)
    update_factory(game, building)


def interrupt(game: Game, building: ExternalBuilding) -> None:
    """Whatever is done there. Its construction waits, the rest begins anew."""
    work = building.ConstructionInfo
    if work.ConstructionFinishTime is not None:
        if is_constructed(building):
            building.ConstructionLeftTime = (work.ConstructionFinishTime - game.data.NormalizationTime) * TICKS_PER_MS
        stop_building_work(building)


def break_building(game: Game, building: ExternalBuilding) -> None:
    """Until the player has repaired it."""
    interrupt(game, building)
    building.IsBroken = True
    update_factory(game, building)
    go_on_with_paused(game)


def store_building(game: Game, building: ExternalBuilding, keeps_made: bool = False) -> None:
    """Its construction waits; what a factory has made is lost, or waits as well."""
    slots = external_slots(game)
    slots.Slots.remove(slots.Slots.find(Id=building.SlotId))
    slots.OccupiedAdditionalSlotsCount = max(slots.OccupiedAdditionalSlotsCount - 1, 0)
    building.SlotId = None
    interrupt(game, building)
    building.IsBroken = building.IsDeploying = False
    if keeps_made and factory(building):
        factory(building).ConstructionInfo = BonusConstructionInfo()
    else:
        update_factory(game, building)


def mined(game: Game) -> list[float]:
    """What the mines that stand bring in an hour, without bonuses."""
    total = amounts(None)
    for building in working(game):
        if building.TypeId in MINES:
            produced = amounts(external_building_level(game, building).Resources)
            total = [one + other for one, other in zip(total, produced)]
    return total


def add_screws(game: Game, screws: float) -> None:
    """As many as the command centre has room for."""
    held = game.data.ExternalSlotsData.BuildingsData
    held.Screws = min(held.Screws + screws, max(held.Screws, most_screws(game)))


def most_screws(game: Game) -> float:
    rules = external_slots_settings(game).BuildingsSettings
    limits = rules.MaxScrewsByCommandCenterLevel.raw if rules else []
    center = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdCommandCenter)
    level = level_of(center) if center else 0
    return limits[level - 1] if 1 <= level <= len(limits) else 0
