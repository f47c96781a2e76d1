"""Technologies of the defence center."""

from __future__ import annotations

from ..configuration import amounts, level_of, no_resources, resources_of
from ..errors import OBJECT_NOT_FOUND, OBJECT_TYPE_NOT_FOUND, Refusal
from ..game import Game
from ..records.answers import BuyDefenseCenterTechOutput
from ..records.enums import ObjectTypeId
from ..records.envelope import DefenceTechnologyInput
from ..records.player import ConstructionObjInfo, DefenseCenterData, DefenseCenterTechObjInfo, SceneObject
from ..sector.economy import add_amounts, charge_player
from .registry import action


@action("BuyTech", DefenceTechnologyInput)
def buy_defence_technology(game: Game, sent: DefenceTechnologyInput) -> BuyDefenseCenterTechOutput:
    """Buys all levels of a technology up to the wanted one. Its bonus starts at once, because nothing has to be
    researched. The player pays for each level."""
    center = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdDefenseCenter)
    if center is None or level_of(center) < 1:
        raise Refusal(OBJECT_NOT_FOUND, "DefenseCenter is not built")
    kind = game.configuration.types.get(sent.TypeId)
    if kind is None or not kind.DefenseCenterTechInfo or sent.Level > len(kind.SaleableInfo.LevelInfos):
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such technology")
    data = game.data.DefenseCenterData or DefenseCenterData(NextId=0, Technologies=[])
    technology = data.Technologies.find(TypeId=sent.TypeId)
    cost = no_resources()
    for level in range(level_of(technology) if technology else 0, sent.Level):
        cost = add_amounts(cost, amounts(kind.SaleableInfo.LevelInfos[level].Price))
    charge_player(game, cost)
    if technology is None:
        technology = SceneObject(Id=data.NextId, TypeId=sent.TypeId, ConstructionInfo=ConstructionObjInfo(Level=0),
                                 DefenseCenterTechObjInfo=DefenseCenterTechObjInfo())
        data.NextId += 1
        data.Technologies.append(technology)
    technology.ConstructionInfo.Level = max(level_of(technology), sent.Level)
    game.data.DefenseCenterData = data
    return BuyDefenseCenterTechOutput(Price=resources_of(cost), TechSceneObject=technology)
