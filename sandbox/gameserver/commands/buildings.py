"""Buying, upgrading and finishing buildings and technologies."""

from __future__ import annotations

from ..configuration import amounts, level_of, resources_of
from ..errors import (
    NOT_ENOUGH_BLOCKS, NOTHING_TO_CANCEL, OBJECT_NOT_FOUND, OBJECT_TYPE_NOT_FOUND, OBJECTS_DATA_MISMATCH,
    TOO_LATE_TO_CANCEL, WORKERS_LIMIT_REACHED, Refusal)
from ..game import Game
from ..market.item_boxes import add_kits
from ..market.prices import instant_price, price, refund_for_cancelling
from ..market.purchase_rules import check_purchase, kits_for, refuse, use_drawing
from ..records.answers import RepairBuildingOutput
from ..records.configuration import SceneObjectType
from ..records.envelope import (
    BuildingIdInput, BuyInput, BuyOutput, CancelBuyInput, CancelBuyOutput, UpgradeRobotInput, UpgradeRobotOutput,
    WorkerOutput)
from ..records.player import BuildingObjInfo, ConstructionObjInfo, GraphicsObjInfo, SceneObject, TechnologyObjInfo
from ..sector.bonuses import in_progress, start_work
from ..sector.economy import add_blocks, add_resources, charge_player, construction_blocks, is_broken
from ..times import MINUTE_MS, SECOND_MS, whole_second
from .alliance_help import BUILDINGS, KINDS_OF_WORKS, cancel_help_requests, own_help
from .registry import action
from .troops import buy_troops


NEW_OBJECT_ID = -1  # the id of an object that the player is just buying


@action("Buy", BuyInput)
def buy_scene_object(game: Game, sent: BuyInput) -> BuyOutput:
    """Starts to train troops, or to construct the next level of a building or technology. The player pays in resources.
    If the player pays in gold instead, the troops or the level are finished at once. Some levels also use up special
    items: kits, construction blocks, or the collected drawing of a technology."""
    kind = game.configuration.types.get(sent.SceneObject.TypeId)
    if kind is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such type")
    if kind.SaleableInfo is None:
        refuse("CannotBeBought")
    if kind.TroopsInfo:
        return buy_troops(game, kind, sent.SceneObject, bool(sent.BuyInstantly))
    thing = object_to_buy(game, kind, sent.SceneObject)
    # The player can have only a limited number of buildings of some types. A second bank or warehouse also costs more.
    owned_of_type = sum(building.TypeId == kind.Id for building in game.data.Sector.SectorScene.SceneObjects)
    check_purchase(game, kind, thing, bool(sent.BuyInstantly), owned_of_type)
    blocks = game.configuration.saleable_level(kind.Id, level_of(thing) + 1).ConstructionBlockPrice
    if construction_blocks(game) < blocks:
        raise Refusal(NOT_ENOUGH_BLOCKS, "Not enough construction blocks")
    cost = (instant_price(game, thing, owned_of_type) if sent.BuyInstantly
            else price(game, kind, level_of(thing) + 1))
    charge_player(game, cost)
    use_up_kits_and_blocks(game, kind, level_of(thing) + 1, blocks)
    if thing.Id == NEW_OBJECT_ID:
        use_drawing(game, kind)
        add_new_object(game, kind, thing)
    game.state.PaidPrices[str(thing.Id)] = cost  # for refund_for_cancelling()
    start_work(game, thing, game.now, bool(sent.BuyInstantly), owned_of_type)
    if sent.BuyInstantly:
        game.finished_with_gold.add(thing.Id)  # No "completed" sign appears above this building.
    if thing.GraphicsInfo is not None:
        thing.GraphicsInfo.ShowCompleted = False  # The "completed" sign was for the former level.
    work = thing.ConstructionInfo
    return BuyOutput(Id=thing.Id, Price=resources_of(cost), ConstructionBlockPrice=blocks,
                     Time=work.ConstructionStartTime, FinishTime=work.ConstructionFinishTime)


