"""Mines that close and open again elsewhere: settlements, which last some days, and deposits, which troops empty."""

from __future__ import annotations

from contextlib import contextmanager
from typing import Iterator

from ..army.armies import counts_of, own_capacity, unit_staying_at
from ..army.marches import base_position, is_deposit, load_goods
from ..configuration import amounts, no_resources, resources_of
from ..game import Game
from ..heroes.powers import Effect, Wisdom, wisdom_bonus
from ..mail.chat_rooms import News, announce
from ..mail.mailbox import notify_player
from ..notes import target_id
from ..quests import deeds
from ..records.common import MapPos
from ..records.enums import MessageTypeId
from ..records.player import Unit
from ..records.settings import DynamicMinesConfiguration
from ..records.social import LocationNote, MineNote
from ..sector.bonuses import building_levels, technology_levels
from ..sector.economy import MINED, add_resources
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS, HOUR_MS
from .pattern import free_place

SLOWEST = 100.0  # resources per hour without any technology or bonus


def deposit_rules(game: Game) -> DynamicMinesConfiguration:
    return DynamicMinesConfiguration(game.world["Deposits"])


def mining_speed(game: Game, note: LocationNote) -> float:
    """Returns how many resources the player's troops get from this deposit in an hour."""
    kind = MINED[note.MineInfo.ResourceTypeId]
    crews = sum(amounts(level.DynamicResourceMiningSpeedPerHour)[kind] for _, level in technology_levels(game))
    percent = sum(amounts(level.DynamicResourceMiningSpeedBonusPercent)[kind] for _, level in building_levels(game))
    percent += wisdom_bonus(game, Wisdom.Deposits)
    # An effect whose time is over still counts until end_effects() ends it, because keep_mined_amounts() needs the
    # former speed there.
    effects = game.data.EffectData.EffectItems if game.data.EffectData else ()
    effect_percent = sum(effect.ActiveState.Power or 0 for effect in effects
                         if effect.TypeId == Effect.Deposits and effect.ActiveState)
    return max(crews, SLOWEST) * (1 + percent / 100) * (1 + effect_percent / 100)


@contextmanager
def keep_mined_amounts(game: Game) -> Iterator[None]:
    """Keeps the amounts that the player's troops have mined, while the code in the `with` block changes the mining
    speed. These amounts aren't stored, but calculated from the present speed and the time since `OccupationStartTime`.
    So this function adapts `OccupationStartTime` to the new speed after the block."""
    if deeds.watch_deposits(game):  # Quests need the original time, so update them first.
        game.refresh_client()
    former_speeds = [(note, mining_speed(game, note)) for note in game.locations
                     if is_deposit(note) and note.OccupantUserId == game.user.Id]
    yield
    for note, former_speed in former_speeds:
        mined_ms = game.now - note.OccupationStartTime - deposit_rules(game).MiningDelayHours * HOUR_MS
        note.OccupationStartTime -= int(max(mined_ms, 0) * (former_speed / mining_speed(game, note) - 1))


def possible_load(game: Game, note: LocationNote, unit: Unit) -> float:
    """Returns how many resources this unit can take from the deposit."""
    return float(int(min(own_capacity(game, counts_of(unit.TroopsPayload.Troops)), note.MineInfo.Resources)))


def full_at(game: Game, note: LocationNote, unit: Unit) -> int:
    """Returns when the troops at a deposit can carry no more. The time is rounded up. If it was rounded down, they
    would leave with one unit less."""
    hours = possible_load(game, note, unit) / mining_speed(game, note) + deposit_rules(game).MiningDelayHours
    return note.OccupationStartTime + int(hours * HOUR_MS) + 1


def load_from_deposit(game: Game, note: LocationNote, unit: Unit, time: int) -> None:
    """Loads a unit with the resources that the player's troops have mined at a deposit. When the player calls back only
    some of the troops, the unit that leaves gets a share. For example, if it can carry a third of what all the troops
    can carry, it gets a third."""
    deeds.check_deposit_quests(game)  # while the troops still hold the deposit
    # The troops begin to mine only some time after they have occupied the deposit.
    hours = (time - note.OccupationStartTime) / HOUR_MS - deposit_rules(game).MiningDelayHours
    speed = mining_speed(game, note)
    staying = unit_staying_at(game, unit.TargetUserId)
    capacity = own_capacity(game, counts_of(unit.TroopsPayload.Troops))
    capacity_of_all = capacity
    if staying and staying.UnitId != unit.UnitId:
        capacity_of_all += own_capacity(game, counts_of(staying.TroopsPayload.Troops))
    share = capacity / capacity_of_all if capacity_of_all else 0
    amount = float(int(min(possible_load(game, note, unit), max(hours, 0.0) * speed * share)))
    # The mined amount isn't stored. It is calculated from the time since `OccupationStartTime`. To subtract the load,
    # move this time forward. For example, the troops have mined for 4 hours, and the unit takes half of the amount.
    # Then the time moves forward by 2 hours, and the other half is left.
    note.OccupationStartTime += int(amount / speed * HOUR_MS)
    load = no_resources()
    load[MINED[note.MineInfo.ResourceTypeId]] = amount
    load_goods(unit, load)
    note.MineInfo.Resources -= amount


