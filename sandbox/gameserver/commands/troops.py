"""Training troops and improving them."""

from __future__ import annotations

from math import inf

from ..army.limits import check_traps
from ..army.marches import unit_settings
from ..configuration import resources_of
from ..errors import (
    INVALID_TIER, NO_TIER_POINTS, NOT_ENOUGH_LEVEL_UP_POINTS, OBJECT_NOT_FOUND, TIER_POINTS_ARE_SET,
    TOO_MANY_TIER_POINTS, TROOPS_ARE_SOLD_OUT, WRONG_TIER_POINTS, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..market.item_boxes import take_items
from ..market.prices import troops_price
from ..market.purchase_rules import check_requirements, refuse
from ..quests.deeds import Periodic, add_quest_points, base_power
from ..quests.rewards import add_level_up_points, level_up_points
from ..records.configuration import SceneObjectType
from ..records.enums import AllianceMemberRankId, TroopsGroupId, TroopsKindId
from ..records.envelope import BuyOutput, ClaimTroopsOutput, OrderInput, TierInput, TierOutput, TierPointsInput
from ..records.player import ConstructionObjInfo, SceneObject, TroopsFactory, TroopsOrder, TroopsTierObjLevelInfo
from ..sector.bonuses import FAST_TROOPS_FIELDS, fast_seconds, player_claims_troops, start_work
from ..sector.economy import charge_player
from ..simulation import add_troops, queue_of, start_next_order
from ..times import SECOND_MS, whole_second
from .registry import action

REDISTRIBUTION = 5070  # the item that lets the player distribute the points of a tier again
# A new level of a tier of troops brings points, which the player distributes among these four bonuses. The names are
# fields of the tier's record. Each field contains how many points the player has given to the bonus.
POINTS = ("AttackBonus", "DefenceBonus", "SpeedBonus", "CapacityBonus")

LARGEST_ORDER = {TroopsGroupId.Infantry: 100, TroopsGroupId.Infantry2: 100, TroopsGroupId.Artillery: 10,
                 TroopsGroupId.Armoured: 25, TroopsGroupId.Aerospace: 5,
                 TroopsGroupId.FutureInfantry: 10, TroopsGroupId.FutureArmoured: 10,
                 TroopsGroupId.FutureArtillery: 10, TroopsGroupId.FutureAerospace: 10,
                 TroopsGroupId.Traps: inf}
LARGEST_RECON_ORDER = 25


def buy_troops(game: Game, kind: SceneObjectType, sent: SceneObject, instantly: bool) -> BuyOutput:
    """Orders troops, which are then trained, or buys them at once for gold. The player can buy troops at once only a
    few times a day."""
    number = sent.TroopsInfo.Count if sent.TroopsInfo else 0
    if not number or number < 1:
        raise Refusal(WRONG_TROOPS_COUNT, "Object troops information contains invalid count value")
    if kind.SaleableInfo.Limit == 0:
        refuse("ObjectsLimitReached")
    check_requirements(game, kind, level=0)
    check_traps(game, kind, number)
    cost = troops_price(game, kind, number, instantly)
    market = game.data.BlackMarketData
    if instantly and market.TroopsPurchasesCount >= game.configuration.data.BlackMarketData.TroopsPurchasesDailyLimit:
        raise Refusal(TROOPS_ARE_SOLD_OUT, "Daily limit of purchased troops is reached")
    charge_player(game, cost)
    earn_alliance_points(game, kind, number)
    first_finish_time = None
    if instantly:
        add_troops(game, kind.Id, number, is_bought=True)
        market.TroopsPurchasesCount += 1
    else:
        first_finish_time = add_orders(game, kind, number, sent.TroopsInfo.AdditionalQueueIndex)
    end_fast_training(game, kind)  # Only the first troops of a type are trained faster.
    return BuyOutput(Id=0, Price=resources_of(cost), ConstructionBlockPrice=0,
                     Time=game.now, FinishTime=first_finish_time)


def end_fast_training(game: Game, kind: SceneObjectType) -> None:
    """For some types, the player's first troops are trained faster. Ends this advantage, because the player has bought
    troops of this type. If the player has to claim trained troops, count_fast_troops() ends it later, when the troops
    are ready."""
    if fast_seconds(game, kind) and not player_claims_troops(game):
        setattr(game.data.ConstructionData, FAST_TROOPS_FIELDS[kind.Id], False)


def earn_alliance_points(game: Game, kind: SceneObjectType, number: int) -> None:
    """Counts trained troops for the missions of the alliance."""
    member, power = game.data.AllianceData, base_power(game, kind.Id)
    if member.AllianceId and member.RankId is not None and member.RankId < AllianceMemberRankId.Invited and power:
        member.TroopsTrainedPowerPoints += power * number


def new_order(factory: TroopsFactory, kind: SceneObjectType, count: float, queue_index: int | None) -> TroopsOrder:
    factory.LastOrderId += 1
    return TroopsOrder(Id=factory.LastOrderId, TypeId=kind.Id, TotalCount=count, PendingCount=count, FinishAll=False,
                       AdditionalQueueIndex=queue_index, ConstructionInfo=ConstructionObjInfo(Level=0))


def add_orders(game: Game, kind: SceneObjectType, number: int, queue_index: int | None) -> int | None:
    """Adds troops to a training queue. They first fill up an order that has room for them. For the remaining troops,
    new orders are created. If the queue was empty, the first order starts at once, and the function returns the time
    when its first unit is ready. If the queue wasn't empty, it returns None."""
    add_quest_points(game, Periodic.TroopsOrdered, number)
    factory = game.data.TroopsData.TroopsFactory
    largest = largest_order(game, kind)
    queue_id = queue_of(game, TroopsOrder(TypeId=kind.Id, AdditionalQueueIndex=queue_index))
    finish_time = None
    while number > 0:
        orders_in_queue = [order for order in factory.Orders if queue_of(game, order) == queue_id]
        order_to_fill = order_with_room(game, kind, orders_in_queue, largest)
        if order_to_fill is not None:
            part = min(largest - order_to_fill.TotalCount, number)
            order_to_fill.TotalCount += part
            order_to_fill.PendingCount += part
        else:
            part = min(largest, number)
            order = new_order(factory, kind, part, queue_index)
            if not orders_in_queue:
                start_work(game, order, game.now)
                finish_time = order.ConstructionInfo.ConstructionFinishTime
            factory.Orders.append(order)
        number -= part
    return finish_time


def order_with_room(game: Game, kind: SceneObjectType, group: list[TroopsOrder], largest: float) -> TroopsOrder | None:
    """Returns the order to which more troops of this type can be added, or None. Usually this is the last order. If the
    player must claim trained troops, it is the first order that is still in training."""
    candidates = group[-1:]
    if player_claims_troops(game):
        pending = [order for order in group if order.PendingCount > 0]
        candidates = pending if kind.TroopsInfo.GroupId == TroopsGroupId.Traps else pending[:1]
    return next((order for order in candidates if order.TypeId == kind.Id and order.TotalCount < largest), None)


def largest_order_to_claim(game: Game, group: int) -> float:
    """Returns how many troops of a group fit into one order if the player must claim trained troops, see
    player_claims_troops(). Buildings with a higher level allow larger orders. The limit for traps is a setting."""
    if group == TroopsGroupId.Traps:
        limit = unit_settings(game).SectorTrapsPackLimit
    else:
        limits = game.data.ConstructionData.TroopsQueueCountLimit
        limit = limits.get(group, 0) if limits else 0
    if not limit:
        raise Refusal(WRONG_TROOPS_COUNT, "Nothing trains such troops yet")
    return limit


def largest_order(game: Game, kind: SceneObjectType) -> float:
    """Returns how many troops of this type fit into one order. If trained troops join the army without a claim, each
    group of troops has a fixed limit, and scouts have their own limit."""
    info = kind.TroopsInfo
    if player_claims_troops(game):
        return largest_order_to_claim(game, info.GroupId)
    is_recon = info.GroupId == TroopsGroupId.Aerospace and info.KindId == TroopsKindId.Recon
    return LARGEST_RECON_ORDER if is_recon else LARGEST_ORDER[info.GroupId]


@action("Troops.UpgradeTroopsTier", TierInput)
def upgrade_tier(game: Game, sent: TierInput) -> TierOutput:
    """Starts to upgrade a tier of troops to its next level. This uses up level-up points."""
    rules = game.configuration.data.TroopsTiersData.TroopsTiers.find(Id=sent.TierId)
    if rules is None:
        raise Refusal(INVALID_TIER, "Invalid tier id specified")
    tier_levels = game.data.TroopsData.TiersLevelInfo
    tier = tier_levels.get(sent.TierId) or TroopsTierObjLevelInfo(ConstructionInfo=ConstructionObjInfo(Level=1))
    work = tier.ConstructionInfo
    if work.ConstructionFinishTime is not None or work.Level >= len(rules.LevelInfos):
        raise Refusal(INVALID_TIER, "The tier can't rise now")
    next_level = rules.LevelInfos[work.Level]
    if level_up_points(game) < next_level.LevelUpPointsRequired:
        raise Refusal(NOT_ENOUGH_LEVEL_UP_POINTS, "Not enough level up points")
    work.ConstructionStartTime = game.now
    work.ConstructionFinishTime = whole_second(work.ConstructionStartTime + next_level.ConstructionSeconds * SECOND_MS)
    add_level_up_points(game, -next_level.LevelUpPointsRequired)
    tier_levels[sent.TierId] = tier
    return TierOutput(TroopsTierLevelInfo=tier)


@action("ClaimTroopsPack", OrderInput)
def claim_troops(game: Game, sent: OrderInput) -> ClaimTroopsOutput:
    """Moves the trained troops of an order to the army. The order stays while it still has troops in training. If it
    has none left, the next order of the queue starts."""
    factory = game.data.TroopsData.TroopsFactory
    order = factory.Orders.find(Id=sent.OrderId)
    if order is None or order.TotalCount == order.PendingCount:
        raise Refusal(OBJECT_NOT_FOUND, "Completed troops not found")
    add_troops(game, order.TypeId, order.TotalCount - order.PendingCount)
    order.TotalCount = order.PendingCount
    if order.TotalCount > 0:
        return ClaimTroopsOutput(ChangedOrder=order)
    return ClaimTroopsOutput(StartedOrder=start_next_order(game, order, game.now))


def tier_points(tier: TroopsTierObjLevelInfo) -> list[int]:
    return [getattr(tier, name) for name in POINTS]


def wanted_distribution(game: Game, sent: TierPointsInput) -> tuple[TroopsTierObjLevelInfo, list[int]]:
    """Returns a tier of troops and how the player wants to distribute its points between attack, defence, speed and
    capacity. Refuses the request if the tier has fewer points."""
    tier = game.data.TroopsData.TiersLevelInfo.get(sent.TierId)
    if tier is None:
        raise Refusal(NO_TIER_POINTS, "There are no unapplied points to distribute")
    wanted = [sent.Attack, sent.Defence, sent.Speed, sent.Capacity]
    if min(wanted) < 0:
        raise Refusal(WRONG_TIER_POINTS, "Wrong points count passed")
    if sum(wanted) > sum(tier_points(tier)) + tier.UnappliedPoints:
        raise Refusal(TOO_MANY_TIER_POINTS, "Cannot distribute more points than there are")
    return tier, wanted


def set_points(tier: TroopsTierObjLevelInfo, wanted: list[int]) -> TierOutput:
    tier.UnappliedPoints += sum(tier_points(tier)) - sum(wanted)
    for name, points in zip(POINTS, wanted):
        setattr(tier, name, points)
    return TierOutput(TroopsTierLevelInfo=tier)


@action("Troops.DistributeUpgradePoints", TierPointsInput)
def distribute_points(game: Game, sent: TierPointsInput) -> TierOutput:
    """Distributes new points of a tier of troops. The player can only add points. Taking them back needs an item and
    another request."""
    tier, wanted = wanted_distribution(game, sent)
    if not tier.UnappliedPoints:
        raise Refusal(NO_TIER_POINTS, "There are no unapplied points to distribute")
    if any(new < old for new, old in zip(wanted, tier_points(tier))):
        raise Refusal(TIER_POINTS_ARE_SET, "Cannot take back points")
    return set_points(tier, wanted)


@action("Troops.RedistributeUpgradePoints", TierPointsInput)
def redistribute_points(game: Game, sent: TierPointsInput) -> TierOutput:
    tier, wanted = wanted_distribution(game, sent)
    take_items(game, REDISTRIBUTION, 1)
    return set_points(tier, wanted)
