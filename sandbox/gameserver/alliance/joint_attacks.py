"""Joint attacks, to which several members of an alliance send troops."""

from __future__ import annotations

from typing import Iterable, Iterator

from ..army.abilities import Ability, abilities_in_attack, ability_power, hide_sudden_attack, roll_abilities
from ..army.armies import (
    Counts, attack_power, copy_of_troops, counts_of, defence_power, total_counts, troops_of, unit_staying_at, upkeep)
from ..army.limits import army_limit, check_army_size, limit_or_none
from ..army.marches import go_home, moving_state, set_state, travel_time
from ..army.strength import Scene, attack_of, defence_of, scene_of
from ..errors import ATTACK_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.powers import drop_shield
from ..mail.mailbox import notify_player
from ..notes import is_player, location_note, target_id, user_note
from ..players.others import base_troops
from ..quests.deeds import asks_for_joint_attack, open_conditions
from ..records.attacks import AllianceCooperativeAttack, CooperativeAttackSlot, SlotTroopsInfo, UserCooperativeAttack
from ..records.configuration import TechnologyLevelInfo
from ..records.enums import AllianceMemberRankId, MapObjectTypeId, MarchOrderId, MessageTypeId, ObjectTypeId
from ..records.player import EffectItem, SupportGeneralsSquad, SupportTroops, TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from ..sector.bonuses import technology_levels
from ..timed_events import TimedEvent, background_event_source
from ..times import MINUTE_MS, TICKS_PER_MS
from .alliances import Permission, has_permission, own_alliance
from .flags import id_of_own_city

# The client has two types for a joint attack: `UserCooperativeAttack` if the player leads the attack, and
# `AllianceCooperativeAttack` if another member of the alliance leads it.
JointAttack = UserCooperativeAttack | AllianceCooperativeAttack

LESSON_MINUTES = 15  # The player has this much time to decide whether to take part.
MARCH_OF_MEMBERS_MS = 5 * MINUTE_MS  # the march time shown for another member's attack until the player joins it
CALL = "Let's attack: {0}!"


def upkeep_limit(game: Game) -> float:
    """Returns the highest upkeep that all troops of a joint attack of the player can have together. Technologies raise
    it."""
    return limit_by(level for _, level in technology_levels(game))


def limit_by(levels: Iterable[TechnologyLevelInfo]) -> float:
    return float(sum(level.ArmySizeLimitBonus.CooperativeAttackLimit for level in levels if level.ArmySizeLimitBonus))


def upkeep_limit_of(game: Game, leader: UserNote) -> float:
    """The troops in a joint attack have an upkeep per hour. Returns the highest total upkeep that is allowed in an
    attack that the player `leader` leads. Technologies of the leader raise this limit. The server doesn't know which
    technologies other players have. So it assumes that they have researched each technology as far as their player
    level allows."""
    rules, highest_levels = game.configuration, []
    for kind in rules.types.values():
        highest_level = None
        for number, level in enumerate(kind.TechnologyInfo.LevelInfos if kind.TechnologyInfo else (), 1):
            price = rules.saleable_level(kind.Id, number)
            if price and price.RequiredUserLevel <= leader.Level:
                highest_level = level
        if highest_level is not None:
            highest_levels.append(highest_level)
    return limit_by(highest_levels)


def own_attacks(game: Game) -> list[UserCooperativeAttack]:
    attack_data = game.data.WorldData.CooperativeAttackData
    return list(attack_data.Attacks) if attack_data else []


def alliance_attacks(game: Game) -> list[AllianceCooperativeAttack]:
    """Returns the joint attacks that other members of the alliance lead."""
    return [AllianceCooperativeAttack(attack) for attack in game.state.JointAttacks]


def find_own_attack(game: Game, attack_id: int) -> UserCooperativeAttack:
    for attack in own_attacks(game):
        if attack.Id == attack_id:
            return attack
    raise Refusal(ATTACK_NOT_FOUND, "Cannot find attack")


def find_attack(game: Game, initiator: int, attack_id: int) -> JointAttack:
    if initiator == game.user.Id:
        return find_own_attack(game, attack_id)
    for attack in alliance_attacks(game):
        if (attack.InitiatorUserId, attack.AttackId) == (initiator, attack_id):
            return attack
    raise Refusal(ATTACK_NOT_FOUND, "Cannot find attack")


