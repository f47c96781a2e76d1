"""Timed events of the player's buildings on the world map."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..quests.tournaments import MINUTES_PER_POINT, Deed, add_score
from ..records.belongings import ExternalBuilding
from ..timed_events import TimedEvent, event_source
from .external_buildings import (
    all_buildings, external_building_level, factory_of, finish_product, is_under_construction,
    resume_paused_construction, stop_building_work, update_factory)


@event_source
def external_building_works(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which factories on the map have produced something, and at which the construction, the repair
    or the deployment of a building on the map ends."""
    buildings = all_buildings(game)
    for building in buildings:
        factory = factory_of(building) if building.ConstructionInfo.Level else None
        if factory and factory.ConstructionInfo:
            yield (factory.ConstructionInfo.FinishTime,
                   lambda game, now, building=building: finish_product(game, building))
    # If a construction and a production end at the same time, the client ends the construction first. Then the product
    # is already that of the new level. If a source has several events for the same time, next_event() returns the last
    # of them, so the constructions must come last here.
    for building in buildings:
        yield (building.ConstructionInfo.ConstructionFinishTime,
               lambda game, now, building=building: finish_work(game, building))


def finish_work(game: Game, building: ExternalBuilding) -> None:
    """Finishes the construction, the repair or the deployment of a building on the map. Only a construction raises the
    building's level. It also brings points in tournaments, which depend on how long it took."""
    if is_under_construction(building):
        building.ConstructionInfo.Level += 1
        add_score(game, Deed.Buildings, external_building_level(game, building).ConstructionMinutes / MINUTES_PER_POINT)
    building.IsBroken = building.IsDeploying = False
    stop_building_work(building)
    resume_paused_construction(game)
    update_factory(game, building)
