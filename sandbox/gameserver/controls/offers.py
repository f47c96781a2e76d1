"""Lists the prices and requirements of everything that the player could buy now, for tests."""

from __future__ import annotations

from typing import Any, Iterator

from ..army.armies import PAID_LOSSES
from ..army.lost_troops import healing_cost, healing_time, resurrection_cost
from ..commands.boosts import work_price
from ..configuration import level_of
from ..errors import Refusal
from ..game import Game
from ..market.prices import (
    in_gold, instant_price, item_price, market_price, price, refund_for_cancelling, training_price, troops_price,
    wait_price)
from ..market.purchase_rules import check_purchase
from ..records.configuration import SceneObjectType
from ..records.enums import BoostTypeId
from ..records.player import BuildingObjInfo, ConstructionObjInfo, SceneObject, TechnologyObjInfo
from ..sector.bonuses import construction_ticks, in_progress, store_bonuses
from ..simulation import queue_of


def offers(game: Game) -> Iterator[dict[str, Any]]:
    """Yields the price and the duration of the next level of each building and technology, so that tests can compare
    them with the client's values. If the player can't start this level yet, `Refusal` is the reason. Leaves out
    buildings and technologies that are being improved or have reached their last level."""
    buildings = game.data.Sector.SectorScene.SceneObjects
    for thing in (*buildings, *game.data.TechnologyCenter.ResearchedTechnologies):
        kind = game.configuration.types[thing.TypeId]
        level = level_of(thing)
        if in_progress(thing) or game.configuration.saleable_level(kind.Id, level + 1) is None:
            continue
        same_type_count = sum(building.TypeId == kind.Id for building in buildings)
        try:
            check_purchase(game, kind, thing, instantly=False, owned_of_type=same_type_count)
            refusal = None
        except Refusal as refused:
            refusal = str(refused)
        yield {"Id": thing.Id, "TypeId": kind.Id, "Level": level + 1, "Refusal": refusal,
               "Price": price(game, kind, level + 1),
               "InstantPrice": instant_price(game, thing, same_type_count),
               "Ticks": construction_ticks(game, thing, same_type_count)}


SAMPLE_COUNT = 7  # Prices of troops are for this number of soldiers.


def price_entry(kind: str, type_id: int, cost: list[float], level: int = 0) -> dict[str, Any]:
    return {"Kind": kind, "Id": type_id, "Level": level, "Price": cost}


def prices(game: Game) -> Iterator[dict[str, Any]]:
    """Yields the price of everything that the player can buy, finish sooner or cancel."""
    store_bonuses(game)
    yield from prices_to_buy(game)
    yield from prices_to_finish(game)
    for thing in (*game.data.Sector.SectorScene.SceneObjects, *game.data.TechnologyCenter.ResearchedTechnologies):
        if in_progress(thing):
            yield price_entry("Cancelled", thing.Id, refund_for_cancelling(game, thing))


def prices_of_troops(game: Game, kind: SceneObjectType) -> Iterator[dict[str, Any]]:
    """Yields what it costs to train, buy, heal or resurrect SAMPLE_COUNT soldiers of one type."""
    troops = {kind.Id: SAMPLE_COUNT}
    yield price_entry("Training", kind.Id, troops_price(game, kind, SAMPLE_COUNT, instantly=False))
    yield price_entry("TroopsAtOnce", kind.Id, troops_price(game, kind, SAMPLE_COUNT, instantly=True))
    yield price_entry("Healing", kind.Id, healing_cost(game, troops, at_once=False))
    yield price_entry("HealingAtOnce", kind.Id, healing_cost(game, troops, at_once=True))
    # The healing time isn't a price, but tests compare it, too. An entry has no field for a time. So the field for gold
    # contains the time, in milliseconds.
    yield price_entry("HealingTime", kind.Id, in_gold(healing_time(game, troops)))
    yield price_entry("Resurrection", kind.Id, in_gold(resurrection_cost(game, troops, PAID_LOSSES)))


