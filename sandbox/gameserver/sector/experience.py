"""The experience for buildings and technologies."""

from __future__ import annotations

from ..configuration import amounts, level_of
from ..game import Game
from ..records.configuration import SceneObjectType
from ..records.enums import BuildingGroupId, DefensiveKind
from ..records.player import SceneObject
from .economy import GOLD

FUNCTIONAL = (BuildingGroupId.Administrative, BuildingGroupId.Vantrel, BuildingGroupId.Resource,
              BuildingGroupId.BlackMarket)
# A fortification brings one point of experience for every 5 gold of its price.
GOLD_PER_POINT = 5
FORTIFYING = (DefensiveKind.Wall, DefensiveKind.Gate, DefensiveKind.Tower, DefensiveKind.Road,
              DefensiveKind.DefenceObjects)


def experience_for(game: Game, thing: SceneObject) -> int:
    """Returns the experience that the player gets for the level that a building or technology has just reached.

    Technologies and functional buildings, such as mines, bring a fixed number of points. Walls and other fortifications
    bring more points if they cost more gold. Decorations bring a point for each cell that they cover, but only if they
    cost gold. Like in the client, a building without a `DefensiveKind` counts as a wall."""
    points = game.configuration.data.UserLevelData
    kind = game.configuration.types[thing.TypeId]
    is_upgrade = level_of(thing) > 1
    if kind.TechnologyInfo:
        if is_upgrade:
            return points.TechnologyUpgradePoints
        if needs_drawing(game, kind):
            return points.TechnologyWithDrawingsLearnedPoints
        return points.TechnologyLearnedPoints
    if kind.BuildingInfo.NotApplyBonusForBuilding:
        return 0
    if kind.BuildingInfo.GroupId in FUNCTIONAL:
        return (points.BuildingFunctionalUpgradePoints if is_upgrade
                else points.BuildingFunctionalPoints)
    level = game.configuration.saleable_level(kind.Id, level_of(thing))
    gold = amounts(level.Price if level else None)[GOLD]
    if (kind.BuildingInfo.DefensiveKind or DefensiveKind.Wall) in FORTIFYING:
        return int(gold / GOLD_PER_POINT)
    return kind.GraphicsInfo.SizeX * kind.GraphicsInfo.SizeY if gold > 0 else 0


def needs_drawing(game: Game, kind: SceneObjectType) -> bool:
    types = game.configuration.types
    return any(each.TypeId in types and types[each.TypeId].DrawingInfo for each in kind.SaleableInfo.RequiredObjects)
