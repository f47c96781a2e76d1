"""Moving the player's base."""

from __future__ import annotations

from ..alliance.joint_attacks import update_own_slot
from ..army.homecoming import send_troops_home_from_slot
from ..errors import MOVED_LATELY, MOVED_LATELY_EXACTLY, MOVES_ALREADY, PLACE_IS_TAKEN, Refusal
from ..game import Game
from ..mail.mailbox import notify_player
from ..map.deposits import move_mine
from ..map.external_buildings import all_buildings, store_building
from ..map.pattern import free_place, is_for_players, position_near_base, taken_positions
from ..market.item_boxes import take_items
from ..notes import target_id
from ..records.answers import TeleportOutput
from ..records.common import MapPos
from ..records.enums import MapObjectTypeId, MapStateId, MessageTypeId
from ..records.settings import SectorTeleportationSettings
from ..records.units import TeleportInput, TeleportV2Input
from ..times import DAY_MS
from .map import MAP_SIZE
from .registry import refreshing_action

ITEM_FOR_CHOSEN_POSITION, ITEM_FOR_RANDOM_POSITION = 1700, 1701
FARTHEST_JUMP = 40  # the distance of a random move
LAST_RANDOM_MOVE, LAST_MOVE = "r", "l"  # fields of the player's `MapData`


@refreshing_action("Teleport", TeleportInput)
def teleport(game: Game, sent: TeleportInput) -> TeleportOutput:
    """Moves the player's base near another player, to a chosen position or to a random one."""
    return move_base(game, sent.IsRandom, sent.KnownTargetMapPos, is_exact=False)


@refreshing_action("SectorTeleportationManagerV2.Teleport", TeleportV2Input)
def teleport_exactly(game: Game, sent: TeleportV2Input) -> TeleportOutput:
    return move_base(game, sent.IsRandom, sent.TargetPos, is_exact=True)


def move_base(game: Game, is_random: bool, wanted: MapPos | None, is_exact: bool) -> TeleportOutput:
    """Moves the player's base to the wanted position on the map or to a random one, which uses up an item. With the
    older of the client's two requests, the base gets the nearest free position, and none of the player's units may be
    on its way to a target. With the newer one (`is_exact`), the base gets exactly the wanted position, and the player's
    buildings on the map go into storage."""
    data = game.data
    if not is_exact and any(unit.OwnerUserId == game.user.Id and unit.StateMovingForward is not None
                            for unit in data.WorldData.Units):
        raise Refusal(MOVES_ALREADY, "User has own units moving forward")
    refuse_if_moved_lately(game, is_random, is_exact)
    if is_random:
        x, y = free_place(game, random_position(game), for_player=True)
    elif wanted is None:
        raise Refusal(PLACE_IS_TAKEN, "Target position is required")
    else:
        x, y = free_position_at(game, (wanted.X, wanted.Y), is_exact)
    take_items(game, ITEM_FOR_RANDOM_POSITION if is_random else ITEM_FOR_CHOSEN_POSITION, 1)
    if is_exact:
        store_all_buildings(game)
    former_position = data.MapPos
    data.MapPos = MapPos(X=x, Y=y)
    notify_player(game, MessageTypeId.TeleportationSucceeded, game.now,
                  FromMapPos=former_position, ToMapPos=data.MapPos)
    # The client shows the base as moving until it gets these values.
    data.MapStateId = MapStateId.Active
    data.ChangingToMapPos = None
    data.MapData = (data.MapData or {}) | {LAST_RANDOM_MOVE if is_random else LAST_MOVE: game.now}
    bring_targets_near(game)
    for unit in data.WorldData.Units:  # Joint attacks show the travel time from the base.
        update_own_slot(game, unit)
    return TeleportOutput(NewMapPos=data.MapPos)


def bring_targets_near(game: Game) -> None:
    """Moves raid locations, monsters and mines near the player's base. Mines that the player holds stay where they are,
    and so do the targets of marches."""
    data = game.data
    targets = {(unit.TargetTypeId, unit.TargetUserId) for unit in data.WorldData.Units}
    for location in data.RaidData.Locations if data.RaidData else ():
        if not location.Closed and (MapObjectTypeId.RaidLocation, location.Id) not in targets:
            location.MapPos = position_near_base(game)
    for monster in data.MonstersData.Monsters if data.MonstersData else ():
        if (MapObjectTypeId.GeneralMonster, monster.Id) not in targets:
            monster.Position = position_near_base(game)
    for note in game.locations:
        is_own = note.OccupantUserId == game.user.Id
        if note.MineInfo and not is_own and (MapObjectTypeId.UserOrLocation, target_id(note.Id)) not in targets:
            move_mine(game, note)


def store_all_buildings(game: Game) -> None:
    """Puts the player's buildings on the map into storage, and sends the troops in them home."""
    for building in all_buildings(game):
        if building.SlotId is not None:
            send_troops_home_from_slot(game, building.SlotId)
            store_building(game, building)


def random_position(game: Game) -> tuple[int, int]:
    """Returns a position some way from the player's base, but not at the edge of the map. The revision of the player's
    state serves as the random number, because it differs at each move."""
    revision, position = game.data.Revision, game.data.MapPos
    jump = 7 * revision % FARTHEST_JUMP
    x = position.X + (jump if revision & 1 else -jump)
    y = position.Y + (FARTHEST_JUMP - jump if revision & 2 else jump - FARTHEST_JUMP)
    farthest = MAP_SIZE["v"] - FARTHEST_JUMP  # leaves space for mines around the base
    return min(max(x, -farthest), farthest), min(max(y, -farthest), farthest)


def free_position_at(game: Game, wanted: tuple[int, int], is_exact: bool) -> tuple[int, int]:
    """Returns the wanted position if it is free. Otherwise returns the nearest free one, or refuses the request if
    `is_exact` is true."""
    # Some positions on the map are for mines and monsters. The newer of the client's two requests (`is_exact`) can move
    # a base there too, but the older one can't.
    if wanted not in taken_positions(game) and (is_exact or is_for_players(*wanted)):
        return wanted
    if is_exact:
        raise Refusal(PLACE_IS_TAKEN, "Target position is not free")
    return free_place(game, wanted, for_player=True)


def refuse_if_moved_lately(game: Game, is_random: bool, is_exact: bool) -> None:
    """Refuses to move the player's base if it was moved in this way only some days ago."""
    settings = game.settings("st:", SectorTeleportationSettings)
    last_move = (game.data.MapData or {}).get(LAST_RANDOM_MOVE if is_random else LAST_MOVE)
    delay_days = settings.RandomTeleportationDelayDays if is_random else settings.RegularTeleportationDelayDays
    if delay_days and last_move is not None and game.now - last_move <= delay_days * DAY_MS:
        raise Refusal(MOVED_LATELY_EXACTLY if is_exact else MOVED_LATELY, "Teleportation delay period is not over")