def use_up_kits_and_blocks(game: Game, kind: SceneObjectType, level: int, blocks: int) -> None:
    """Takes the kits and construction blocks that a level of a building or technology needs from the player."""
    for kit, count in kits_for(game, kind, level):
        add_kits(game, kit, -count)
    if blocks:
        add_blocks(game, -blocks)


def object_to_buy(game: Game, kind: SceneObjectType, sent: SceneObject) -> SceneObject:
    """Returns the building or technology whose next level the player wants to buy. If the player doesn't have it yet,
    returns a new object of level 0 with NEW_OBJECT_ID."""
    if kind.TechnologyInfo:
        found = game.data.TechnologyCenter.ResearchedTechnologies.find(TypeId=kind.Id)
        return found or SceneObject(Id=NEW_OBJECT_ID, TypeId=kind.Id, TechnologyInfo=TechnologyObjInfo(),
                                    ConstructionInfo=ConstructionObjInfo(Level=0))
    if sent.Id >= 0:  # The id of a new building is negative.
        found = game.data.Sector.SectorScene.SceneObjects.find(Id=sent.Id)
        if found is None or found.TypeId != kind.Id:
            raise Refusal(OBJECT_NOT_FOUND, "The player has no such building")
        return found
    if sent.GraphicsInfo is None:
        raise Refusal(OBJECTS_DATA_MISMATCH, "A new building needs a place")
    position = sent.GraphicsInfo
    return SceneObject(
        Id=NEW_OBJECT_ID, TypeId=kind.Id, BuildingInfo=BuildingObjInfo(Broken=False),
        ConstructionInfo=ConstructionObjInfo(Level=0),
        GraphicsInfo=GraphicsObjInfo(X=position.X, Y=position.Y, SlotId=position.SlotId,
                                     IsMirrored=position.IsMirrored, Layer=position.Layer or 0))


def add_new_object(game: Game, kind: SceneObjectType, thing: SceneObject) -> None:
    """Adds a new building or technology to the player's own, and gives it an id. The id of a cancelled building isn't
    used again if the player has asked the alliance for help with it, because the player can ask only once."""
    buildings = game.data.Sector.SectorScene.SceneObjects
    technologies = game.data.TechnologyCenter.ResearchedTechnologies
    asked_ids = [each.ObjectId for each in own_help(game).LastRequestedObjectsLevels
                 if each.KindId == KINDS_OF_WORKS[BUILDINGS]]
    thing.Id = max([*asked_ids, *(other.Id for other in (*buildings, *technologies))]) + 1
    (technologies if kind.TechnologyInfo else buildings).append(thing)


@action("CancelBuy", CancelBuyInput)
def cancel_buy(game: Game, sent: CancelBuyInput) -> CancelBuyOutput:
    """Cancels a construction or research in its first minute. The player gets most of the resources back, and all kits
    and construction blocks. A building or technology without a finished level disappears."""
    kind = game.configuration.types.get(sent.TypeId)
    if kind is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such type")
    owned_objects = (game.data.TechnologyCenter.ResearchedTechnologies if kind.TechnologyInfo
                     else game.data.Sector.SectorScene.SceneObjects)
    thing = owned_objects.find(Id=sent.ObjectId)
    if thing is None or thing.TypeId != kind.Id or not in_progress(thing) or is_broken(thing):
        raise Refusal(NOTHING_TO_CANCEL, "Object not found or not constructing")
    work = thing.ConstructionInfo
    if game.clock.now() - work.ConstructionStartTime >= MINUTE_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "Cancellation period is over")
    work.ConstructionStartTime = work.ConstructionFinishTime = None
    if level_of(thing) == 0:
        owned_objects.remove(thing)
        use_drawing(game, kind, count=-1)  # Gives the drawing back.
    # A request for help contains the type id of a technology, but the object id of a building.
    cancel_help_requests(game, thing.TypeId if kind.TechnologyInfo else thing.Id, thing.TypeId)
    refund = refund_for_cancelling(game, thing)
    add_resources(game, refund)
    for kit, count in kits_for(game, kind, level_of(thing) + 1):
        add_kits(game, kit, count)
    blocks = game.configuration.saleable_level(kind.Id, level_of(thing) + 1).ConstructionBlockPrice
    if blocks:
        add_blocks(game, blocks)
    return CancelBuyOutput(Compensation=resources_of(refund), ConstructionBlocks=blocks)


