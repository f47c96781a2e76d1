"""Requests that call marches back or make them faster."""

from __future__ import annotations

from ..alliance.joint_attacks import update_own_slot
from ..army.armies import counts_of
from ..army.flows import count_caravan
from ..army.homecoming import take_in
from ..army.journeys import start_return
from ..army.marches import go_home
from ..army.robberies import undo_robbery
from ..configuration import no_resources, resources_of
from ..errors import (
    BOOST_FOR_TROOPS_ONLY, CANNOT_USE_ITEM, NOT_MOVING_FORWARD, TOO_LATE_TO_CANCEL, UNIT_NOT_FOUND, Refusal)
from ..game import Game
from ..market.item_boxes import item_type, take_items
from ..market.prices import wait_price
from ..notes import is_player
from ..records.enums import MapObjectTypeId, MarchOrderId
from ..records.player import Unit
from ..records.units import (
    MovementBoostInput, MovementBoostOutput, UnitCancelInput, UnitIdsInput, UnitReturnAllOutput, UnitReturnBoostInput,
    UnitReturnInput, UnitReturnOutput)
from ..sector.economy import add_amounts, charge_player
from ..simulation import add_to_statistic
from ..times import MINUTE_MS, SECOND_MS
from .registry import action, refreshing_action

CALLING_BACK_ITEM = 10000


def find_own_unit(game: Game, unit_id: int) -> Unit:
    unit = game.data.WorldData.Units.find(UnitId=unit_id, OwnerUserId=game.user.Id)
    if unit is None:
        raise Refusal(UNIT_NOT_FOUND, "Unit not found")
    return unit


@refreshing_action("CancelUnit", UnitCancelInput)
def cancel_march(game: Game, sent: UnitCancelInput) -> None:
    """Calls a march back. In its first minute this is free, and later it uses up an item. The way back takes as long as
    the way so far. Troops on their way to a raid location, a monster or the bunker are home at once."""
    unit, now = find_own_unit(game, sent.UnitId), game.now
    forward = unit.StateMovingForward
    if forward is None:
        raise Refusal(NOT_MOVING_FORWARD, "Could cancel moving forward unit only")
    time_so_far = now - forward.DepartureTime
    if sent.BlackMarketItemId is not None:
        if sent.BlackMarketItemId != CALLING_BACK_ITEM:
            raise Refusal(CANNOT_USE_ITEM, "Cannot activate item")
        take_items(game, CALLING_BACK_ITEM, 1)
    elif time_so_far >= MINUTE_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "Cancelation period is over")
    undo_departure(game, unit)
    payload = unit.TroopsPayload
    # True for a march to another player or to a location, such as a mine. Raid locations and monsters have other target
    # types. Troops on their way to these return at once.
    goes_to_others = unit.TargetTypeId == MapObjectTypeId.UserOrLocation and unit.TargetUserId != game.user.Id
    returns_at_once = payload is not None and (not goes_to_others or payload.Order == MarchOrderId.Bunker)
    if returns_at_once:
        game.data.WorldData.Units.remove(unit)
        take_in(game, counts_of(payload.Troops), payload.Order)
    else:
        go_home(unit, now, time_so_far)
    if unit.CooperativeAttackId is not None:
        update_own_slot(game, unit)


def undo_departure(game: Game, unit: Unit) -> None:
    """Undoes what was counted at the departure of a unit, because the player has called the unit back. This concerns
    the statistics, the daily limits for caravans and robberies, and the uses of an effect for more loot."""
    payload = unit.TroopsPayload
    is_to_others = unit.TargetTypeId == MapObjectTypeId.UserOrLocation
    if payload is None:  # The unit is a caravan.
        add_to_statistic(game, "CaravansSent", -1)
        count_caravan(game, unit.TargetUserId, unit.TradingPayload, by=-1)
    elif payload.Order == MarchOrderId.Reinforcement and is_to_others and is_player(unit.TargetUserId):
        add_to_statistic(game, "ReinforcementTroopsSent", -sum(counts_of(payload.Troops).values()))
    else:
        undo_robbery(game, unit)


@action("ReturnAllUnits", UnitIdsInput)
def return_all(game: Game, sent: UnitIdsInput) -> UnitReturnAllOutput:
    """Sends home the units that the request names. They must be units of the player that stay with other players or at
    locations. Refuses the request if there are none."""
    wanted, me = set(sent.UnitIds.raw), game.user.Id
    stationed_units = [unit for unit in game.data.WorldData.Units
                       if unit.UnitId in wanted and unit.OwnerUserId == me and unit.TargetUserId != me
                       and unit.StateInTargetSector is not None and unit.TroopsPayload is not None]
    if not stationed_units:
        raise Refusal(UNIT_NOT_FOUND, "There are no appropriate units to return.")
    for unit in stationed_units:
        start_return(game, unit, game.now)
    return UnitReturnAllOutput(ReturningUnits=stationed_units)