def resource_of(game: Game, mine: MineNote) -> int:
    return game.configuration.data.MineData.MineTypes.find(TypeId=mine.TypeId).ResourceType


def collected_at(game: Game, note: LocationNote) -> int:
    """Returns when the player last collected the resources of this mine."""
    return game.state.Collected.get(str(note.Id), note.OccupationStartTime)


def expiry_of(mine: MineNote) -> int:
    """Returns when a settlement expires. Deposits don't expire."""
    return mine.TimeFound + int(mine.TimeToLiveDays * DAY_MS)


def is_exhausted(game: Game, note: LocationNote) -> bool:
    """Returns true for an empty deposit and an expired settlement. Both stay on the map until the player's last troops
    have returned from there."""
    mine = note.MineInfo
    return mine.Resources < 1 if is_deposit(note) else expiry_of(mine) <= game.now


def collect_from_mine(game: Game, note: LocationNote, time: int) -> int:
    """Gives the player the resources that a settlement has produced since the last collection, up to a limit. Returns
    their amount. A settlement is a mine that exists for some days, and produces the same amount in each hour."""
    mine = note.MineInfo
    hours = (min(time, expiry_of(mine)) - collected_at(game, note)) / HOUR_MS
    # `ResourceTotal` is what the mine produces in all its `TimeToLiveDays`.
    produced = max(hours, 0.0) * mine.ResourceTotal / mine.TimeToLiveDays / 24
    brought = no_resources()
    brought[MINED[resource_of(game, mine)]] = float(int(min(produced, mine.CollectedResourceLimit)))
    game.state.Collected[str(note.Id)] = time
    if any(brought):
        add_resources(game, brought)
        notify_player(game, MessageTypeId.ResourcesArrived, time, UserIdFrom=target_id(note.Id),
                      Resources=resources_of(brought))
    game.refresh_client()
    return int(sum(brought))


def move_mine(game: Game, note: LocationNote) -> None:
    """Moves a mine to a free position. Deposits are near the player's base. Settlements have different distances from
    it, so a better radar finds more of them."""
    x, y = base_position(game)
    distance = 0 if is_deposit(note) else 2 * (note.Id % 10)
    x, y = free_place(game, (x + distance, y), for_player=False)
    note.MapPos = MapPos(X=x, Y=y)
    note.Revision += 1


def renew_mine(game: Game, note: LocationNote, time: int) -> None:
    """Moves a mine to another position on the map, where it counts as newly found. This happens to expired settlements,
    and to deposits that are empty or that nobody uses. A deposit is full again afterwards. Call this only if nobody
    holds the mine."""
    move_mine(game, note)
    mine = note.MineInfo
    if is_deposit(note):
        mine.Resources = mine.ResourceTotal
        mine.FreeFrom = time
    # Several settlements can move at the same time. The news is about all of them, so it comes only once.
    elif all(each.MineInfo.TimeFound != time for each in game.locations if each.MineInfo and not is_deposit(each)):
        announce(game, News.MinesFound, time)
    mine.TimeFound = time
    game.refresh_client()


def last_return(game: Game, note: LocationNote) -> int:
    """Returns when the player's last troops from this mine are home. The mine can't move before, because their way home
    begins at the mine."""
    ways_home = [unit.StateMovingBack for unit in game.data.WorldData.Units
                 if unit.OwnerUserId == game.user.Id and unit.TargetUserId == target_id(note.Id)
                 and unit.StateMovingBack is not None]
    return max((way.ArrivalTime for way in ways_home), default=0)


@background_event_source
def unused_deposits(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which deposits open again at another position, because they are empty or nobody has occupied
    them for some time. A deposit doesn't move before the player's last troops have come home from it."""
    for note in game.locations:
        if is_deposit(note) and note.MineInfo.FreeFrom is not None:
            is_empty = note.MineInfo.Resources < 1
            wait = 0 if is_empty else int(deposit_rules(game).FreeMineInactivityTimeoutHours * HOUR_MS)
            time = max(note.MineInfo.FreeFrom + wait, last_return(game, note))
            yield time, lambda game, now, note=note: renew_mine(game, note, now)
