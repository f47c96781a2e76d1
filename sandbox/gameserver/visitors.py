"""What comes of other players' units that reach the player's base."""

from __future__ import annotations

from typing import Any

from . import acquaintances
from .abilities import Ability, power_of, roll
from .armies import (
    Counts, attack_power, capacity, counts_of, defence_power, fallen, to_hospital, together, troops_of, without)
from .configuration import amounts, resources_of
from .economy import MONEY, TITANITE, URANIUM, give
from .game import Game
from .mailbox import add_message
from .marches import go_home, leave, load, set_state
from .powers import Effect, running
from .ranks import learn
from .records.enums import MarchOrderId, MessageTypeId, TargetObjectTypeId
from .records.player import Message, MessageBody, Unit
from .reports import Report, send_report
from .strength import HOME, base_defence, defence_of, walls

ROBBED_SHARE = 0.1


def at_home(game: Game, unit: Unit, time: int) -> None:
    """Another player's unit reaches the base: a caravan, friends, or enemies."""
    me, owner = game.user.Id, unit.OwnerUserId
    if unit.TradingPayload is not None:
        body = MessageBody(TypeId=MessageTypeId.ResourcesArrived, Time=time, UserIdFrom=owner, UserIdTo=me,
                           Resources=unit.TradingPayload.Resources)
        give(game, amounts(unit.TradingPayload.Resources))
        add_message(game, Message(Body=body))
        acquaintances.remember(game, owner, acquaintances.GOT_RESOURCES, None)
        game.data.WorldData.Units.remove(unit)
    elif unit.TroopsPayload.Order == MarchOrderId.Reinforcement:
        body = MessageBody(TypeId=MessageTypeId.ReinforcmentArrived, Time=time, UserIdFrom=owner, UserIdTo=me,
                           Troops=unit.TroopsPayload.Troops)
        add_message(game, Message(Body=body))
        acquaintances.remember(game, owner, acquaintances.GOT_TROOPS, None)
        set_state(unit, "StateInTargetSector", {})
    elif shields := shields_against(game, unit):
        send_report(game, report_at_home(game, unit, time, []) | {"w": 0} | effects_shown(game, shields))
        if unit.TroopsPayload.Order == MarchOrderId.MissileStrike:
            game.data.WorldData.Units.remove(unit)
        else:
            go_home(unit, time)
    elif unit.TroopsPayload.Order == MarchOrderId.Intelligence:
        be_scouted(game, unit, time)
    elif unit.TroopsPayload.Order == MarchOrderId.MissileStrike:
        be_hit(game, unit, time)
    else:
        defend(game, unit, time)


def shields_against(game: Game, unit: Unit) -> list[dict[str, Any]]:
    is_scout = unit.TroopsPayload.Order == MarchOrderId.Intelligence
    return running(game, Effect.Shield, *(Effect.CoverFromScouts,) * is_scout)


def effects_shown(game: Game, effects: list[dict[str, Any]]) -> Report:
    """Those of the player's that have made a difference."""
    light = [{"t": effect["t"], "o": effect["o"], "d": effect["a"]["d"], "v": effect["a"].get("v", 0)}
             for effect in effects]
    return {"df": {str(game.user.Id): light}} if light else {}


def be_scouted(game: Game, unit: Unit, time: int) -> None:
    """The scouts of another player count the troops at home, as far as they see them. An item makes them see more."""
    own = counts_of(game.data.TroopsData.Troops)
    abilities = roll(game, own, (Ability.Invisibility,), unit.UnitId)
    seen, fakes = without(own, some_of(own, abilities, Ability.Invisibility)), running(game, Effect.FakeArmy)
    for fake in fakes:
        seen = {kind: int(number * fake["a"]["v"] / 100) for kind, number in seen.items()}
    send_report(game, report_at_home(game, unit, time, abilities) | effects_shown(game, fakes) | {
        "w": 1, "g": {"i": troops_of(seen).data, "c": game.data.Account.Resources.data}})
    go_home(unit, time)