def prices_of_levels(game: Game, kind: SceneObjectType) -> Iterator[dict[str, Any]]:
    """Yields the prices of all levels of a building or technology."""
    same_type_count = sum(building.TypeId == kind.Id for building in game.data.Sector.SectorScene.SceneObjects)
    for level in range(len(kind.SaleableInfo.LevelInfos)):
        thing = SceneObject(
            TypeId=kind.Id, ConstructionInfo=ConstructionObjInfo(Level=level),
            BuildingInfo=BuildingObjInfo() if kind.BuildingInfo else None,
            TechnologyInfo=TechnologyObjInfo() if kind.TechnologyInfo else None)
        yield price_entry("Level", kind.Id, price(game, kind, level + 1), level + 1)
        yield price_entry("LevelAtOnce", kind.Id, instant_price(game, thing, same_type_count), level + 1)


def prices_to_buy(game: Game) -> Iterator[dict[str, Any]]:
    """Yields the prices of everything that the player can buy, so that tests can compare them with the client's prices:
    troops, their healing, buildings, technologies and items. Names that end in "AtOnce" are prices in gold, for which
    the player doesn't wait."""
    for kind in game.configuration.types.values():
        # A limit of 0 means that the player can't buy this type.
        if not kind.SaleableInfo or kind.SaleableInfo.Limit == 0:
            continue
        if kind.TroopsInfo:
            yield from prices_of_troops(game, kind)
        elif kind.BuildingInfo or kind.TechnologyInfo:
            yield from prices_of_levels(game, kind)
    market = game.configuration.data.BlackMarketData
    yield from (price_entry("Item", item.Id, item_price(item)) for item in market.Items if item.Price is not None)
    yield from (price_entry("MarketTroops", offer.TroopsTypeId, market_price(offer, SAMPLE_COUNT))
                for offer in market.TroopsTypes)


def prices_to_finish(game: Game) -> Iterator[dict[str, Any]]:
    """Yields the price to finish each construction or other work in progress at once, for tests. Troops in training
    have a price for each order, and one for all orders in the same queue. For quests with a deadline, this is the price
    to reach the deadline at once."""
    data = game.data
    buildings = data.ExternalSlotsData and data.ExternalSlotsData.BuildingsData
    # The player pays for a boost to finish work at once. There is a type of boost for buildings, one for technologies,
    # and so on. This table has all buildings, technologies and so on as pairs: (id, record). The loop below picks those
    # that are in progress.
    works_by_boost = {
        BoostTypeId.InstantBuilding: [(each.Id, each) for each in data.Sector.SectorScene.SceneObjects],
        BoostTypeId.InstantTechnology: [(each.TypeId, each)
                                         for each in data.TechnologyCenter.ResearchedTechnologies],
        BoostTypeId.InstantHospital: [(each.Id, each) for each in data.TroopsData.HealingTroops],
        BoostTypeId.InstantSkill: [(each.TypeId, each) for each in (data.SkillData.Skills if data.SkillData else ())],
        BoostTypeId.InstantInventoryItem: data.InventoryData.InventoryItemsById.items() if data.InventoryData else (),
        BoostTypeId.InstantDragonAbility: [(each.TypeId, each)
                                           for each in (data.DragonData.Abilities if data.DragonData else ())],
        BoostTypeId.InstantExternalBuilding: [(each.Id, each) for each in (buildings.Buildings if buildings else ())],
        BoostTypeId.InstantTroopsTierUpgrade: data.TroopsData.TiersLevelInfo.items(),
    }
    for boost, things in works_by_boost.items():
        yield from (price_entry("End", key, work_price(game, boost, thing), boost)
                    for key, thing in things if in_progress(thing))
    orders = list(data.TroopsData.TroopsFactory.Orders)
    yield from (price_entry("End", order.Id, training_price(game, [order]), BoostTypeId.InstantTroopsOrder)
                for order in orders)
    for group in {queue_of(game, order) for order in orders}:
        queue = [order for order in orders if queue_of(game, order) == group]
        yield price_entry("End", group, training_price(game, queue), BoostTypeId.InstantTroopsQueue)
    yield from (price_entry("End", quest.QuestId, wait_price(game, quest.TimeDeadline), BoostTypeId.DailyQuest)
                for quest in data.QuestData.OpenedStates if quest.TimeDeadline is not None)
