"""Training troops, and finishing the training at once."""

from __future__ import annotations

from typing import Any

from ..bonuses import start_work
from ..configuration import amounts, resources_of
from ..economy import charge
from ..errors import INVALID_TIER, NOT_CONSTRUCTING, OBJECT_NOT_FOUND, WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..prices import gold, price, round_half_up, training_price
from ..purchase_rules import check_requirements
from ..records.configuration import SceneObjectType
from ..records.enums import BoostTypeId, TroopsGroupId, TroopsKindId
from ..records.envelope import BuyBoostInput, BuyBoostOutput, BuyOutput, OrderInput, TierInput
from ..records.player import ConstructionObjInfo, SceneObject, TroopsOrder
from ..simulation import add_troops, group_of, normalize
from ..times import SECOND_MS, whole_second
from .registry import action

LARGEST_ORDER = {TroopsGroupId.Infantry: 100, TroopsGroupId.Artillery: 10,
                 TroopsGroupId.Armoured: 25, TroopsGroupId.Aerospace: 5}
LARGEST_RECON_ORDER = 25


def buy_troops(game: Game, kind: SceneObjectType, sent: SceneObject, instantly: bool) -> BuyOutput:
    number = sent.TroopsInfo.Count if sent.TroopsInfo else 0
    if not number or number < 1:
        raise Refusal(WRONG_TROOPS_COUNT, "Object troops information contains invalid count value")
    check_requirements(game, kind, 0)
    level = kind.SaleableInfo.LevelInfos[0]
    if instantly:
        each = amounts(level.InstantPrice)
        cost = [round_half_up(amount * number) for amount in each]
        cost = [max(one, least) for one, least in zip(cost, gold(1.0))]
    else:
        cost = [amount * number for amount in price(game, kind, 1)]
    charge(game, cost)
    finish = None
    if instantly:
        add_troops(game, kind.Id, number)
    else:
        finish = add_orders(game, kind, number)
    return BuyOutput(Id=0, Price=resources_of(cost), ConstructionBlockPrice=0,
                     Time=game.data.NormalizationTime, FinishTime=finish)


def add_orders(game: Game, kind: SceneObjectType, number: int) -> int | None:
    """Fills up the last order of the group, then makes new ones. The first order of an empty group
    starts at once; gives when its first unit is ready."""
    factory = game.data.TroopsData.TroopsFactory
    info = kind.TroopsInfo
    largest = (LARGEST_RECON_ORDER if info.GroupId == TroopsGroupId.Aerospace
               and info.KindId == TroopsKindId.Recon else LARGEST_ORDER[info.GroupId])
    finish = None
    while number > 0:
        group = [order for order in factory.Orders if group_of(game, order) == info.GroupId]
        last = group[-1] if group else None
        if last is not None and last.TypeId == kind.Id and last.TotalCount < largest:
            part = min(largest - last.TotalCount, number)
            last.TotalCount += part
            last.PendingCount += part
        else:
            part = min(largest, number)
            factory.NextOrderId += 1
            order = TroopsOrder(Id=factory.NextOrderId, TypeId=kind.Id, TotalCount=part,
                                PendingCount=part, FinishAll=False,
                                ConstructionInfo=ConstructionObjInfo(Level=0))
            if last is None:
                start_work(game, order, game.data.NormalizationTime)
                finish = order.ConstructionInfo.ConstructionFinishTime
            factory.Orders.append(order)
        number -= part
    return finish


@action("Troops.UpgradeTroopsTier", TierInput)
def upgrade_tier(game: Game, sent: TierInput) -> dict[str, Any]:
    """Starts the next level of a tier; the client sees to it that it may."""
    tiers = game.configuration.data.TroopsTiersData["t"]
    levels = next((tier["l"] for tier in tiers if tier["i"] == sent.TierId), None)
    if levels is None:
        raise Refusal(INVALID_TIER, "Invalid tier id specified")
    held = game.data.TroopsData.TiersLevelInfo
    tier = held.get(sent.TierId) or {"c": {"l": 1, "d": 0}}
    rules, work = levels[tier["c"]["l"]], tier["c"]
    work["s"] = game.data.NormalizationTime
    work["f"] = whole_second(work["s"] + rules["s"] * SECOND_MS)
    game.data.Account.LevelUpPoints = (game.data.Account.LevelUpPoints or 0) - rules["l"]
    held[sent.TierId] = tier
    return {"o": tier}


@action("ClaimTroopsPack", OrderInput)
def claim_troops(game: Game, sent: OrderInput) -> dict[str, Any]:
    """Those that are ready join the army. The next order begins when this one is done."""
    factory = game.data.TroopsData.TroopsFactory
    order = factory.Orders.find(Id=sent.OrderId)
    if order is None or order.TotalCount == order.PendingCount:
        raise Refusal(OBJECT_NOT_FOUND, "Completed troops not found")
    add_troops(game, order.TypeId, order.TotalCount - order.PendingCount)
    order.TotalCount = order.PendingCount
    if order.TotalCount > 0:
        return {"c": order.data}
    factory.Orders.remove(order)
    following = next((other for other in factory.Orders
                      if group_of(game, other) == group_of(game, order)), None)
    if following is None:
        return {}
    start_work(game, following, game.data.NormalizationTime)
    return {"s": following.data}


def boost_training(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """One order, or all of a group."""
    by_order = sent.TypeId == BoostTypeId.InstantTroopsOrder
    orders = [order for order in game.data.TroopsData.TroopsFactory.Orders
              if sent.ObjectId == (order.Id if by_order else group_of(game, order))]
    if not orders:
        raise Refusal(NOT_CONSTRUCTING, "Object not found or not constructing")
    cost = training_price(game, orders)
    charge(game, cost)
    for order in orders:
        order.ConstructionInfo.ConstructionFinishTime = game.data.NormalizationTime
        order.FinishAll = True
        # An order that is done starts the next one, which would lose its finish time again.
        normalize(game)
    return BuyBoostOutput(Price=resources_of(cost))