def be_hit(game: Game, unit: Unit, time: int) -> None:
    """By missiles, which only some of the troops are protected from."""
    own, missiles = counts_of(game.data.TroopsData.Troops), counts_of(unit.TroopsPayload.Troops)
    abilities = roll(game, own, (Ability.MissileProtection,), unit.UnitId)
    lost = fallen(own, defence_of(game, own, HOME), attack_power(game, missiles))
    lost = without(lost, some_of(lost, abilities, Ability.MissileProtection))
    game.data.TroopsData.Troops = troops_of(without(own, lost))
    to_hospital(game, lost, TargetObjectTypeId.Sector, False, True)
    send_report(game, report_at_home(game, unit, time, abilities) | {
        "w": 1, "i": troops_of(own).data, "l": troops_of(lost).data, "n": troops_of(missiles).data,
        "p": troops_of(missiles).data})
    game.data.WorldData.Units.remove(unit)


def some_of(counts: Counts, abilities: list[dict[str, Any]], ability: Ability) -> Counts:
    """Those whom an ability saves, if it works this time."""
    share, troops = power_of(abilities, ability), {kind for each in abilities for kind in each["t"]}
    return {kind: int(number * share) for kind, number in counts.items() if kind in troops}


def report_at_home(game: Game, unit: Unit, time: int, abilities: list[dict[str, Any]]) -> Report:
    """What all reports about others who came to the player's base tell."""
    me = game.user.Id
    report = {"t": time, "s": me, "h": 0, "a": unit.OwnerUserId, "d": me, "o": unit.TroopsPayload.Order,
              "i": {}, "l": {}, "n": {}, "p": {}}
    return report | ({"aa": abilities} if abilities else {})


def defend(game: Game, unit: Unit, time: int) -> None:
    """Whoever isn't in the bunker fights: the player's own troops and his guests."""
    home, me = game.data.TroopsData.Troops, game.user.Id
    guests = [each for each in game.data.WorldData.Units
              if each.OwnerUserId != me and each.TargetUserId == me and each.StateInTargetSector is not None]
    own, attackers = counts_of(home), counts_of(unit.TroopsPayload.Troops)
    friends = together(*(counts_of(each.TroopsPayload.Troops) for each in guests))
    abilities = roll(game, own, (Ability.StrongerWalls,), unit.UnitId)
    power = attack_power(game, attackers)
    own_power = defence_of(game, own, HOME) + defence_power(game, friends) + base_defence(game)
    own_power *= 1 + walls(game) / 100 * (1 + power_of(abilities, Ability.StrongerWalls))
    lost, attackers_lost = fallen(own, own_power, power), fallen(attackers, power, own_power)
    game.data.TroopsData.Troops = troops_of(without(own, lost))
    unit.TroopsPayload.Troops = troops_of(without(attackers, attackers_lost))
    for each in guests:
        counts = counts_of(each.TroopsPayload.Troops)
        each.TroopsPayload.Troops = troops_of(without(counts, fallen(counts, own_power, power)))
        if not counts_of(each.TroopsPayload.Troops):
            game.data.WorldData.Units.remove(each)
    to_hospital(game, lost, TargetObjectTypeId.Sector, False, True)
    loot = [0.0] * 9
    if power > own_power:
        held, room = amounts(game.data.Account.Resources), capacity(game, counts_of(unit.TroopsPayload.Troops)) / 3
        for kind in (MONEY, URANIUM, TITANITE):
            loot[kind] = float(int(min(max(held[kind], 0.0) * ROBBED_SHARE, room)))
        give(game, [-amount for amount in loot])
        load(unit, loot)
    send_report(game, report_at_home(game, unit, time, abilities) | {
        "w": int(power > own_power), "i": troops_of(own).data, "l": troops_of(lost).data,
        "n": troops_of(attackers).data, "p": troops_of(attackers_lost).data,
        "b": {"s": 0, "r": resources_of(loot).data}} | learn(game, own, attackers_lost, False))
    acquaintances.remember(game, unit.OwnerUserId, acquaintances.ATTACKED_BY, power <= own_power)
    leave(game, unit, time)
