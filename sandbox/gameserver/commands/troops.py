"""Training troops, and making them better."""

from __future__ import annotations

from math import inf
from typing import Any

from ..bonuses import start_work
from ..configuration import amounts, resources_of
from ..deeds import power_of
from ..economy import charge
from ..errors import (
    INVALID_TIER, NO_TIER_POINTS, OBJECT_NOT_FOUND, TIER_POINTS_ARE_SET, TOO_MANY_TIER_POINTS,
    TROOPS_ARE_SOLD_OUT, WRONG_TIER_POINTS, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..item_boxes import boxes, take
from ..prices import gold, price, round_half_up
from ..purchase_rules import check_requirements
from ..records.configuration import SceneObjectType
from ..records.enums import AllianceMemberRankId, TroopsGroupId, TroopsKindId
from ..records.envelope import BuyOutput, OrderInput, TierInput, TierPointsInput
from ..records.player import ConstructionObjInfo, SceneObject, TroopsOrder
from ..rewards import add_level_points
from ..simulation import add_troops, group_of, start_next_order
from ..times import SECOND_MS, whole_second
from .registry import action

REDISTRIBUTION = 5070
# Of attack, defence, speed and capacity.
TIER_POINTS = "adsp"

LARGEST_ORDER = {TroopsGroupId.Infantry: 100, TroopsGroupId.Infantry2: 100, TroopsGroupId.Artillery: 10,
                 TroopsGroupId.Armoured: 25, TroopsGroupId.Aerospace: 5,
                 TroopsGroupId.FutureInfantry: 10, TroopsGroupId.FutureArmoured: 10,
                 TroopsGroupId.FutureArtillery: 10, TroopsGroupId.FutureAerospace: 10,
                 TroopsGroupId.Traps: inf}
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
    bought = boxes(game)
    if instantly and bought.TroopsPurchasesCount >= game.configuration.data.BlackMarketData.TroopsPurchasesDailyLimit:
        raise Refusal(TROOPS_ARE_SOLD_OUT, "Daily limit of purchased troops is reached")
    charge(game, cost)
    earn_alliance_points(game, kind, number)
    finish = None
    if instantly:
        add_troops(game, kind.Id, number)
        bought.TroopsPurchasesCount += 1
    else:
        finish = add_orders(game, kind, number, sent.TroopsInfo.AdditionalQueueIndex)
    return BuyOutput(Id=0, Price=resources_of(cost), ConstructionBlockPrice=0,
                     Time=game.data.NormalizationTime, FinishTime=finish)


def earn_alliance_points(game: Game, kind: SceneObjectType, number: int) -> None:
    """For the missions of the player's alliance."""
    member, power = game.data.AllianceData, power_of(game, kind.Id)
    if member.AllianceId and member.RankId is not None and member.RankId < AllianceMemberRankId.Invited and power:
        member.TroopsTrainedPowerPoints += power * number


def add_orders(game: Game, kind: SceneObjectType, number: int, queue: int | None) -> int | None:
    """Fills up the last order of the group, then makes new ones. The first order of an empty group
    starts at once; gives when its first unit is ready."""
    factory = game.data.TroopsData.TroopsFactory
    info = kind.TroopsInfo
    largest = (LARGEST_RECON_ORDER if info.GroupId == TroopsGroupId.Aerospace
               and info.KindId == TroopsKindId.Recon else LARGEST_ORDER[info.GroupId])
    wanted = group_of(game, TroopsOrder(TypeId=kind.Id, AdditionalQueueIndex=queue))
    finish = None
    while number > 0:
        group = [order for order in factory.Orders if group_of(game, order) == wanted]
        last = group[-1] if group else None
        if last is not None and last.TypeId == kind.Id and last.TotalCount < largest:
            part = min(largest - last.TotalCount, number)
            last.TotalCount += part
            last.PendingCount += part
        else:
            part = min(largest, number)
            factory.NextOrderId += 1
            order = TroopsOrder(Id=factory.NextOrderId, TypeId=kind.Id, TotalCount=part,
                                PendingCount=part, FinishAll=False, AdditionalQueueIndex=queue,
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
    add_level_points(game, -rules["l"])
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
    following = start_next_order(game, order, game.data.NormalizationTime)
    return {} if following is None else {"s": following.data}


def spread(game: Game, sent: TierPointsInput) -> tuple[dict[str, Any], list[int]]:
    """The tier, and how its points are spread by now."""
    tier = game.data.TroopsData.TiersLevelInfo.get(sent.TierId)
    if tier is None:
        raise Refusal(NO_TIER_POINTS, "There are no unapplied points to distribute")
    wanted = points_of(sent)
    if min(wanted) < 0:
        raise Refusal(WRONG_TIER_POINTS, "Wrong points count passed")
    held = [tier.get(kind, 0) for kind in TIER_POINTS]
    if sum(wanted) > sum(held) + tier.get("u", 0):
        raise Refusal(TOO_MANY_TIER_POINTS, "Cannot distribute more points than there are")
    return tier, held


def points_of(sent: TierPointsInput) -> list[int]:
    return [sent.Attack, sent.Defence, sent.Speed, sent.Capacity]


def set_points(tier: dict[str, Any], held: list[int], wanted: list[int]) -> dict[str, Any]:
    tier["u"] = tier.get("u", 0) + sum(held) - sum(wanted)
    tier.update(zip(TIER_POINTS, wanted))
    return {"o": tier}


@action("Troops.DistributeUpgradePoints", TierPointsInput)
def distribute(game: Game, sent: TierPointsInput) -> dict[str, Any]:
    """Only adds to what a tier has got."""
    tier, held = spread(game, sent)
    wanted = points_of(sent)
    if not tier.get("u"):
        raise Refusal(NO_TIER_POINTS, "There are no unapplied points to distribute")
    if any(new < old for new, old in zip(wanted, held)):
        raise Refusal(TIER_POINTS_ARE_SET, "Cannot take back points")
    return set_points(tier, held, wanted)


@action("Troops.RedistributeUpgradePoints", TierPointsInput)
def redistribute(game: Game, sent: TierPointsInput) -> dict[str, Any]:
    tier, held = spread(game, sent)
    take(game, REDISTRIBUTION, 1)
    return set_points(tier, held, points_of(sent))
