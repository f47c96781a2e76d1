"""Handles the arrival of other players' units at the player's base."""

from __future__ import annotations

from random import Random
from typing import Any

from ..alliance.joint_attacks import update_slot_of_member
from ..configuration import amounts, level_of, no_resources, resources_of
from ..game import Game
from ..heroes.powers import Effect, running_effects
from ..mail.mailbox import notify_player
from ..map.holdings import attacked_building, defend_building, place_in_report
from ..players import acquaintances
from ..records.battles import (
    SUCCESS, BattleResult, IntelligenceResult, LightEffectItem, RobberyResult, SpecialAbilityBattleInfo)
from ..records.belongings import UserGeneralInfo
from ..records.common import Resources
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId, SceneLayer, TargetObjectTypeId, TroopsKindId
from ..records.player import EffectItem, Troops, Unit
from ..sector.bonuses import in_progress
from ..sector.economy import MONEY, TITANITE, URANIUM, add_resources
from ..times import DAY_MS
from .abilities import Ability, ability_power, roll_abilities, saved_by_ability
from .armies import (
    Counts, attack_power, capacity, copy_of_troops, counts_of, counts_without, defence_power, guests_at_base,
    losses_in_battle, record_losses, total_counts, troops_of, troops_of_kind)
from .flows import caravan_worth, record_exchange
from .marches import go_home, load_goods, send_survivors_home, stay_at_target
from .ranks import gain_battle_experience
from .reports import in_report, send_report
from .strength import (
    HOME, advantage, base_defence, base_defence_bonus, defence_of, defending_generals, strength_of_scouts)

ROBBED_SHARE = 0.1  # Robbers take at most this share of each resource.
MOST_BROKEN = 3  # An attack breaks at most so many buildings.


def receive_visitor(game: Game, unit: Unit, time: int) -> None:
    """Handles the arrival of another player's unit at the player's base or at one of the player's buildings on the map.
    It can be a caravan, reinforcements or enemies. A shield stops enemies."""
    if unit.TradingPayload is not None:
        receive_caravan(game, unit, time)
    elif unit.TroopsPayload.Order == MarchOrderId.Reinforcement:
        receive_reinforcements(game, unit, time)
    elif shields := shields_against(game, unit):
        send_report(game, report_at_home(game, unit, time, abilities=[], AttackerWon=False,
                                         DefenderEffectsByUserId=effects_shown(game, shields),
                                         ExternalSlotResult=place_in_report(attacked_building(game, unit))))
        if unit.TroopsPayload.Order == MarchOrderId.MissileStrike:
            game.data.WorldData.Units.remove(unit)  # Missiles are used up in any case.
        else:
            go_home(unit, time)
    elif unit.TargetExternalSlotId is not None:
        defend_building(game, unit, time)
    elif unit.TroopsPayload.Order == MarchOrderId.Intelligence:
        receive_scouts(game, unit, time)
    elif unit.TroopsPayload.Order == MarchOrderId.MissileStrike:
        receive_missiles(game, unit, time)
    else:
        defend_base(game, unit, time)


def receive_caravan(game: Game, unit: Unit, time: int) -> None:
    """Gives the player the resources from another player's caravan, and removes the caravan from the map."""
    owner = unit.OwnerUserId
    add_resources(game, amounts(unit.TradingPayload.Resources))
    notify_player(game, MessageTypeId.ResourcesArrived, time, UserIdFrom=owner,
                  Resources=unit.TradingPayload.Resources)
    record_exchange(game, owner, caravan_worth(unit.TradingPayload))
    acquaintances.record_interaction(game, owner, acquaintances.GOT_RESOURCES)
    game.data.WorldData.Units.remove(unit)


def receive_reinforcements(game: Game, unit: Unit, time: int) -> None:
    """Lets another player's troops stay at the player's base. They help to defend it, or wait for a joint attack."""
    owner, is_joint = unit.OwnerUserId, unit.CooperativeAttackId is not None
    kind = MessageTypeId.CooperativeAttackIsArrivedToSlot if is_joint else MessageTypeId.ReinforcementArrived
    notify_player(game, kind, time, UserIdFrom=owner, Troops=copy_of_troops(unit.TroopsPayload.Troops))
    acquaintances.record_interaction(game, owner, acquaintances.GOT_TROOPS)
    stay_at_target(game, unit)


def shields_against(game: Game, unit: Unit) -> list[EffectItem]:
    """Returns the player's effects that stop this unit."""
    if unit.TroopsPayload.Order == MarchOrderId.Intelligence:
        return running_effects(game, Effect.Shield, Effect.CoverFromScouts)
    return running_effects(game, Effect.Shield)


def effects_shown(game: Game, effects: list[EffectItem]) -> dict[int, list[LightEffectItem]] | None:
    """Returns the player's effects for a report, or None if there were none."""
    light = [LightEffectItem(TypeId=effect.TypeId, OwnerUserId=effect.OwnerUserId, Until=effect.ActiveState.Until,
                             Power=effect.ActiveState.Power or 0) for effect in effects]
    return {game.user.Id: light} if light else None