def troops_info(game: Game, army: Counts) -> SlotTroopsInfo:
    """Returns what members see of another player's troops in a joint attack. The upkeep is a negative number."""
    return SlotTroopsInfo(AttackPower=float(round(attack_power(game, army))),
                          DefencePower=float(round(defence_power(game, army))),
                          MoneyConsumption=-upkeep(game, army))


def own_troops_info(game: Game, own_units: list[Unit]) -> SlotTroopsInfo:
    """Returns what members see of the player's own troops in a joint attack: their strength, their upkeep as a negative
    number, when they arrive, and the element of their first general (rock, paper or scissors). `own_units` has the
    player's units in the attack."""
    army = total_counts(*(counts_of(unit.TroopsPayload.Troops) for unit in own_units))
    generals = [general for unit in own_units for general in scene_of(game, unit).generals]
    scene = Scene(generals=tuple(generals))
    info = SlotTroopsInfo(AttackPower=float(round(attack_of(game, army, scene))),
                          DefencePower=float(round(defence_of(game, army, scene))),
                          MoneyConsumption=-upkeep(game, army))
    if generals:
        info.Element = generals[0].Element
    arrivals = [unit.StateMovingForward.ArrivalTime for unit in own_units if unit.StateMovingForward is not None]
    if arrivals:
        info.ArrivalTime = max(arrivals)
    return info


def update_shown_troops(game: Game, attack: JointAttack, own_units: list[Unit]) -> None:
    """Updates what members see of the player's troops in a joint attack, and how long its march to the target takes.
    This depends on the player's slowest troops."""
    attack.Slots.find(UserId=game.user.Id).TroopsInfo = own_troops_info(game, own_units)
    army = total_counts(*(counts_of(unit.TroopsPayload.Troops) for unit in own_units))
    target = attack.TargetSectorId
    attack.MovingToTargetTime = travel_time(game, army, target, order_for(game, target)) * TICKS_PER_MS


def free_slot(attack: JointAttack) -> CooperativeAttackSlot | None:
    """Returns the first opened slot without troops, or None."""
    return next((slot for slot in attack.Slots if slot.OpenerId is not None and slot.UserId is None), None)


def may_start_attack(game: Game, ally: int) -> bool:
    """Returns true if another member's rank allows them to start joint attacks."""
    member = own_alliance(game).AllianceData.MembershipData.Members.find(UserId=ally)
    return member is not None and has_permission(game, own_alliance(game), Permission.JointAttacks, ally, member.RankId)


def plan_joint_attack(game: Game, leader: UserNote, target: LocationNote, minutes: int) -> None:
    """Lets another member of the alliance, `leader`, plan a joint attack on a location. The attack departs after
    `minutes`. The attack has one more open slot than usual, so that the player can take part."""
    rules = game.configuration.data.CooperativeAttackData
    slots = slots_for(leader.Id, opened=rules.MinOpenedSlotsByDefault + 1, number=rules.MaxOpenedSlots)
    slots[0].UserId, slots[0].TroopsInfo = leader.Id, troops_info(game, base_troops(game, leader))
    attack_id = game.data.Revision  # refresh_client() below raises the revision, so each attack gets another id.
    game.state.JointAttacks.append(AllianceCooperativeAttack(
        InitiatorUserId=leader.Id, AttackId=attack_id, TargetSectorId=target_id(target.Id), Slots=slots,
        MaxConsumption=upkeep_limit_of(game, leader), DepartureTime=game.now + minutes * MINUTE_MS,
        MovingToTargetTime=MARCH_OF_MEMBERS_MS * TICKS_PER_MS, Comment=game.translated(CALL).format(target.Name)).data)
    game.refresh_client()


def slots_for(opener: int, opened: int, number: int) -> list[CooperativeAttackSlot]:
    return [CooperativeAttackSlot(OpenerId=opener) if each < opened else CooperativeAttackSlot()
            for each in range(number)]


