"""Buying, upgrading and finishing buildings and technologies; buying troops has its own file."""

from __future__ import annotations

from typing import Any

from ..bonuses import in_progress, start_work
from ..configuration import amounts, level_of, resources_of
from ..economy import charge, give
from ..errors import (
    BOOST_FOR_TROOPS_ONLY, BOOST_IS_ACTIVE, BOOST_NOT_FOUND, CANNOT_USE_ITEM, NOT_CONSTRUCTING,
    NOTHING_TO_CANCEL, OBJECT_NOT_FOUND, OBJECT_TYPE_NOT_FOUND, OBJECTS_DATA_MISMATCH,
    TOO_LATE_TO_CANCEL, WORKERS_LIMIT_REACHED, Refusal)
from ..game import Game
from ..item_boxes import item_type, take
from ..prices import finish_price, gold, instant_price, price
from ..purchase_rules import check_purchase
from ..records.configuration import SceneObjectType
from ..records.enums import BoostTypeId
from ..records.envelope import (
    BuildingIdInput, BuyBoostInput, BuyBoostOutput, BuyInput, BuyOutput, CancelBuyInput,
    CancelBuyOutput, WorkerOutput)
from ..records.player import (
    BuildingObjInfo, ConstructionObjInfo, GraphicsObjInfo, ResourceMiningBoost, SceneObject,
    TechnologyObjInfo)
from ..times import HOUR_MS, SECOND_MS, whole_second
from .dragon import finish_research
from .registry import action
from .troops import boost_training, buy_troops


@action("Buy", BuyInput)
def buy(game: Game, sent: BuyInput) -> BuyOutput:
    kind = game.configuration.types.get(sent.SceneObject.TypeId)
    if kind is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such type")
    if kind.TroopsInfo:
        return buy_troops(game, kind, sent.SceneObject, bool(sent.BuyInstantly))
    thing = held_object(game, kind, sent.SceneObject)
    others = sum(building.TypeId == kind.Id
                 for building in game.data.Sector.SectorScene.SceneObjects)
    check_purchase(game, kind, thing, bool(sent.BuyInstantly), others)
    cost = (instant_price(game, thing, others) if sent.BuyInstantly
            else price(game, kind, level_of(thing) + 1))
    charge(game, cost)
    if thing.Id < 0:
        place(game, kind, thing)
    start_work(game, thing, game.data.NormalizationTime, bool(sent.BuyInstantly), others)
    if sent.BuyInstantly:
        game.finished_with_gold.add(thing.Id)
    work = thing.ConstructionInfo
    return BuyOutput(Id=thing.Id, Price=resources_of(cost), ConstructionBlockPrice=0,
                     Time=work.ConstructionStartTime, FinishTime=work.ConstructionFinishTime)


def held_object(game: Game, kind: SceneObjectType, sent: SceneObject) -> SceneObject:
    """The player's own object, or a new one that isn't the player's yet and has no id."""
    if kind.TechnologyInfo:
        found = game.data.TechnologyCenter.ReasearchedTechnologies.find(TypeId=kind.Id)
        return found or SceneObject(Id=-1, TypeId=kind.Id, TechnologyInfo=TechnologyObjInfo(),
                                    ConstructionInfo=ConstructionObjInfo(Level=0))
    if sent.Id >= 0:
        found = game.data.Sector.SectorScene.SceneObjects.find(Id=sent.Id)
        if found is None or found.TypeId != kind.Id:
            raise Refusal(OBJECT_NOT_FOUND, "The player has no such building")
        return found
    if sent.GraphicsInfo is None:
        raise Refusal(OBJECTS_DATA_MISMATCH, "A new building needs a place")
    wanted = sent.GraphicsInfo
    return SceneObject(
        Id=-1, TypeId=kind.Id, BuildingInfo=BuildingObjInfo(Broken=False),
        ConstructionInfo=ConstructionObjInfo(Level=0),
        GraphicsInfo=GraphicsObjInfo(X=wanted.X or 0, Y=wanted.Y or 0, SlotId=wanted.SlotId,
                                     IsMirrored=wanted.IsMirrored, Layer=wanted.Layer or 0))


def place(game: Game, kind: SceneObjectType, thing: SceneObject) -> None:
    """Gives the new object an id that no other has."""
    buildings = game.data.Sector.SectorScene.SceneObjects
    technologies = game.data.TechnologyCenter.ReasearchedTechnologies
    thing.Id = max(other.Id for other in (*buildings, *technologies)) + 1
    (technologies if kind.TechnologyInfo else buildings).append(thing)


@action("CancelBuy", CancelBuyInput)
def cancel_buy(game: Game, sent: CancelBuyInput) -> CancelBuyOutput:
    """Gives most of the price back, within a minute."""
    kind = game.configuration.types.get(sent.TypeId)
    if kind is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such type")
    owned = (game.data.TechnologyCenter.ReasearchedTechnologies if kind.TechnologyInfo
             else game.data.Sector.SectorScene.SceneObjects)
    thing = owned.find(Id=sent.ObjectId)
    if thing is None or not in_progress(thing):
        raise Refusal(NOTHING_TO_CANCEL, "Object not found or not constructing")
    work = thing.ConstructionInfo
    if game.clock.now() - work.ConstructionStartTime >= 60 * SECOND_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "Cancellation period is over")
    work.ConstructionStartTime = work.ConstructionFinishTime = None
    if level_of(thing) == 0:
        owned.remove(thing)
    back = [amount * CANCELLED_PART for amount in price(game, kind, level_of(thing) + 1)]
    give(game, back)
    return CancelBuyOutput(Compensation=resources_of(back), ConstructionBlocks=0)


