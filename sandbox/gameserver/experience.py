"""Experience, levels and their prizes."""

from __future__ import annotations

from .configuration import amounts, level_of
from .economy import GOLD, give
from .game import Game
from .records.enums import BuildingGroupId, DefensiveKind
from .records.player import SceneObject

FUNCTIONAL = (BuildingGroupId.Administrative, BuildingGroupId.Vantrel, BuildingGroupId.Resource,
              BuildingGroupId.BlackMarket)
FORTIFYING = (DefensiveKind.Wall, DefensiveKind.Gate, DefensiveKind.Tower, DefensiveKind.Road,
              DefensiveKind.DefenseObjects)


def points_for(game: Game, thing: SceneObject) -> int:
    """What the level that a building or a technology has just reached is worth."""
    points = game.configuration.data.UserLevelData
    kind = game.configuration.types[thing.TypeId]
    upgraded = level_of(thing) > 1
    if kind.TechnologyInfo:
        return points.TechnologyUpgradePoints if upgraded else points.TechnologyLearnedPoints
    if kind.BuildingInfo.NotApplyBonusForBuilding:
        return 0
    if kind.BuildingInfo.GroupId in FUNCTIONAL:
        return (points.BuildingFunctionalUpgradePoints if upgraded
                else points.BuildingFunctionalPoints)
    level = game.configuration.saleable_level(kind.Id, level_of(thing))
    gold = amounts(level and level.Price)[GOLD]
    if (kind.BuildingInfo.DefensiveKind or DefensiveKind.Wall) in FORTIFYING:
        return int(gold / 5)
    return kind.GraphicsInfo.SizeX * kind.GraphicsInfo.SizeY if gold > 0 else 0


def add_points(game: Game, points: int) -> None:
    """A prize may bring experience itself, and with it the next level."""
    account = game.data.Account
    account.Experience += points
    levels = game.configuration.data.UserLevelData
    thresholds = levels.PointsForLevel.raw
    former = account.Level
    while account.Level < len(thresholds) and account.Experience >= thresholds[account.Level]:
        account.Level += 1
    for level in range(former + 1, account.Level + 1):
        prize = levels.PrizesForLevel.get(level)
        if prize is not None:
            give(game, amounts(prize.Resources))
            if prize.Experience:
                add_points(game, prize.Experience)


def add_wisdom(game: Game, points: int) -> None:
    """What the player builds and learns makes him wiser, too."""
    own, levels = game.data.WisdomSkillsData, game.configuration.data.WisdomSkillsData
    if not game.has_feature("wisdom_skills") or not own or not levels:
        return
    own["w"] = own.get("w", 0) + points
    while own["w"] >= levels["t"].get(str(own.get("l", 0) + 1), {"p": float("inf")})["p"]:
        own["l"] = own.get("l", 0) + 1