def enemy_places(game: Game) -> list[LocationNote]:
    """Returns the locations that the player's alliance can attack: towers that it doesn't hold, or else the cities of
    other alliances. Only an alliance with a city can attack cities."""
    own_alliance_id = game.data.AllianceData.AllianceId
    towers = [location for location in game.locations
              if location.TowerInfo and location.OccupantAllianceId != own_alliance_id]
    if towers or not id_of_own_city(game):
        return towers
    return [location for location in game.locations
            if location.CityInfo and location.CityInfo.AllianceId != own_alliance_id]


def ease_of_attack(location: LocationNote) -> tuple[bool, int]:
    """Returns a sort key that is highest for the location that is easiest to take: free, and of a low level."""
    is_free = location.OccupantAllianceId is None and location.CityInfo is None
    return is_free, -(location.TowerInfo or location.CityInfo).Level


@background_event_source
def joint_attack_lessons(game: Game) -> Iterator[TimedEvent]:
    """If a quest asks the player to take part in a joint attack, lets another member plan one now. Nothing happens if
    the player's rank is too low for joint attacks, if another member has already planned an attack, or if the player
    already takes part in one."""
    own_alliance_id, me = game.data.AllianceData.AllianceId, game.user.Id
    # Trainees can't take part in joint attacks. A higher number is a lower rank.
    is_trainee = (game.data.AllianceData.RankId or AllianceMemberRankId.Trainee) >= AllianceMemberRankId.Trainee
    if own_alliance_id is None or is_trainee or not any(map(asks_for_joint_attack, open_conditions(game))):
        return
    leaders = [member for member in game.players
               if member.AllianceId == own_alliance_id and may_start_attack(game, member.Id)]
    places = enemy_places(game)
    has_attack = alliance_attacks(game) or any(
        unit.CooperativeAttackId is not None for unit in game.data.WorldData.Units if unit.OwnerUserId == me)
    if leaders and places and not has_attack:
        leader, target = max(leaders, key=lambda member: member.Level), max(places, key=ease_of_attack)
        # The attack departs late enough for the player's infantry to reach the leader's base in time.
        infantry = {int(ObjectTypeId.InfantryUnit1): 1}
        way_to_leader = travel_time(game, infantry, leader.Id, MarchOrderId.Reinforcement)
        minutes = way_to_leader // MINUTE_MS + LESSON_MINUTES
        yield game.now, lambda game, now: plan_joint_attack(game, leader, target, minutes)


def order_for(game: Game, target: int) -> MarchOrderId:
    """Returns the order for troops that attack this target."""
    if is_player(target):
        return MarchOrderId.Robbery
    location = location_note(game, target)
    return MarchOrderId.Occupation if location is not None and location.TowerInfo else MarchOrderId.Attack


def use_up_attack(game: Game) -> None:
    """Lowers the number of joint attacks that the player can still plan. After some time, the player may plan one
    more."""
    attacks = game.data.WorldData.CooperativeAttackData
    if attacks.NextAvailableAttackDate is None:
        attacks.NextAvailableAttackDate = game.clock.now() + recovery_ms(game)
    attacks.AttacksAvailable -= 1


def give_attack_back(game: Game, is_cancelled: bool) -> None:
    """Lets the player plan one more joint attack, up to the daily limit. `AttacksAvailable` is how many the player can
    still plan. It rises by one at regular intervals, and when the player cancels an attack. A cancelled attack doesn't
    change the time at which the number rises next."""
    attacks = game.data.WorldData.CooperativeAttackData
    daily_limit = game.configuration.data.CooperativeAttackData.DailyCooperativeAttacks
    attacks.AttacksAvailable = min(attacks.AttacksAvailable + 1, daily_limit)
    if attacks.AttacksAvailable >= daily_limit:
        attacks.NextAvailableAttackDate = None
    elif not is_cancelled and attacks.NextAvailableAttackDate is not None:
        attacks.NextAvailableAttackDate += recovery_ms(game)


def recovery_ms(game: Game) -> int:
    return game.configuration.data.CooperativeAttackData.CooperativeAttackRecoveryMinutes * MINUTE_MS


