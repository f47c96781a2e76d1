"""Timed events of the player's buildings on the world map."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..quests.tournaments import MINUTES, Deed, add_score
from ..records.belongings import ExternalBuilding
from ..timed_events import TimedEvent, event_source
from .external_buildings import (
    all_buildings, external_building_level, factory_of, go_on_with_paused, is_constructed, make_piece,
    stop_building_work, update_factory)


@event_source
def external_building_works(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which buildings on the map have produced something, or are constructed, repaired or moved."""
    buildings = all_buildings(game)
    yield from ((factory_of(building).ConstructionInfo.FinishTime,
                 lambda game, now, building=building: make_piece(game, building))
                for building in buildings
                if building.ConstructionInfo.Level and factory_of(building) and factory_of(building).ConstructionInfo)
    yield from ((building.ConstructionInfo.ConstructionFinishTime,
                 lambda game, now, building=building: finish_work(game, building))
                for building in buildings)


def finish_work(game: Game, building: ExternalBuilding) -> None:
    """Finishes the construction, repair or move of a building on the map."""
    if is_constructed(building):
        building.ConstructionInfo.Level += 1
        add_score(game, Deed.Buildings, external_building_level(game, building).ConstructionMinutes / MINUTES)
    building.IsBroken = building.IsDeploying = False
    stop_building_work(building)
    go_on_with_paused(game)
    update_factory(game, building)
