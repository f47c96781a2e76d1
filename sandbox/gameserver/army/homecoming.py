"""Troops that reach the player's base. They join its defence or hide in the bunker."""

from __future__ import annotations

from ..configuration import amounts
from ..game import Game
from ..heroes.powers import Effect, running_effects
from ..mail.mailbox import report_later
from ..map.external_buildings import travel_time_to_slot
from ..notes import location_note, target_id
from ..quests import deeds
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId
from ..records.player import MessageBody, TroopsPayload, Unit
from ..sector.economy import add_resources
from .armies import Counts, add_to, bunker_unit, counts_of, power_by_kind, troops_of
from .limits import bunker_power, troops_in_bunker
from .marches import go_home, is_deposit, new_unit


def take_in(game: Game, counts: Counts, order: int | None = None) -> None:
    """Adds troops to the base. An effect can send them to the bunker. Troops that have just left the bunker stay out of
    it."""
    if order != MarchOrderId.Bunker and running_effects(game, Effect.HideTroops):
        hide_in_bunker(game, counts)
    else:
        add_to(game.data.TroopsData.Troops, counts)


def take_in_trained(game: Game, kind: int, number: int) -> None:
    """Adds newly trained troops to the army at the base. Some buildings send a percentage of the new troops to the
    bunker instead. Each group of troops, such as infantry, has its own percentage. While the effect HideTroops is
    active, all new troops go to the bunker."""
    group = game.configuration.types[kind].TroopsInfo.GroupId
    percent = game.data.ConstructionData.TroopsMoveToBunkerPercentage.get(group, 0.0)
    hiding = number if running_effects(game, Effect.HideTroops) else round(percent / 100 * number)
    if hiding:
        hide_in_bunker(game, {kind: hiding})
    if number > hiding:
        add_to(game.data.TroopsData.Troops, {kind: number - hiding})


def hide_in_bunker(game: Game, counts: Counts) -> None:
    """Moves as many of these troops to the bunker as it has room for. The others join the army at the base."""
    fitting = fitting_in_bunker(game, counts)
    add_to(game.data.TroopsData.Troops, {kind: number - fitting[kind] for kind, number in counts.items()
                                         if number > fitting[kind]})
    hiding = {kind: number for kind, number in fitting.items() if number}
    bunker = bunker_unit(game)
    if bunker is not None:
        add_to(bunker.TroopsPayload.Troops, hiding)
    elif hiding:  # The troops in the bunker are a unit that stays at the player's own base.
        new_unit(game, game.user.Id, game.user.Id, StateInTargetSector={}, TroopsPayload=TroopsPayload(
            Order=MarchOrderId.Bunker, RobResources=False, Troops=troops_of(hiding)))


def fitting_in_bunker(game: Game, counts: Counts) -> Counts:
    """Returns how many troops of each type still fit into the bunker. The power of a soldier is the room that the
    soldier needs. Types that come first in `counts` have priority."""
    room, fitting = bunker_power(game), dict(counts)
    if room is None:  # The bunker has no limit.
        return fitting
    free_room = room - sum(power_by_kind(game, {kind: 1}) * number
                           for kind, number in troops_in_bunker(game).items())
    for kind, number in counts.items():
        power = power_by_kind(game, {kind: 1})
        if power * number >= free_room:
            fitting[kind] = min(int(free_room / power), number) if free_room > 0 else 0
        free_room -= power * fitting[kind]
    return fitting


def come_home(game: Game, unit: Unit, time: int) -> None:
    """Ends the way home of a unit. The unit of another player is only removed from the map. If the unit belongs to the
    player, its troops join the army, and the player gets its goods. For goods from a deposit, the player also gets a
    message. If the unit comes from a dead monster, the monster is removed too."""
    game.data.WorldData.Units.remove(unit)
    if unit.OwnerUserId != game.user.Id:
        return
    if unit.TargetTypeId == MapObjectTypeId.GeneralMonster:
        remove_dead_monster(game, unit.TargetUserId)
    if unit.TroopsPayload is not None:
        take_in(game, counts_of(unit.TroopsPayload.Troops), unit.TroopsPayload.Order)
        if unit.TroopsPayload.Screws:
            deeds.collect_screws(game, unit.TroopsPayload.Screws)
    # Troops bring their loot home. A caravan that was called back brings its goods back.
    goods = (unit.TroopsPayload or unit.TradingPayload).Resources
    add_resources(game, amounts(goods))
    location = location_note(game, unit.TargetUserId)
    if location and is_deposit(location) and any(amounts(goods)):  # The unit has mined these resources.
        deeds.count_mined_resources(game, sum(amounts(goods)))
        report_later(game, MessageBody(TypeId=MessageTypeId.DynamicMineResourcesArrived, Time=time,
                                       UserIdFrom=target_id(location.Id), UserIdTo=game.user.Id, Resources=goods))


def send_troops_home_from_slot(game: Game, slot: int) -> bool:
    """Sends the player's troops home from a slot whose building the player takes off the map. Troops that haven't
    reached the slot yet are home at once. Returns true if there were any troops."""
    me = game.user.Id
    units = [unit for unit in game.data.WorldData.Units
             if (unit.OwnerUserId, unit.TargetUserId, unit.TargetExternalSlotId) == (me, me, slot)]
    for unit in units:
        if unit.StateInTargetSector is not None:
            go_home(unit, game.now, travel_time_to_slot(game))
        else:
            come_home(game, unit, game.now)
    return bool(units)


def remove_dead_monster(game: Game, monster_id: int) -> None:
    """Removes a dead monster, unless another general is still on the way to it or back. The client needs the monster's
    position to show this march."""
    monsters, units = game.data.MonstersData.Monsters, game.data.WorldData.Units
    monster = monsters.find(Id=monster_id)
    is_needed = any(unit.TargetTypeId == MapObjectTypeId.GeneralMonster and unit.TargetUserId == monster_id
                    for unit in units)
    if monster and monster.HpLeft <= 0 and not is_needed:
        monsters.remove(monster)
        game.refresh_client()