@action("RepairBuilding", BuildingIdInput)
def repair_building(game: Game, sent: BuildingIdInput) -> RepairBuildingOutput:
    """Starts to repair a building that enemies have broken."""
    building = game.data.Sector.SectorScene.SceneObjects.find(Id=sent.BuildingId)
    if building is None or not building.BuildingInfo.Broken:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such broken building")
    work = building.ConstructionInfo
    level = game.configuration.building_level(building)
    work.ConstructionStartTime = game.now
    work.ConstructionFinishTime = whole_second(work.ConstructionStartTime + level.RepairSeconds * SECOND_MS)
    return RepairBuildingOutput(ConstructionStartTime=work.ConstructionStartTime,
                                ConstructionFinishTime=work.ConstructionFinishTime)


@action("UpgradeRobot", UpgradeRobotInput)
def upgrade_robot(game: Game, sent: UpgradeRobotInput) -> UpgradeRobotOutput:
    """Turns a robot of the highest level into a robot of a better type, which starts again at level 1. The player pays
    the difference of their prices."""
    buildings = game.data.Sector.SectorScene.SceneObjects
    robot = buildings.find(Id=sent.UpgradingRobotId)
    if robot is None:
        raise Refusal(OBJECT_NOT_FOUND, "Object is not found")
    types = game.configuration.types
    robot_types = list(game.configuration.data.RobotUpgradeList)  # The best type is the last one.
    old, level = types[robot.TypeId], level_of(robot)
    better_types = robot_types[robot_types.index(old.Id) + 1:] if old.Id in robot_types else []
    has_highest_level = level >= len(old.SaleableInfo.LevelInfos)
    if robot.BuildingInfo.Broken or not has_highest_level or sent.NewRobotTypeId not in better_types:
        raise Refusal(OBJECTS_DATA_MISMATCH, "Invalid object data")
    new = types[sent.NewRobotTypeId]
    cost = [new_price - old_price for new_price, old_price in zip(price(game, new, 1), price(game, old, level))]
    charge_player(game, cost)
    owned_of_type = sum(building.TypeId == new.Id for building in buildings)
    robot.TypeId = new.Id
    robot.ConstructionInfo.Level = 0  # The construction of its first level starts now.
    start_work(game, robot, game.now, owned_of_type=owned_of_type)
    return UpgradeRobotOutput(UpgradedRobot=robot, Price=resources_of(cost))


@action("BuyConstructionWorker")
def buy_worker(game: Game) -> WorkerOutput:
    """Sells a permanent worker, who lets the player construct one more building at the same time. Each worker costs
    more than the one before. The first worker belongs to every player."""
    construction = game.data.ConstructionData
    prices = game.configuration.data.ConstructionData.ExtraWorkerPrices
    if construction.ConstructionWorkersCount > len(prices):
        raise Refusal(WORKERS_LIMIT_REACHED, "Construction workers count limit reached")
    cost = prices[construction.ConstructionWorkersCount - 1]  # The list begins with the price of the second worker.
    charge_player(game, amounts(cost))
    construction.ConstructionWorkersCount += 1
    # Without the feature "separated_construction_workers", permanent and temporary workers share one limit. If the new
    # worker exceeds this limit, the first temporary worker in the list leaves.
    temporary_workers = construction.AdditionalWorkersExpireDateTimes
    is_over_limit = len(temporary_workers) + construction.ConstructionWorkersCount > len(prices) + 1
    if not game.has_feature("separated_construction_workers") and is_over_limit:
        temporary_workers.remove(temporary_workers[0])
    return WorkerOutput(Price=cost)
