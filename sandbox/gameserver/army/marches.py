"""The targets of units and the time that they need to get there."""

from __future__ import annotations

from math import hypot
from typing import Any

from ..configuration import amounts, resources_of
from ..game import Game
from ..mail.mailbox import notify_player
from ..notes import is_location, location_note, user_note
from ..records.belongings import GeneralsSquad
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId
from ..records.login import UnitSettings
from ..records.player import Unit, UnitStateMoving
from ..records.raids import RaidLocation
from ..records.social import LocationNote
from ..sector.economy import add_amounts
from ..times import HOUR_MS, MINUTE_MS, SECOND_MS, TICKS_PER_MS
from .armies import Counts, add_to, copy_of_troops, counts_of, unit_staying_at
from .robberies import undo_robbery
from .speed import speed_of

LONGEST_MS, LONGEST_FAST_MS = 24 * HOUR_MS, HOUR_MS  # the longest time of a usual march and of a fast one
# Beginners shouldn't wait long. So up to FAST_RAID_LEVEL, the march to the first raid location of each level takes only
# FAST_RAID_MS.
FAST_RAID_LEVEL, FAST_RAID_MS = 5, 10 * SECOND_MS
MISSILE_MS = 3 * MINUTE_MS  # the time that missiles take to any target
# Marches with these orders are faster if their target is a friend, see is_friend().
VISITS = (MarchOrderId.Return, MarchOrderId.Reinforcement)
# The orders of troops that turn back if their target becomes an ally.
ATTACKS = (MarchOrderId.Attack, MarchOrderId.Robbery, MarchOrderId.Occupation, MarchOrderId.Intelligence)
ALLY = 0  # the `State` of members of the player's clan who have accepted their invitation

Place = tuple[int, int]


def raid_location(game: Game, location_id: int) -> RaidLocation | None:
    return game.data.RaidData.Locations.find(Id=location_id) if game.data.RaidData else None


def base_position(game: Game) -> Place:
    return game.data.MapPos.X, game.data.MapPos.Y


def place_of(game: Game, target: int, kind: int = MapObjectTypeId.UserOrLocation,
             slot: int | None = None) -> Place | None:
    """Returns the position of a target on the map, or None if there is no such target. `kind` is the type of the
    target, and `slot` the id of a player's building on the map."""
    if kind == MapObjectTypeId.RaidLocation:
        location = raid_location(game, target)
        place = location and location.MapPos
    elif kind == MapObjectTypeId.GeneralMonster:
        monster = game.data.MonstersData.Monsters.find(Id=target)
        place = monster and monster.Position
    elif target == game.user.Id:
        return base_position(game)
    else:
        found: Any = location_note(game, target) if is_location(target) else user_note(game, target)
        if slot is not None:
            found = found and found.ExternalSlots.find(SlotId=slot)
        place = found and found.MapPos
    return (place.X, place.Y) if place else None


def is_friend(game: Game, user_id: int) -> bool:
    """Returns true for friends, allies of the player's clan and members of the player's alliance."""
    clan, own_alliance_id = game.data.ClanData, game.data.AllianceData.AllianceId
    other_player = user_note(game, user_id)
    return (user_id in game.data.KnownUsersData.FriendUserIds.raw
            or (clan is not None and clan.Members.find(UserId=user_id, State=ALLY) is not None)
            or (own_alliance_id is not None and other_player is not None
                and other_player.AllianceId == own_alliance_id))


def unit_settings(game: Game) -> UnitSettings:
    return game.settings("us:", UnitSettings)


def travel_time(game: Game, counts: Counts, target: int, order: int,
                target_type: int = MapObjectTypeId.UserOrLocation, *, from_bunker: bool = False,
                least_speed: float = 0, slot: int | None = None) -> int:
    """Returns how many milliseconds a march takes from the player's base to a target. Missiles always take the same
    time. The first raid at each low level is very short, so that beginners needn't wait. An ability can give the army a
    minimum speed (`least_speed`)."""
    if order == MarchOrderId.MissileStrike:
        return MISSILE_MS
    is_raid = target_type == MapObjectTypeId.RaidLocation
    is_first_raid = is_raid and game.data.RaidData.MaxWonLevel < raid_location(game, target).Level <= FAST_RAID_LEVEL
    if is_first_raid:
        return FAST_RAID_MS
    is_fast = is_raid or is_location(target) or (order in VISITS and is_friend(game, target))
    speed = max(speed_of(game, counts, unit_settings(game)), least_speed)
    return way_time(game, base_position(game), place_of(game, target, target_type, slot), speed, is_fast, from_bunker)


def caravan_time(game: Game, speed: float, target: int) -> int:
    """Returns how many milliseconds a caravan takes from the player's base to another player."""
    return way_time(game, base_position(game), place_of(game, target), speed, is_friend(game, target))


def way_time(game: Game, start: Place, end: Place, speed: float, is_fast: bool,
             from_bunker: bool = False) -> int:
    """Returns how many milliseconds a march takes between two positions. The client computes the same time. Marches to
    friends, locations and raid locations take less time (`is_fast`). A march takes at least a minute, and at most
    LONGEST_MS, or LONGEST_FAST_MS with `is_fast`. Troops from the bunker take longer, because they must leave it first.
    Exception: a march that was shortened to the longest time doesn't get this extra time."""
    factor = float(game.setting("unit_speed_coefficient:") or 1)
    time = hypot(end[0] - start[0], end[1] - start[1]) / (factor * speed) * MINUTE_MS
    reaches_limit = time > LONGEST_MS
    time = min(time, LONGEST_MS)
    if is_fast:
        boost = unit_settings(game).FastMovingBoost
        time = time / boost if boost else 0
        reaches_limit = reaches_limit or time > LONGEST_FAST_MS
        time = min(time, LONGEST_FAST_MS)
    time = max(time, MINUTE_MS)
    if from_bunker and not reaches_limit:
        time += game.configuration.data.BunkerUnitTime // TICKS_PER_MS
    return int(time + 0.5)