def own_units_in_attack(game: Game, initiator: int, attack_id: int) -> list[Unit]:
    """Returns the player's units that wait for this joint attack or are on their way to it. Recalled units don't take
    part."""
    return [unit for unit in game.data.WorldData.Units
            if (unit.CooperativeAttackId, unit.OwnerUserId, unit.TargetUserId) == (attack_id, game.user.Id, initiator)
            and unit.StateMovingBack is None]


def check_share(game: Game, attack: JointAttack, leader: int, attack_id: int, army: Counts) -> None:
    """Refuses troops for a joint attack if the player sends more than in an attack alone, or if all members together
    send more than the leader can command."""
    sent = [counts_of(unit.TroopsPayload.Troops) for unit in own_units_in_attack(game, leader, attack_id)]
    check_army_size(game, total_counts(army, *sent), army_limit(game, leader))
    check_army_size(game, army, remaining_upkeep(attack))


def remaining_upkeep(attack: JointAttack) -> float | None:
    """Returns the highest upkeep of the troops that members can still send to a joint attack, or None if there is no
    limit. The upkeep in the attack's slots is a negative number."""
    present_upkeep = sum(slot.TroopsInfo.MoneyConsumption for slot in attack.Slots if slot.TroopsInfo)
    most = limit_or_none(attack.MaxConsumption)
    return most and max(most + present_upkeep, 0.0)


def return_from_own_attack(unit: Unit, time: int) -> None:
    """Sends the player's own troops home from a joint attack that the player leads. They are in the base already."""
    unit.CooperativeAttackId = None
    unit.TroopsPayload.Order = MarchOrderId.Return
    go_home(unit, time, 0)


def withdraw_from_attack(game: Game, unit: Unit) -> None:
    """Sends a unit home from another player's joint attack. A unit that hasn't arrived there needs as long for its way
    back as it has travelled."""
    now, forward = game.now, unit.StateMovingForward
    go_home(unit, now, now - forward.DepartureTime if forward else travel_time(
        game, counts_of(unit.TroopsPayload.Troops), unit.TargetUserId, MarchOrderId.Return))


def update_own_slot(game: Game, unit: Unit) -> None:
    """Updates the joint attack for which `unit` is meant, after the player has called back this unit, has made it
    faster or has moved the base. The player's slot becomes free if no unit is left."""
    attacks: list[JointAttack] = [*own_attacks(game), *alliance_attacks(game)]
    for attack in attacks:
        if isinstance(attack, AllianceCooperativeAttack):
            leader, attack_id = attack.InitiatorUserId, attack.AttackId
        else:  # The player leads this attack.
            leader, attack_id = game.user.Id, attack.Id
        slot = attack.Slots.find(UserId=game.user.Id)
        if slot is None or (unit.TargetUserId, unit.CooperativeAttackId) != (leader, attack_id):
            continue
        if own_units := own_units_in_attack(game, leader, attack_id):
            update_shown_troops(game, attack, own_units)
        else:
            slot.UserId = slot.TroopsInfo = None
        game.refresh_client()


def update_slot_of_member(game: Game, unit: Unit) -> None:
    """Updates another member's slot in the player's joint attack after some of the member's troops have fallen. The
    slot becomes free if no troops are left."""
    for attack in own_attacks(game):
        slot = attack.Slots.find(UserId=unit.OwnerUserId)
        if attack.Id == unit.CooperativeAttackId and slot is not None:
            remaining_troops = counts_of(unit.TroopsPayload.Troops)
            if remaining_troops:
                slot.TroopsInfo = troops_info(game, remaining_troops)
            else:
                slot.UserId = slot.TroopsInfo = None


def cancel_own_attack(game: Game, attack: UserCooperativeAttack) -> None:
    """Cancels a joint attack of the player. The player's troops for it are at the player's base, so they join the army
    at once. The troops of other members disappear from the player's base."""
    me, world = game.user.Id, game.data.WorldData
    world.CooperativeAttackData.Attacks.remove(attack)
    give_attack_back(game, is_cancelled=True)
    own_units = own_units_in_attack(game, me, attack.Id)
    for unit_of_member in list(world.Units):
        is_in_attack = unit_of_member.CooperativeAttackId == attack.Id and unit_of_member.TargetUserId == me
        if is_in_attack and unit_of_member.OwnerUserId != me:
            world.Units.remove(unit_of_member)
    for unit in own_units:
        return_from_own_attack(unit, game.now)
    if len(own_units) > 1:
        # When the player cancels an attack, the client returns only one unit to the army. If the player has sent more
        # troops later, they are a second unit. So the client needs the whole state from the server.
        game.refresh_client()


