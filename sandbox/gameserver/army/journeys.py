"""The player's units from their departure until their return."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..mail.mailbox import notify_player
from ..map.deposits import collect_from_mine, expiry_of, full_at, last_return, load_from_deposit, renew_mine
from ..notes import is_location, location_note, target_id
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId
from ..records.player import Troops, TroopsPayload, Unit
from ..records.social import LocationNote
from ..timed_events import TimedEvent, background_event_source, event_source
from . import encounters
from .armies import add_to, bunker_unit, copy_of_troops, counts_of, take_from, unit_staying_at
from .marches import go_home, is_deposit, set_occupant, set_state, stay_at_target, travel_time


def reach_target(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of a unit at its target. A unit of the player can also have the player's own base as its
    target. There it waits for a joint attack, joins the troops in the bunker, or guards a building on the map. The
    client computes these arrivals itself, so it needs no data from the server. resolve_arrival() handles all other
    arrivals and sends the client the whole state."""
    is_own_base = unit.TargetUserId == game.user.Id and unit.TargetTypeId == MapObjectTypeId.UserOrLocation
    if unit.OwnerUserId != game.user.Id or not is_own_base:
        return encounters.resolve_arrival(game, unit, time)
    if unit.TroopsPayload.Order != MarchOrderId.Bunker:
        return stay_at_target(game, unit)
    unit_in_bunker = bunker_unit(game)
    if unit_in_bunker is None:
        return set_state(unit, "StateInTargetSector", {})
    add_to(unit_in_bunker.TroopsPayload.Troops, counts_of(unit.TroopsPayload.Troops))
    game.data.WorldData.Units.remove(unit)


def start_return(game: Game, unit: Unit, time: int) -> None:
    """Starts the way home of a unit that stayed somewhere. If the player holds this location and has no other unit
    there, the location becomes free."""
    way_back_ms = travel_time(game, counts_of(unit.TroopsPayload.Troops), unit.TargetUserId, MarchOrderId.Return,
                              unit.TargetTypeId, slot=unit.TargetExternalSlotId)
    location = location_note(game, unit.TargetUserId)
    is_own = location is not None and location.OccupantUserId == game.user.Id
    # Troops that leave a deposit take the mined resources along. If the player has called them back
    # (`StatePendingDepartureBack`), recall_stationed_troops() has already loaded the resources.
    if is_own and is_deposit(location) and unit.StatePendingDepartureBack is None:
        load_from_deposit(game, location, unit, time)
    go_home(unit, time, way_back_ms)
    if is_own and unit_staying_at(game, unit.TargetUserId) is None:
        set_occupant(location, owner=None, time=time)
    game.refresh_client()


def end_reinforcements(game: Game, former_ally: int, time: int) -> None:
    """Sends home the reinforcements that the player and `former_ally` have sent to each other, because they are no
    longer in the same alliance. Troops for joint attacks aren't reinforcements, so they stay."""
    me = game.user.Id
    for unit in game.data.WorldData.Units:
        is_between_them = {unit.OwnerUserId, unit.TargetUserId} == {me, former_ally}
        is_help = unit.TroopsPayload is not None and unit.TroopsPayload.Order == MarchOrderId.Reinforcement
        is_for_joint_attack = unit.CooperativeAttackId is not None
        if not is_between_them or not is_help or is_for_joint_attack or unit.StateMovingBack is not None:
            continue
        if unit.StateMovingForward is not None:  # The way back takes as long as the way so far.
            go_home(unit, time, time - unit.StateMovingForward.DepartureTime)
        elif unit.OwnerUserId == me:
            notify_player(game, MessageTypeId.ReturnNonAllianceReinforcements, time, UserIdFrom=former_ally)
            start_return(game, unit, time)
        else:
            troops = counts_of(unit.TroopsPayload.Troops)
            go_home(unit, time, travel_time(game, troops, former_ally, MarchOrderId.Return))
        game.refresh_client()


@event_source
def loaded_units(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the player's troops leave a deposit. They leave when they can't carry more, or when the
    deposit is empty."""
    for unit in game.data.WorldData.Units:
        is_at_location = unit.StateInTargetSector is not None and is_location(unit.TargetUserId)
        if unit.OwnerUserId != game.user.Id or not is_at_location:
            continue
        location = location_note(game, unit.TargetUserId)
        if location and is_deposit(location) and location.OccupantUserId == game.user.Id:
            yield full_at(game, location, unit), lambda game, now, unit=unit: start_return(game, unit, now)


@background_event_source
def expired_settlements(game: Game) -> Iterator[TimedEvent]:
    """A settlement is a mine that isn't a deposit, and it exists only for a limited time. Yields the times at which
    settlements expire. If a player holds an expired settlement, it becomes free. A free settlement then moves to
    another position. It doesn't move before the player's last troops have come home from it, because the map shows
    their way from the old position."""
    for location in game.locations:
        if not location.MineInfo or is_deposit(location):
            continue
        expiry = expiry_of(location.MineInfo)
        if location.OccupantUserId:
            yield expiry, lambda game, now, location=location: close_mine(game, location, now)
        else:
            yield (max(expiry, last_return(game, location)),
                   lambda game, now, location=location: renew_mine(game, location, now))


def close_mine(game: Game, location: LocationNote, time: int) -> None:
    """Ends the occupation of a settlement that has expired. If the player holds it, the player gets the resources that
    it has produced, and the player's troops return."""
    if location.OccupantUserId == game.user.Id:
        collect_from_mine(game, location, time)
    if garrison := unit_staying_at(game, target_id(location.Id)):
        notify_player(game, MessageTypeId.TroopsSentBack, time, UserIdFrom=0,  # No player has sent the troops back.
                      Troops=copy_of_troops(garrison.TroopsPayload.Troops))
        start_return(game, garrison, time)
    set_occupant(location, owner=None, time=time)


def split_off(game: Game, unit: Unit, leaving: TroopsPayload) -> None:
    """Removes leaving troops and generals from a unit that stays somewhere. Removes the unit if nobody is left."""
    payload = unit.TroopsPayload
    if payload.Troops is None:
        payload.Troops = Troops()
    take_from(payload.Troops, counts_of(leaving.Troops))
    if leaving.GeneralsSquad:  # The generals of a unit leave together.
        payload.GeneralsSquad = None
    if not counts_of(payload.Troops) and not payload.GeneralsSquad:
        game.data.WorldData.Units.remove(unit)