def moving_state(departure: int, duration: int) -> UnitStateMoving:
    return UnitStateMoving(DepartureTime=departure, ArrivalTime=departure + duration,
                           OriginalTravelTime=duration * TICKS_PER_MS)


STATES = ("StateMovingForward", "StateMovingBack", "StateInTargetSector", "StatePendingArrival",
          "StatePendingDepartureBack", "StateCancelling", "StateCancellationFailed")


def set_state(unit: Unit, name: str, value: Any) -> None:
    """Changes the state of a unit. A unit has only one state at a time."""
    for other in STATES:
        setattr(unit, other, None)
    setattr(unit, name, value)


def go_home(unit: Unit, departure: int, duration: int | None = None) -> None:
    """Starts the way home of a unit. `duration` is how long it takes, in milliseconds. By default, this is as long as
    the way to the target."""
    former = unit.StateMovingForward or unit.StateMovingBack
    forward = unit.StateMovingForward
    back = moving_state(departure, duration if duration is not None else former.OriginalTravelTime // TICKS_PER_MS)
    # If the unit turns back before it has arrived, it has to go only a part of the way. The client shows how far the
    # unit is on the whole way, so it needs the time for the whole way.
    if forward is not None and departure < forward.ArrivalTime:
        back.OriginalTravelTime = forward.OriginalTravelTime
    set_state(unit, "StateMovingBack", back)


def turn_back_attacks(game: Game, new_allies: set[int]) -> None:
    """Sends home the troops with which the player and new allies attack or scout each other. `new_allies` contains the
    user ids of the allies. The target can be a base or an occupied mine. Missiles can't turn back. The player gets a
    message for each own unit, and gets back the robberies of these units."""
    for unit in game.data.WorldData.Units:
        is_attack = unit.TroopsPayload is not None and unit.TroopsPayload.Order in ATTACKS
        is_to_player_or_location = unit.TargetTypeId == MapObjectTypeId.UserOrLocation
        if unit.StateMovingForward is None or not is_attack or not is_to_player_or_location:
            continue
        location = location_note(game, unit.TargetUserId)
        opponents = {unit.OwnerUserId, location.OccupantUserId if location else unit.TargetUserId}
        if game.user.Id in opponents and opponents & new_allies:
            go_home(unit, game.now, game.now - unit.StateMovingForward.DepartureTime)  # as long as the way so far
            if unit.OwnerUserId == game.user.Id:
                undo_robbery(game, unit)
                notify_player(game, MessageTypeId.TroopsSentBack, game.now, UserIdFrom=(opponents & new_allies).pop(),
                              Troops=copy_of_troops(unit.TroopsPayload.Troops))
    game.refresh_client()


def new_unit(game: Game, owner: int, target: int, **members: object) -> Unit:
    """Creates a unit whose target is a player or a location, and returns it. `members` are further fields of its
    record. For any other target, such as a monster, they must include `TargetTypeId`. As in the client, a unit whose
    target is the player's own base has a negative id."""
    world = game.data.WorldData
    world.LastUnitId += 1
    number = -world.LastUnitId if target == game.user.Id else world.LastUnitId
    members = {"TargetTypeId": MapObjectTypeId.UserOrLocation} | members
    unit = Unit(UnitId=number, OwnerUserId=owner, TargetUserId=target, **members)
    world.Units.append(unit)
    return unit


def stay_at_target(game: Game, unit: Unit) -> None:
    """Lets a unit stay at its target. If its owner already has a unit there, the two units become one."""
    unit_there = unit_staying_at(game, unit.TargetUserId, unit.CooperativeAttackId, unit.TargetExternalSlotId,
                                 unit.OwnerUserId)
    if unit_there is None:
        return set_state(unit, "StateInTargetSector", {})
    add_to(unit_there.TroopsPayload.Troops, counts_of(unit.TroopsPayload.Troops))
    squads = [each.TroopsPayload.GeneralsSquad for each in (unit_there, unit) if each.TroopsPayload.GeneralsSquad]
    general_ids = [general_id for squad in squads for general_id in squad.GeneralIds.raw]
    unit_there.TroopsPayload.GeneralsSquad = GeneralsSquad(GeneralIds=general_ids) if squads else None
    game.data.WorldData.Units.remove(unit)


def send_survivors_home(game: Game, unit: Unit, time: int) -> None:
    """Sends a unit home after a battle, or removes it if nobody is left. Generals always survive."""
    payload = unit.TroopsPayload
    has_support = any(counts_of(each.Troops) for each in payload.SupportTroops)
    if counts_of(payload.Troops) or payload.GeneralsSquad or has_support:
        go_home(unit, time)
    else:
        game.data.WorldData.Units.remove(unit)


def load_goods(unit: Unit, loot: list[float]) -> None:
    """Adds loot to the goods of a unit."""
    unit.TroopsPayload.Resources = resources_of(add_amounts(amounts(unit.TroopsPayload.Resources), loot))


def is_deposit(location: LocationNote) -> bool:
    """Returns true for a mine with a limited amount of resources."""
    return location.MineInfo is not None and location.MineInfo.Resources is not None


def set_occupant(location: LocationNote, owner: int | None, time: int) -> None:
    """Changes the owner of a mine. None gives it up."""
    location.OccupantUserId = owner
    location.OccupationStartTime = None if owner is None else time
    location.Revision += 1
    if is_deposit(location):
        location.MineInfo.FreeFrom = time if owner is None else None