def leave_attacks(game: Game) -> None:
    """Removes the player from all joint attacks, because the player leaves the alliance."""
    for own_attack in own_attacks(game):
        cancel_own_attack(game, own_attack)
    for attack in alliance_attacks(game):
        for unit in own_units_in_attack(game, attack.InitiatorUserId, attack.AttackId):
            withdraw_from_attack(game, unit)
            update_own_slot(game, unit)


def remove_participant(game: Game, attack: UserCooperativeAttack, user_id: int) -> None:
    """Removes another player and their troops from a joint attack of the player."""
    for slot in attack.Slots:
        if slot.UserId == user_id:
            slot.UserId = slot.TroopsInfo = None
    for unit in list(game.data.WorldData.Units):
        if (unit.CooperativeAttackId, unit.OwnerUserId, unit.TargetUserId) == (attack.Id, user_id, game.user.Id):
            game.data.WorldData.Units.remove(unit)


def cancel_joint_attack(game: Game, attack: AllianceCooperativeAttack) -> None:
    """Cancels the joint attack of another member."""
    game.state.JointAttacks.remove(attack.data)
    for unit in own_units_in_attack(game, attack.InitiatorUserId, attack.AttackId):
        withdraw_from_attack(game, unit)
    notify_player(game, MessageTypeId.CooperativeAttackCancelled, game.now,
                  UserIdFrom=attack.InitiatorUserId)
    game.refresh_client()


def cancel_attacks_on(game: Game, target: int) -> None:
    """Cancels all joint attacks on a location, because the player's alliance has conquered it."""
    for own_attack in own_attacks(game):
        if own_attack.TargetSectorId == target:
            cancel_own_attack(game, own_attack)
            game.refresh_client()  # The client doesn't know yet that the attack is cancelled.
    for attack in alliance_attacks(game):
        if attack.TargetSectorId == target:
            cancel_joint_attack(game, attack)


def replace_bonuses(game: Game, effect: EffectItem, was_active_before: bool) -> None:
    """The player has used an item whose effect makes all planned joint attacks of the player stronger. An attack can
    have the bonus of only one item, so the effect replaces the bonus of another item. The client asks the player before
    that. Exception: if an effect of the same item was already running (`was_active_before`), the client doesn't ask, so
    the bonus of another item stays."""
    item = effect.ActiveState.BlackMarketItemTypeId
    for attack in own_attacks(game):
        may_replace_bonus = not was_active_before or attack.BuffUsed in (None, item)
        if may_replace_bonus:
            attack.BuffUsed = item
            attack.BuffExpirationTime = effect.ActiveState.Until
            game.refresh_client()


def send_to_target(game: Game, unit: Unit, attack: JointAttack) -> None:
    """Starts the march of a joint attack to its target. The leader can use an item that makes the attack stronger
    (`BuffUsed`). The unit gets this bonus only if it hasn't expired. Also decides at random which special abilities the
    troops have on this march. These abilities can make the march faster or hide its beginning from the enemy."""
    now = game.now
    target = unit.TargetUserId
    order = unit.TroopsPayload.Order
    army = counts_of(unit.TroopsPayload.Troops)
    location = location_note(game, target)
    if attack.BuffUsed is not None and (attack.BuffExpirationTime is None or attack.BuffExpirationTime > now):
        unit.UsedBlackMarketItems = [attack.BuffUsed]
    possible_abilities = abilities_in_attack(location, MapObjectTypeId.UserOrLocation, order)
    abilities = roll_abilities(game, army, possible_abilities, unit.UnitId)
    set_state(unit, "StateMovingForward", moving_state(now, travel_time(
        game, army, target, order, least_speed=ability_power(abilities, Ability.Speed))))
    if abilities:
        unit.SpecialAbilities = abilities
        hide_sudden_attack(game, unit)
        game.refresh_client()  # The client doesn't know these abilities.


