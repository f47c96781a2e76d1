"""Missiles, which lie in a storage of their own. The number of strikes in a day is limited."""

from __future__ import annotations

from typing import Any

from ..errors import ROBBERY_LIMIT_REACHED, WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..notes import is_location, is_player, location_note, user_note
from ..players import others
from ..records.battles import BattleResult
from ..records.enums import TroopsGroupId
from ..records.player import Troops, Unit
from ..times import HOUR_MS
from .armies import attack_power, counts_of, defence_power, losses_in_battle, require_troops, take_from, troops_of


def is_missile(game: Game, kind: int) -> bool:
    return game.configuration.types[kind].TroopsInfo.GroupId == TroopsGroupId.Missile


def is_hidden(game: Game, kind: int) -> bool:
    """Returns true if nobody learns who has fired this missile."""
    return bool(game.configuration.types[kind].TroopsInfo.MissileInfo.get("s"))


def store_missiles(game: Game, kind: int, number: int) -> None:
    """Adds missiles to the storage."""
    storage = game.data.TroopsData.MissileStorage or Troops(CountByType={})
    storage.CountByType[kind] = storage.CountByType.get(kind, 0) + number
    game.data.TroopsData.MissileStorage = storage


def take_missiles(game: Game, missiles: Troops | None) -> None:
    """Takes missiles from the storage for a strike."""
    wanted, storage = counts_of(missiles), game.data.TroopsData.MissileStorage
    if not wanted:
        raise Refusal(WRONG_TROOPS_COUNT, "Troops should be set")
    require_troops(storage, wanted)
    use_up_strike(game)
    take_from(storage, wanted)


def use_up_strike(game: Game) -> None:
    """The player can fire only a limited number of missile strikes, and gets the used ones back one by one, every few
    hours. Lowers the number of strikes that are left. Refuses the request if there is none."""
    world, limit = game.data.WorldData, game.configuration.data.KnownUsersData.MissileStrikesLimit
    strikes = world.MissileStrikesCounter
    next_date = world.NextAvailableMissileStrikeDate
    if strikes < 1:
        if next_date is not None:
            # The client has no error code for the limit of missile strikes, so this is the code for robberies.
            raise Refusal(ROBBERY_LIMIT_REACHED, "Missile strikes limit reached")
        strikes = limit  # The counter is also 0 if the player has never fired a missile. Then all strikes are left.
    world.MissileStrikesCounter = min(strikes - 1, limit)
    world.NextAvailableMissileStrikeDate = next_date or game.now + strike_pause_ms(game)


def give_strike_back(game: Game) -> None:
    """Gives the player one more missile strike, which happens every few hours until the player has all of them."""
    world, limit = game.data.WorldData, game.configuration.data.KnownUsersData.MissileStrikesLimit
    strikes = world.MissileStrikesCounter + 1
    next_date = (world.NextAvailableMissileStrikeDate or game.now) + strike_pause_ms(game)
    world.MissileStrikesCounter = min(strikes, limit)
    world.NextAvailableMissileStrikeDate = next_date if strikes < limit else None


def strike_pause_ms(game: Game) -> int:
    return int(game.configuration.data.KnownUsersData.MissileCountUpdateHours * HOUR_MS)


def strike_with_missiles(game: Game, unit: Unit, time: int) -> BattleResult:
    """Lets the player's missiles hit a player or a location, and returns the report. The missiles kill some of the
    troops at the target, and are used up."""
    target, missiles = unit.TargetUserId, counts_of(unit.TroopsPayload.Troops)
    place: Any = location_note(game, target) if is_location(target) else user_note(game, target)
    enemy = others.defenders(game, place)
    defence = defence_power(game, enemy) or 1  # With a defence of 0, even missiles without power would kill all.
    lost = losses_in_battle(enemy, defence, attack_power(game, missiles))
    game.data.WorldData.Units.remove(unit)
    if is_player(target):
        place.LastMissileStrikeDate = time
        place.Revision += 1
    report = BattleResult(
        Time=time, SectorUserId=target, SectorTypeId=unit.TargetTypeId, AttackerUserId=game.user.Id,
        DefenderUserId=target, AttackerWon=True, AttackerTroopsOrder=unit.TroopsPayload.Order,
        TroopsInitial=troops_of(missiles), TroopsLosses=troops_of(missiles), OpponentTroopsInitial=troops_of(enemy),
        OpponentTroopsLosses=troops_of(lost),
        HiddenMissileAttack=all(is_hidden(game, kind) for kind in missiles))
    others.record_fallen_defenders(game, report)
    return report
