"""The player's units from their departure until their return."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..mail.mailbox import notify_player
from ..map.deposits import bring_in, expiry_of, full_at, last_return, load_from_deposit, renew_mine
from ..notes import location_note, target_id
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId
from ..records.player import Troops, TroopsPayload, Unit
from ..records.social import LocationNote
from ..timed_events import TimedEvent, background_event_source, event_source
from . import encounters
from .armies import add_to, bunker_unit, copy_of_troops, counts_of, take_from, unit_staying_at
from .marches import go_home, is_deposit, occupy, set_state, stay_at_target, travel_time


def reach_target(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of a unit at its target. The client computes arrivals at the player's own bunker, joint
    attack or building itself."""
    me = game.user.Id
    if unit.OwnerUserId != me or unit.TargetUserId != me or unit.TargetTypeId != MapObjectTypeId.UserOrLocation:
        return encounters.resolve_arrival(game, unit, time)
    if unit.TroopsPayload.Order != MarchOrderId.Bunker:
        return stay_at_target(game, unit)
    host = bunker_unit(game)
    if host is None:
        return set_state(unit, "StateInTargetSector", {})
    add_to(host.TroopsPayload.Troops, counts_of(unit.TroopsPayload.Troops))
    game.data.WorldData.Units.remove(unit)


def start_return(game: Game, unit: Unit, time: int) -> None:
    """Starts the way home of a unit that stayed somewhere. The player gives up a mine when the last unit leaves it."""
    length = travel_time(game, counts_of(unit.TroopsPayload.Troops), unit.TargetUserId, unit.TargetTypeId,
                         MarchOrderId.Return, slot=unit.TargetExternalSlotId)
    note = location_note(game, unit.TargetUserId)
    is_own = note is not None and note.OccupantUserId == game.user.Id
    if is_own and is_deposit(note) and unit.StatePendingDepartureBack is None:
        load_from_deposit(game, note, unit, time)
    go_home(unit, time, length)
    if is_own and unit_staying_at(game, unit.TargetUserId) is None:
        occupy(note, None, time)
    game.refresh_client()


def end_reinforcements(game: Game, member: int, time: int) -> None:
    """Sends reinforcements home that the player and a former ally have sent each other."""
    me = game.user.Id
    for unit in game.data.WorldData.Units:
        is_between_them = {unit.OwnerUserId, unit.TargetUserId} == {me, member}
        is_help = unit.TroopsPayload is not None and unit.TroopsPayload.Order == MarchOrderId.Reinforcement
        is_for_joint_attack = unit.CooperativeAttackId is not None
        if not is_between_them or not is_help or is_for_joint_attack or unit.StateMovingBack is not None:
            continue
        if unit.StateMovingForward is not None:
            go_home(unit, time, time - unit.StateMovingForward.DepartureTime)
        elif unit.OwnerUserId == me:
            notify_player(game, MessageTypeId.ReturnNonAllianceReinforcements, time, UserIdFrom=member)
            start_return(game, unit, time)
        else:
            go_home(unit, time, travel_time(game, counts_of(unit.TroopsPayload.Troops), member, 0, MarchOrderId.Return))
        game.refresh_client()


@event_source
def loaded_units(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which troops leave a deposit, because they can't carry more or the deposit is empty."""
    for unit in game.data.WorldData.Units:
        if unit.OwnerUserId != game.user.Id or unit.StateInTargetSector is None or unit.TargetUserId >= 0:
            continue
        note = location_note(game, unit.TargetUserId)
        if note and is_deposit(note) and note.OccupantUserId == game.user.Id:
            yield full_at(game, note, unit), lambda game, now, unit=unit: start_return(game, unit, now)


@background_event_source
def expired_settlements(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which settlements close, and at which they open somewhere else. A settlement is a mine that
    isn't a deposit."""
    for note in game.locations:
        if note.MineInfo and not is_deposit(note):
            end, is_held = expiry_of(note.MineInfo), note.OccupantUserId
            yield (end if is_held else max(end, last_return(game, note)),
                   lambda game, now, note=note, close=close_mine if is_held else renew_mine: close(game, note, now))


def close_mine(game: Game, note: LocationNote, time: int) -> None:
    """Closes a mine. A player who holds it gets the resources that it has produced, and the troops return."""
    if note.OccupantUserId == game.user.Id:
        bring_in(game, note, time)
    if garrison := unit_staying_at(game, target_id(note.Id)):
        notify_player(game, MessageTypeId.TroopsSentBack, time, UserIdFrom=0,
               Troops=copy_of_troops(garrison.TroopsPayload.Troops))
        start_return(game, garrison, time)
    occupy(note, None, time)


def split_off(game: Game, unit: Unit, leaving: TroopsPayload) -> None:
    """Removes leaving troops from a unit that stays somewhere. Removes the unit if nobody is left."""
    payload = unit.TroopsPayload
    if payload.Troops is None:
        payload.Troops = Troops()
    take_from(payload.Troops, counts_of(leaving.Troops))
    if leaving.GeneralsSquad:
        payload.GeneralsSquad = None
    if not counts_of(payload.Troops) and not payload.GeneralsSquad:
        game.data.WorldData.Units.remove(unit)