def start_own_attack(game: Game, attack: UserCooperativeAttack) -> Unit | None:
    """Starts a joint attack that the player leads. The troops of all members that have arrived at the player's base
    march to the target as one unit. Returns this unit. Late troops don't take part. The player's shield ends, because
    the player attacks others. If none of the player's own troops wait at the base, cancels the attack and returns
    None."""
    world, me = game.data.WorldData, game.user.Id
    waiting_unit = unit_staying_at(game, me, attack.Id)
    target = attack.TargetSectorId
    if waiting_unit is None:
        cancel_own_attack(game, attack)
        game.refresh_client()  # The client still has the troops that waited for this attack.
        return None
    order = order_for(game, target)
    # `RobResources` is true if the player has used one of the day's robberies for this march. A joint attack can rob
    # resources without using one.
    payload = TroopsPayload(Order=order, RobResources=False, Troops=copy_of_troops(waiting_unit.TroopsPayload.Troops),
                            GeneralsSquad=waiting_unit.TroopsPayload.GeneralsSquad)
    gather_troops(game, attack, payload)
    world.LastUnitId += 1
    unit = Unit(UnitId=world.LastUnitId, OwnerUserId=me, TargetUserId=target,
                TargetTypeId=MapObjectTypeId.UserOrLocation,
                CooperativeAttackId=attack.Id, TroopsPayload=payload)
    send_to_target(game, unit, attack)
    world.Units.append(unit)
    world.CooperativeAttackData.Attacks.remove(attack)
    drop_shield(game, unit)
    return unit


def gather_troops(game: Game, attack: UserCooperativeAttack, payload: TroopsPayload) -> None:
    """Adds the troops of other members that have arrived for the player's joint attack to `payload`, which already has
    the player's own troops. Removes all units that have waited for the attack, because one new unit replaces them.
    Units that are late don't take part: the player's own units turn back, and those of other members disappear."""
    world, me = game.data.WorldData, game.user.Id
    for unit in list(world.Units):
        if unit.CooperativeAttackId != attack.Id or unit.TargetUserId != me:
            continue
        has_arrived = unit.StateInTargetSector is not None
        if unit.OwnerUserId == me and not has_arrived:
            return_from_own_attack(unit, game.now)
            notify_player(game, MessageTypeId.CooperativeAttackUnitWasLate, game.now)
            game.refresh_client()  # The client has removed all late units, also those of the player.
            continue
        world.Units.remove(unit)
        if unit.OwnerUserId != me and has_arrived:
            payload.SupportTroops.append(SupportTroops(OwnerUserId=unit.OwnerUserId, Troops=unit.TroopsPayload.Troops))
            if unit.TroopsPayload.GeneralsSquad:
                payload.SupportGenerals.append(
                    SupportGeneralsSquad(OwnerId=unit.OwnerUserId, Squad=unit.TroopsPayload.GeneralsSquad))


def start_attack_of_member(game: Game, attack: AllianceCooperativeAttack) -> None:
    """Starts a joint attack that another member leads. The player's troops at the leader's base march to the target
    together with the leader's troops. Troops that are still on their way to the leader's base turn back, and the player
    gets a message."""
    game.state.JointAttacks.remove(attack.data)
    now = game.now
    target = attack.TargetSectorId
    leader_id = attack.InitiatorUserId
    for unit in own_units_in_attack(game, leader_id, attack.AttackId):
        if unit.StateInTargetSector is None:
            if unit.StateMovingForward is not None:
                notify_player(game, MessageTypeId.CooperativeAttackUnitWasLate, now, UserIdFrom=leader_id)
            withdraw_from_attack(game, unit)
            continue
        leader = user_note(game, leader_id)
        unit.TargetUserId, unit.TroopsPayload.Order = target, order_for(game, target)
        unit.TroopsPayload.SupportTroops = [
            SupportTroops(OwnerUserId=leader_id, Troops=troops_of(base_troops(game, leader)))]
        send_to_target(game, unit, attack)
    game.refresh_client()