def find_returning_unit(game: Game, sent: UnitReturnInput) -> Unit:
    """Returns the player's unit with the wanted id, which must be on its way home. Positive ids are unique. The client
    gives out negative ids itself, and units with different targets can have the same one. So for a negative id, the
    target of the unit must be the wanted one, too."""
    for unit in game.data.WorldData.Units:
        is_own = unit.OwnerUserId == game.user.Id
        is_wanted = unit.UnitId == sent.UnitId and (sent.UnitId > 0 or unit.TargetUserId == sent.TargetUserId)
        if is_own and is_wanted and unit.StateMovingBack is not None:
            return unit
    raise Refusal(UNIT_NOT_FOUND, "Unit not found or not moving back")


def return_units_instantly(game: Game, units: list[Unit]) -> UnitReturnOutput:
    """Ends the way home of these units at once for gold. The price rises with the remaining time, without an upper
    limit."""
    now, price = game.now, no_resources()
    for unit in units:
        price = add_amounts(price, wait_price(game, unit.StateMovingBack.ArrivalTime, limited=False))
    charge_player(game, price)
    for unit in units:
        unit.StateMovingBack.ArrivalTime = now
    return UnitReturnOutput(Price=resources_of(price), ArrivalTime=now)


@action("UnitReturnInstantly", UnitReturnInput)
def return_instantly(game: Game, sent: UnitReturnInput) -> UnitReturnOutput:
    return return_units_instantly(game, [find_returning_unit(game, sent)])


@action("ReturnAllUnitsInstantly")
def return_all_instantly(game: Game) -> UnitReturnOutput:
    units = [unit for unit in game.data.WorldData.Units
             if unit.OwnerUserId == game.user.Id and unit.StateMovingBack is not None and unit.TargetUserId != 0]
    if not units:
        raise Refusal(UNIT_NOT_FOUND, "There are no appropriate units to return.")
    return return_units_instantly(game, units)


@action("UnitReturnBoost", UnitReturnBoostInput)
def boost_return(game: Game, sent: UnitReturnBoostInput) -> UnitReturnOutput:
    """Shortens the way home of a unit. This uses up items, and each of them saves the same time. Items that shorten
    only the training of troops are refused."""
    unit = find_returning_unit(game, sent)
    boost = item_type(game, sent.BlackMarketItemId).BoostData
    if boost is None or not boost.TimeSeconds:
        raise Refusal(CANNOT_USE_ITEM, "The item is not boost item")
    if boost.ApplicableForTroops:
        raise Refusal(BOOST_FOR_TROOPS_ONLY, "This item is applicable only for troops")
    count = 1 if sent.BlackMarketItemCount is None else sent.BlackMarketItemCount
    if count < 1:
        raise Refusal(CANNOT_USE_ITEM, "At least one is used")
    take_items(game, sent.BlackMarketItemId, count)
    way_home = unit.StateMovingBack
    way_home.ArrivalTime = max(way_home.ArrivalTime - int(boost.TimeSeconds * count * SECOND_MS),
                               game.now)
    return UnitReturnOutput(Price=resources_of(no_resources()), ArrivalTime=way_home.ArrivalTime)


@action("UnitManager.ApplyMovementBoost", MovementBoostInput)
def boost_march(game: Game, sent: MovementBoostInput) -> MovementBoostOutput:
    """Shortens the remaining time of a march by a percentage. This uses up an item. A march that the enemy can't see
    yet also becomes visible earlier."""
    unit = find_own_unit(game, sent.UnitId)
    boost = item_type(game, sent.BoostId).BoostData
    forward = unit.StateMovingForward
    if forward is None or unit.TroopsPayload is None:
        raise Refusal(NOT_MOVING_FORWARD, "Boost can be only applied to army moving forvard")
    if boost is None or not boost.TimeFactor:
        raise Refusal(CANNOT_USE_ITEM, "Item is not boost")
    take_items(game, sent.BoostId, 1)
    now = game.now
    arrival = now + int((forward.ArrivalTime - now) * boost.TimeFactor)  # a part of the remaining time
    if forward.UnveilTime:
        forward.UnveilTime -= forward.ArrivalTime - arrival
    forward.ArrivalTime = arrival
    if unit.CooperativeAttackId is not None:
        update_own_slot(game, unit)
    return MovementBoostOutput(ArrivalTime=forward.ArrivalTime)
