"""What the player can still build and research."""

from __future__ import annotations

from ..configuration import level_of
from ..game import Game
from ..records.enums import SceneLayer
from .experience import FUNCTIONAL


def building_levels_left(game: Game) -> int:
    """Returns how many levels of functional buildings the player can still build. Withdrawn buildings don't count. The
    buildings of the Future City count only if this city is open."""
    limits = {kind.Id: kind.SaleableInfo.Limit * len(kind.SaleableInfo.LevelInfos)
              for kind in game.configuration.types.values()
              if kind.BuildingInfo and kind.BuildingInfo.GroupId in FUNCTIONAL and kind.SaleableInfo.Limit != 0
              and (game.data.FutureCityData or kind.GraphicsInfo.Layer != SceneLayer.Future)}
    return sum(limits.values()) - sum(level_of(building) for building in game.data.Sector.SectorScene.SceneObjects
                                      if building.TypeId in limits)


def technology_levels_left(game: Game) -> int:
    """Returns how many levels of technologies the player can still research."""
    highest_levels = {kind.Id: len(kind.SaleableInfo.LevelInfos) for kind in game.configuration.types.values()
                      if kind.TechnologyInfo and kind.SaleableInfo}
    # A saved game can still have technologies that no longer exist. Leave them out.
    return sum(highest_levels.values()) - sum(
        level_of(each) for each in game.data.TechnologyCenter.ResearchedTechnologies if each.TypeId in highest_levels)