def receive_scouts(game: Game, unit: Unit, time: int) -> None:
    """Lets another player's scouts look at the player's base. If the player's own scouts at home are stronger, the
    other scouts all fall and see nothing, and nobody attacks the player for a day. If they aren't, the other scouts see
    the troops and resources. An ability hides some of the troops, and effects make the scouts report wrong numbers."""
    own_troops = counts_of(game.data.TroopsData.Troops)
    enemy_scouts = unit.TroopsPayload.Troops
    own_scouts = troops_of_kind(game, own_troops, TroopsKindId.Recon)
    is_repelled = strength_of_scouts(game, own_scouts) > sum(counts_of(enemy_scouts).values())
    if is_repelled:
        report = report_at_home(game, unit, time, abilities=[], AttackerWon=False, TroopsInitial=troops_of(own_scouts),
                                OpponentTroopsInitial=enemy_scouts, OpponentTroopsLosses=enemy_scouts)
        send_report(game, report)
        acquaintances.record_interaction(game, unit.OwnerUserId, acquaintances.SCOUTED_BY, report)
        if game.state.Neighbours is not None:
            game.state.Neighbours.Attacked = time + DAY_MS
        return game.data.WorldData.Units.remove(unit)
    abilities = roll_abilities(game, own_troops, (Ability.Invisibility,), unit.UnitId)
    seen = counts_without(own_troops, saved_by_ability(own_troops, abilities, Ability.Invisibility))
    fakes = running_effects(game, Effect.FakeArmy)
    for fake in fakes:
        seen = {kind: int(number * fake.ActiveState.Power / 100) for kind, number in seen.items()}
    found = IntelligenceResult(Troops=troops_of(seen), Resources=Resources(dict(game.data.Account.Resources.data)))
    report = report_at_home(game, unit, time, abilities, AttackerWon=True, IntelligenceResult=found,
                            TroopsInitial=troops_of(own_scouts), DefenderEffectsByUserId=effects_shown(game, fakes))
    send_report(game, report)
    acquaintances.record_interaction(game, unit.OwnerUserId, acquaintances.SCOUTED_BY, report)
    go_home(unit, time)


def receive_missiles(game: Game, unit: Unit, time: int) -> None:
    """Lets another player's missiles hit the player's base. They kill troops and break buildings. An ability can save
    some of the troops."""
    own_troops = counts_of(game.data.TroopsData.Troops)
    missiles = counts_of(unit.TroopsPayload.Troops)
    abilities = roll_abilities(game, own_troops, (Ability.MissileProtection,), unit.UnitId)
    lost = losses_in_battle(own_troops, defence_of(game, own_troops, HOME), attack_power(game, missiles))
    lost = counts_without(lost, saved_by_ability(lost, abilities, Ability.MissileProtection))
    game.data.TroopsData.Troops = troops_of(counts_without(own_troops, lost))
    record_losses(game, lost, TargetObjectTypeId.Sector, attacking=False, against_player=True)
    game.data.WorldData.LastMissileStrikeDate = time
    break_buildings(game, unit)
    send_report(game, report_at_home(
        game, unit, time, abilities, AttackerWon=True, TroopsInitial=troops_of(own_troops),
        TroopsLosses=troops_of(lost), OpponentTroopsInitial=troops_of(missiles),
        OpponentTroopsLosses=troops_of(missiles)))
    game.data.WorldData.Units.remove(unit)


def break_buildings(game: Game, unit: Unit) -> None:
    """Breaks some random defensive buildings of the base, which the player has to repair. The id of the attacking unit
    is the seed, so the same attack always breaks the same buildings."""
    types = game.configuration.types
    standing = [building for building in game.data.Sector.SectorScene.SceneObjects
                if types[building.TypeId].BuildingInfo.CanBeBroken and not building.BuildingInfo.Broken
                and building.GraphicsInfo.Layer == SceneLayer.Default and level_of(building)
                and not in_progress(building)]
    for building in Random(unit.UnitId).sample(standing, min(len(standing), MOST_BROKEN)):
        building.BuildingInfo.Broken = True


def report_at_home(game: Game, unit: Unit, time: int, abilities: list[SpecialAbilityBattleInfo],
                   **members: Any) -> BattleResult:
    """Returns a report about a visitor to the player's base. By default, nobody has lost troops. `members` are the
    members of the report that differ from this."""
    me = game.user.Id
    return BattleResult(**{
        "Time": time, "SectorUserId": me, "SectorTypeId": int(MapObjectTypeId.UserOrLocation),
        "AttackerUserId": unit.OwnerUserId, "DefenderUserId": me,
        "AttackerTroopsOrder": unit.TroopsPayload.Order, "TroopsInitial": Troops(), "TroopsLosses": Troops(),
        "OpponentTroopsInitial": Troops(), "OpponentTroopsLosses": Troops(), "OwnSpecialAbilities": abilities or None,
        **members})


