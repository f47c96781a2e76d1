"""The player's units from their departure until they are home again."""

from __future__ import annotations

from typing import Iterator

from . import encounters
from .armies import add_to, bunker_unit, counts_of, stay_at, take_from
from .configuration import amounts
from .deposits import dig, full_at
from .economy import give
from .external import time_to_place
from .game import Game
from .marches import go_home, is_deposit, location_note, occupy, set_state, travel_time
from .records.enums import MapObjectTypeId, MarchOrderId
from .records.player import Troops, TroopsPayload, Unit
from .times import DAY_MS
from .works import Work, source


def reach_target(game: Game, unit: Unit, time: int) -> None:
    """The client knows by itself what comes of a way to the player's own bunker, joint attack or place outside."""
    me = game.user.Id
    if unit.OwnerUserId != me or unit.TargetUserId != me or unit.TargetTypeId != MapObjectTypeId.UserOrLocation:
        return encounters.arrive(game, unit, time)
    is_hiding = unit.TroopsPayload.Order == MarchOrderId.Bunker
    host = bunker_unit(game) if is_hiding else stay_at(game, me, unit.CooperativeAttackId, unit.TargetExternalSlotId)
    if host is None:
        return set_state(unit, "StateInTargetSector", {})
    add_to(host.TroopsPayload.Troops, counts_of(unit.TroopsPayload.Troops))
    game.data.WorldData.Units.remove(unit)


def come_home(game: Game, unit: Unit, time: int) -> None:
    game.data.WorldData.Units.remove(unit)
    if unit.OwnerUserId != game.user.Id:
        return
    if unit.TroopsPayload is not None:
        add_to(game.data.TroopsData.Troops, counts_of(unit.TroopsPayload.Troops))
    # A caravan that was called back still has its goods.
    give(game, amounts((unit.TroopsPayload or unit.TradingPayload).Resources))


def set_out(game: Game, unit: Unit, time: int) -> None:
    """Leaves the place where it stayed. Whoever was the last there gives it up."""
    length = travel_time(game, counts_of(unit.TroopsPayload.Troops), unit.TargetUserId, unit.TargetTypeId,
                         MarchOrderId.Return)
    note = location_note(game, unit.TargetUserId)
    is_own = note is not None and note.OccupantUserId == game.user.Id
    if is_own and is_deposit(note):
        dig(game, note, unit, time)
    go_home(unit, time, length)
    if is_own and stay_at(game, unit.TargetUserId) is None:
        occupy(note, None, time)
    game.raise_revision()


@source
def loaded(game: Game) -> Iterator[Work]:
    """Who can carry no more, or has emptied a deposit, leaves it."""
    for unit in game.data.WorldData.Units:
        if unit.OwnerUserId != game.user.Id or unit.StateInTargetSector is None or unit.TargetUserId >= 0:
            continue
        note = location_note(game, unit.TargetUserId)
        if note and is_deposit(note) and note.OccupantUserId == game.user.Id:
            yield full_at(game, note, unit), lambda game, now, unit=unit: set_out(game, unit, now)


def leave_place(game: Game, slot: int) -> None:
    """Outside, as the player takes his building away. Who is still on his way there is back at once."""
    me = game.user.Id
    for unit in list(game.data.WorldData.Units):
        if (unit.OwnerUserId, unit.TargetUserId, unit.TargetExternalSlotId) != (me, me, slot):
            continue
        if unit.StateInTargetSector is not None:
            go_home(unit, game.data.NormalizationTime, time_to_place(game))
        else:
            come_home(game, unit, game.data.NormalizationTime)


def split_off(game: Game, unit: Unit, leaving: TroopsPayload) -> None:
    """All or some of those who stay somewhere leave."""
    payload = unit.TroopsPayload
    if payload.Troops is None:
        payload.Troops = Troops()
    take_from(payload.Troops, counts_of(leaving.Troops))
    if leaving.GeneralsSquad:
        payload.GeneralsSquad = None
    if not counts_of(payload.Troops) and not payload.GeneralsSquad:
        game.data.WorldData.Units.remove(unit)


def change_robberies(game: Game, by: int) -> bool:
    """There are so many in a day; each comes back when its part of the day is over. False when none is left: who goes
    all the same brings nothing home."""
    world, now = game.data.WorldData, game.data.NormalizationTime
    limit = game.configuration.data.KnownUsersData.UserRobberyLimit
    left = world.RobberyCounter
    if by < 0 and left < 1:
        if world.NextAvailableRobberyDate is not None:
            return False
        left = limit
    left += by
    next_date = world.NextAvailableRobberyDate
    if left >= limit:
        next_date = None
    elif next_date is None or next_date <= now:
        next_date = (next_date or now) + DAY_MS // limit
    world.RobberyCounter, world.NextAvailableRobberyDate = min(left, limit), next_date
    return True