CANCELLED_PART = 0.8


@action("RepairBuilding", BuildingIdInput)
def repair(game: Game, sent: BuildingIdInput) -> dict[str, Any]:
    building = game.data.Sector.SectorScene.SceneObjects.find(Id=sent.BuildingId)
    if building is None or not building.BuildingInfo.Broken:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such broken building")
    work, level = building.ConstructionInfo, game.configuration.building_level(building)
    work.ConstructionStartTime = game.data.NormalizationTime
    work.ConstructionFinishTime = whole_second(
        work.ConstructionStartTime + (level.RepairSeconds or 0) * SECOND_MS)
    return {"s": work.ConstructionStartTime, "f": work.ConstructionFinishTime}


@action("BuyBoost", BuyBoostInput)
def buy_boost(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """Finishes something at once for gold, or raises the yield of a resource for a while."""
    if sent.TypeId in (BoostTypeId.InstantBuilding, BoostTypeId.InstantTechnology):
        return finish_now(game, sent)
    if sent.TypeId == BoostTypeId.InstantDragonAbility and sent.BlackMarketItemId is None:
        return BuyBoostOutput(Price=resources_of(finish_research(game, sent.ObjectId)))
    if sent.BlackMarketItemId is not None:
        raise Refusal(CANNOT_USE_ITEM, "This server takes items for buildings and research only")
    if sent.TypeId in (BoostTypeId.InstantTroopsOrder, BoostTypeId.InstantTroopsQueue):
        return boost_training(game, sent)
    return boost_mining(game, sent)


def finish_now(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    thing = (game.data.Sector.SectorScene.SceneObjects.find(Id=sent.ObjectId)
             if sent.TypeId == BoostTypeId.InstantBuilding else
             game.data.TechnologyCenter.ReasearchedTechnologies.find(TypeId=sent.ObjectId))
    if thing is None or not in_progress(thing):
        raise Refusal(NOT_CONSTRUCTING, "Object not found or not constructing")
    if sent.BlackMarketItemId is not None:
        shorten(game, thing, sent)
        return BuyBoostOutput(Price=resources_of(gold(0.0)))
    cost = finish_price(game, thing.ConstructionInfo.ConstructionFinishTime)
    charge(game, cost)
    thing.ConstructionInfo.ConstructionFinishTime = game.data.NormalizationTime
    game.finished_with_gold.add(thing.Id)
    return BuyBoostOutput(Price=resources_of(cost))


def shorten(game: Game, thing: SceneObject, sent: BuyBoostInput) -> None:
    """Each item takes its time off the work, which moves as a whole to an earlier time."""
    item = item_type(game, sent.BlackMarketItemId)
    if item.BoostData is None or item.BoostData.ApplicableForTroops:
        raise Refusal(BOOST_FOR_TROOPS_ONLY, "This item is applicable only for troops")
    count = sent.ItemCount or 1
    take(game, item.Id, count)
    work, shift = thing.ConstructionInfo, int(count * item.BoostData.TimeSeconds * SECOND_MS)
    if work.ConstructionFinishTime - shift > game.data.NormalizationTime:
        work.ConstructionStartTime -= shift
        work.ConstructionFinishTime -= shift
    else:
        work.ConstructionFinishTime = game.data.NormalizationTime
        game.finished_with_gold.add(thing.Id)


def boost_mining(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    kind = game.configuration.data.ResourceMiningBoostTypes.find(
        BoostTypeId=sent.TypeId, Percentage=sent.ResourceBoostPercentage)
    if kind is None:
        raise Refusal(BOOST_NOT_FOUND, "Could not found boost")
    construction = game.data.ConstructionData
    if construction.ResourceMiningBoosts.find(TypeId=sent.TypeId) is not None:
        raise Refusal(BOOST_IS_ACTIVE, "Boost is already added")
    cost = amounts(kind.Price)
    charge(game, cost)
    until = game.data.NormalizationTime + int(kind.Period * HOUR_MS)
    construction.ResourceMiningBoosts.append(ResourceMiningBoost(
        TypeId=sent.TypeId, BoostPercentage=kind.Percentage, Until=until))
    construction.ResourceMiningBoostAutoRenewal = sent.AutoRenewal
    return BuyBoostOutput(Price=resources_of(cost), ResourceBoostUntil=until)


@action("BuyConstructionWorker")
def buy_worker(game: Game) -> WorkerOutput:
    construction = game.data.ConstructionData
    prices = game.configuration.data.ConstructionData.ExtraWorkerPrices
    if construction.ConstructionWorkersCount > len(prices):
        raise Refusal(WORKERS_LIMIT_REACHED, "Construction workers count limit reached")
    cost = prices[construction.ConstructionWorkersCount - 1]
    charge(game, amounts(cost))
    construction.ConstructionWorkersCount += 1
    return WorkerOutput(Price=cost)