def remove_fallen_guests(game: Game, guests: Unit, defenders_power: float, attackers_power: float) -> Counts:
    """Removes the fallen troops of another player who has helped to defend the player's base, and returns them. The two
    numbers are the strength of all defenders and that of the attackers."""
    counts = counts_of(guests.TroopsPayload.Troops)
    lost = losses_in_battle(counts, defenders_power, attackers_power)
    guests.TroopsPayload.Troops = troops_of(counts_without(counts, lost))
    if not counts_of(guests.TroopsPayload.Troops):
        game.data.WorldData.Units.remove(guests)
    if guests.CooperativeAttackId is not None:
        update_slot_of_member(game, guests)
    return lost


def rob_base(game: Game, unit: Unit, time: int) -> list[float]:
    """Lets attackers take a part of the player's money, uranium and titanite. Each of these resources can fill at most
    a third of the room for loot. Returns the loot."""
    loot = no_resources()
    resources = amounts(game.data.Account.Resources)
    robbed_kinds = MONEY, URANIUM, TITANITE
    room_for_each = capacity(game, counts_of(unit.TroopsPayload.Troops)) / len(robbed_kinds)
    for kind in robbed_kinds:
        loot[kind] = float(int(min(max(resources[kind], 0.0) * ROBBED_SHARE, room_for_each)))
    add_resources(game, [-amount for amount in loot])
    load_goods(unit, loot)
    game.data.WorldData.LastSectorRobberyDate = time
    return loot


def power_of_defenders(game: Game, own_troops: Counts, friends: Counts, generals: list[UserGeneralInfo],
                       abilities: list[SpecialAbilityBattleInfo]) -> float:
    """Returns the strength of all defenders of the player's base: the player's troops, the troops of other players, and
    the base itself. Generals make the player's troops stronger. The bonus of the base makes all defenders stronger. An
    ability can raise this bonus and the strength of the base."""
    scene = HOME._replace(advantage=advantage(game, generals[0] if generals else None, other=None))
    stronger_walls = 1 + ability_power(abilities, Ability.StrongerWalls)
    power = defence_of(game, own_troops, scene) + defence_power(game, friends) + base_defence(game) * stronger_walls
    return power * (1 + base_defence_bonus(game) / 100 * stronger_walls)


def defend_base(game: Game, unit: Unit, time: int) -> None:
    """Lets the player's troops at the base and other players' reinforcements fight against attackers. Buildings and
    traps help the defenders. Troops in the bunker don't take part. If the attackers win, they rob the player and break
    buildings. The survivors of the attackers go home."""
    home, guests = game.data.TroopsData.Troops, guests_at_base(game)
    own_troops, attackers = counts_of(home), counts_of(unit.TroopsPayload.Troops)
    friends = total_counts(*(counts_of(each.TroopsPayload.Troops) for each in guests))
    abilities = roll_abilities(game, own_troops, (Ability.StrongerWalls,), unit.UnitId)
    attackers_power = attack_power(game, attackers)
    generals = defending_generals(game)
    defenders_power = power_of_defenders(game, own_troops, friends, generals, abilities)
    attackers_win = attackers_power > defenders_power
    lost = losses_in_battle(own_troops, defenders_power, attackers_power)
    attackers_lost = losses_in_battle(attackers, attackers_power, defenders_power)
    game.data.TroopsData.Troops = troops_of(counts_without(own_troops, lost))
    unit.TroopsPayload.Troops = troops_of(counts_without(attackers, attackers_lost))
    friends_lost = total_counts(
        *(remove_fallen_guests(game, each, defenders_power, attackers_power) for each in guests))
    record_losses(game, lost, TargetObjectTypeId.Sector, attacking=False, against_player=True)
    loot = no_resources()
    if attackers_win:
        loot = rob_base(game, unit, time)
        break_buildings(game, unit)
    report = report_at_home(
        game, unit, time, abilities, AttackerWon=attackers_win, TroopsInitial=troops_of(own_troops),
        TroopsLosses=troops_of(lost), OpponentTroopsInitial=troops_of(attackers),
        OpponentTroopsLosses=troops_of(attackers_lost),
        FriendlyTroopsInitial=troops_of(total_counts(own_troops, friends)),
        FriendlyTroopsLosses=troops_of(total_counts(lost, friends_lost)),
        RobberyResult=RobberyResult(Status=SUCCESS, Resources=resources_of(loot)),
        GeneralsInitial=in_report(generals), DefenderElement=generals[0].Element if generals else None)
    gain_battle_experience(game, report, own_troops, attackers_lost, attacks=False)
    send_report(game, report)
    acquaintances.record_interaction(game, unit.OwnerUserId, acquaintances.ATTACKED_BY, report)
    send_survivors_home(game, unit, time)
