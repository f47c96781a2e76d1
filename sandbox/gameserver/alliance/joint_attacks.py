"""Joint attacks: whose turn it is to leave, and with whom."""

from __future__ import annotations

from typing import Iterable, Iterator

from ..army.abilities import Ability, ability_power, hide_sudden_attack, of_attack, roll
from ..army.armies import Counts, attack_power, counts_of, defence_power, stay_at, total_counts, troops_of, upkeep
from ..army.limits import army_limit, check_army_size, limit
from ..army.marches import go_home, set_state, travel_time, way
from ..army.strength import Scene, attack_of, defence_of, scene_of
from ..errors import ATTACK_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.powers import drop_shield
from ..mail.mailbox import inform
from ..notes import location_note, user_note
from ..players.others import base_troops
from ..quests.deeds import asks_for_joint_attack, open_conditions
from ..records.attacks import AllianceCooperativeAttack, CooperativeAttackSlot, SlotTroopsInfo, UserCooperativeAttack
from ..records.configuration import TechnologyLevelInfo
from ..records.enums import AllianceMemberRankId, MarchOrderId, MessageTypeId, ObjectTypeId
from ..records.player import EffectItem, SupportTroops, TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from ..sector.bonuses import technology_levels
from ..timed_events import Work, aside
from ..times import MINUTE_MS, TICKS_PER_MS
from .alliances import Permission, may, own_alliance

LESSON_MINUTES = 5  # to decide in
CALL = "Let's attack: {0}!"


def upkeep_limit(game: Game) -> float:
    """How much the troops of one attack may cost, by the technologies of who starts it."""
    return limit_by(level for _, level in technology_levels(game))


def limit_by(levels: Iterable[TechnologyLevelInfo]) -> float:
    return float(sum(level.ArmySizeLimitBonus.CooperativeAttackLimit for level in levels if level.ArmySizeLimitBonus))


def upkeep_limit_of(game: Game, note: UserNote) -> float:
    """Another player has learned all that his level allows."""
    rules, total = game.configuration, 0.0
    for kind in rules.types.values():
        levels = list(kind.TechnologyInfo.LevelInfos) if kind.TechnologyInfo else []
        learned = [level for number, level in enumerate(levels, 1)
                   if (price := rules.saleable_level(kind.Id, number)) and price.RequiredUserLevel <= note.Level]
        total += limit_by(learned[-1:])
    return total


def own_attacks(game: Game) -> list[UserCooperativeAttack]:
    held = game.data.WorldData.CooperativeAttackData
    return list(held.Attacks) if held else []


def alliance_attacks(game: Game) -> list[AllianceCooperativeAttack]:
    """Those of the others, as every member sees them."""
    return [AllianceCooperativeAttack(attack) for attack in game.state.JointAttacks]


def find_own(game: Game, attack_id: int) -> UserCooperativeAttack:
    for attack in own_attacks(game):
        if attack.Id == attack_id:
            return attack
    raise Refusal(ATTACK_NOT_FOUND, "Cannot find attack")


def find_attack(game: Game, initiator: int,
                attack_id: int) -> UserCooperativeAttack | AllianceCooperativeAttack:
    if initiator == game.user.Id:
        return find_own(game, attack_id)
    for attack in alliance_attacks(game):
        if (attack.InitiatorUserId, attack.AttackId) == (initiator, attack_id):
            return attack
    raise Refusal(ATTACK_NOT_FOUND, "Cannot find attack")


def troops_info(game: Game, army: Counts) -> SlotTroopsInfo:
    """Of another player."""
    return SlotTroopsInfo(AttackPower=float(round(attack_power(game, army))),
                          DefensePower=float(round(defence_power(game, army))),
                          MoneyConsumption=-upkeep(game, army))


def own_troops_info(game: Game, share: list[Unit]) -> SlotTroopsInfo:
    army = total_counts(*(counts_of(unit.TroopsPayload.Troops) for unit in share))
    led = Scene(tuple(general for unit in share for general in scene_of(game, unit).generals))
    info = SlotTroopsInfo(AttackPower=float(round(attack_of(game, army, led))),
                          DefensePower=float(round(defence_of(game, army, led))),
                          MoneyConsumption=-upkeep(game, army))
    if led.generals:
        info.Element = led.generals[0].Element
    arrivals = [unit.StateMovingForward.ArrivalTime for unit in share if unit.StateMovingForward is not None]
    if arrivals:
        info.ArrivalTime = max(arrivals)
    return info


def tell_share(game: Game, attack: UserCooperativeAttack | AllianceCooperativeAttack, share: list[Unit]) -> None:
    """What the player has in it now. His slowest troops tell how long an attack of his own takes."""
    attack.Slots.find(UserId=game.user.Id).TroopsInfo = own_troops_info(game, share)
    if isinstance(attack, UserCooperativeAttack):
        army, target = total_counts(*(counts_of(unit.TroopsPayload.Troops) for unit in share)), attack.TargetSectorId
        attack.MovingToTargetTime = travel_time(game, army, target, 0, order_for(game, target)) * TICKS_PER_MS


def free_slot(attack: UserCooperativeAttack | AllianceCooperativeAttack) -> CooperativeAttackSlot | None:
    return next((slot for slot in attack.Slots if slot.OpenerId is not None and slot.UserId is None), None)


def may_attack(game: Game, ally: int) -> bool:
    """Some ranks start no joint attacks."""
    member = own_alliance(game).AllianceData.MembershipData.Members.find(UserId=ally)
    return member is not None and may(game, own_alliance(game), Permission.JointAttacks, ally, member.RankId)


def plan(game: Game, note: UserNote, target: LocationNote, minutes: int) -> None:
    """Another player gathers the alliance against a place."""
    rules = game.configuration.data.CooperativeAttackData
    slots = slots_for(note.Id, rules.MinOpenedSlotsByDefault + 1, rules.MaxOpenedSlots)
    slots[0].UserId, slots[0].TroopsInfo = note.Id, troops_info(game, base_troops(note))
    game.state.JointAttacks.append(AllianceCooperativeAttack(
        InitiatorUserId=note.Id, AttackId=game.data.Revision, TargetSectorId=-target.Id, Slots=slots,
        MaxConsuption=upkeep_limit_of(game, note), DepartureTime=game.data.NormalizationTime + minutes * MINUTE_MS,
        MovingToTargetTime=5 * MINUTE_MS * TICKS_PER_MS, Comment=game.translated(CALL).format(target.Name)).data)
    game.raise_revision()


def slots_for(opener: int, opened: int, number: int) -> list[CooperativeAttackSlot]:
    return [CooperativeAttackSlot(OpenerId=opener) if each < opened else CooperativeAttackSlot()
            for each in range(number)]


def enemy_places(game: Game) -> list[LocationNote]:
    """That the player's alliance can attack: towers that it doesn't hold, else the cities of others."""
    own = game.data.AllianceData.AllianceId
    towers = [note for note in game.places if note.TowerInfo and note.OccupantAllianceId != own]
    return towers or [note for note in game.places if note.CityInfo and note.CityInfo.AllianceId != own]


def ease(note: LocationNote) -> tuple[bool, int]:
    """The easiest place is free, and small."""
    return note.OccupantAllianceId is None and note.CityInfo is None, -(note.TowerInfo or note.CityInfo).Level


@aside
def joint_attack_lessons(game: Game) -> Iterator[Work]:
    """Whoever is to learn it by a quest is called to a joint attack, as soon as his rank allows it."""
    own, me = game.data.AllianceData.AllianceId, game.user.Id
    if ((game.data.AllianceData.RankId or AllianceMemberRankId.Trainee) >= AllianceMemberRankId.Trainee
            or not any(map(asks_for_joint_attack, open_conditions(game)))):
        return
    allies = [note for note in game.players if own is not None and note.AllianceId == own and may_attack(game, note.Id)]
    places = enemy_places(game)
    is_under_way = alliance_attacks(game) or any(
        unit.CooperativeAttackId is not None for unit in game.data.WorldData.Units if unit.OwnerUserId == me)
    if allies and places and not is_under_way:
        leader, target = max(allies, key=lambda note: note.Level), max(places, key=ease)
        way_there = travel_time(game, {int(ObjectTypeId.InfantryUnit1): 1}, leader.Id, 0, MarchOrderId.Reinforcement)
        minutes = way_there // MINUTE_MS + LESSON_MINUTES
        yield game.data.NormalizationTime, lambda game, now: plan(game, leader, target, minutes)


def order_for(game: Game, target: int) -> MarchOrderId:
    if target > 0:
        return MarchOrderId.Robbery
    note = location_note(game, target)
    return MarchOrderId.Occupation if note is not None and note.TowerInfo else MarchOrderId.Attack


def change_counter(game: Game, by: int, moves_date: bool) -> None:
    """So many can be started in a row; one more each time that the recovery takes."""
    attacks, rules = game.data.WorldData.CooperativeAttackData, game.configuration.data.CooperativeAttackData
    recovery = rules.CooperativeAttackRecoveryMinutes * MINUTE_MS
    if by < 0:
        if moves_date and attacks.NextAvaliableAttackDate is None:
            attacks.NextAvaliableAttackDate = game.clock.now() + recovery
        attacks.AttacksAvaliable -= 1
        return
    attacks.AttacksAvaliable = min(attacks.AttacksAvaliable + 1, rules.DailyCooperativeAttacks)
    if attacks.AttacksAvaliable >= rules.DailyCooperativeAttacks:
        attacks.NextAvaliableAttackDate = None
    elif moves_date and attacks.NextAvaliableAttackDate is not None:
        attacks.NextAvaliableAttackDate += recovery


def own_share(game: Game, initiator: int, attack_id: int) -> list[Unit]:
    """The player's units that wait for this joint attack or are on their way to it. Recalled units don't take part."""
    return [unit for unit in game.data.WorldData.Units
            if (unit.CooperativeAttackId, unit.OwnerUserId, unit.TargetUserId) == (attack_id, game.user.Id, initiator)
            and unit.StateMovingBack is None]


def check_share(game: Game, attack: UserCooperativeAttack | AllianceCooperativeAttack, leader: int, attack_id: int,
                army: Counts) -> None:
    """Neither may the player send more than alone, nor all together more than their leader has learned."""
    sent = [counts_of(unit.TroopsPayload.Troops) for unit in own_share(game, leader, attack_id)]
    check_army_size(game, total_counts(army, *sent), army_limit(game, leader, 0))
    held = sum(slot.TroopsInfo.MoneyConsumption for slot in attack.Slots if slot.TroopsInfo)
    most = limit(attack.MaxConsuption)
    check_army_size(game, army, most and max(most + held, 0.0))


def dismiss(unit: Unit, time: int) -> None:
    """From the player's own attack, in his base."""
    unit.CooperativeAttackId, unit.TroopsPayload.Order = None, MarchOrderId.Return
    go_home(unit, time, 0)


def withdraw_from_attack(game: Game, unit: Unit) -> None:
    """Sends a unit home from another player's joint attack. A unit that hasn't arrived there needs as long for its way
    back as it has travelled."""
    now, forward = game.data.NormalizationTime, unit.StateMovingForward
    go_home(unit, now, now - forward.DepartureTime if forward else travel_time(
        game, counts_of(unit.TroopsPayload.Troops), unit.TargetUserId, 0, MarchOrderId.Return))


def update_place(game: Game, unit: Unit) -> None:
    """The unit was on its way to a joint attack and is called back, or arrives sooner. Only those who are still to take
    part hold the player's place."""
    attacks: list[UserCooperativeAttack | AllianceCooperativeAttack] = [*own_attacks(game), *alliance_attacks(game)]
    for attack in attacks:
        leader = attack.InitiatorUserId if isinstance(attack, AllianceCooperativeAttack) else game.user.Id
        number = attack.AttackId if isinstance(attack, AllianceCooperativeAttack) else attack.Id
        slot = attack.Slots.find(UserId=game.user.Id)
        if slot is None or (unit.TargetUserId, unit.CooperativeAttackId) != (leader, number):
            continue
        if share := own_share(game, leader, number):
            tell_share(game, attack, share)
        else:
            slot.UserId = slot.TroopsInfo = None
        game.raise_revision()


def renew_place(game: Game, unit: Unit) -> None:
    """Some of a friend's troops have fallen that wait for the player's own attack, or all."""
    for attack in own_attacks(game):
        slot = attack.Slots.find(UserId=unit.OwnerUserId)
        if attack.Id == unit.CooperativeAttackId and slot is not None:
            left = counts_of(unit.TroopsPayload.Troops)
            slot.UserId, slot.TroopsInfo = (unit.OwnerUserId, troops_info(game, left)) if left else (None, None)


def call_off_own(game: Game, attack: UserCooperativeAttack) -> None:
    """The player's troops are home at once; those of the others are gone."""
    me, world = game.user.Id, game.data.WorldData
    world.CooperativeAttackData.Attacks.remove(attack)
    change_counter(game, 1, False)
    share = own_share(game, me, attack.Id)
    for other in list(world.Units):
        if other.CooperativeAttackId == attack.Id and other.TargetUserId == me and other.OwnerUserId != me:
            world.Units.remove(other)
    for unit in share:
        dismiss(unit, game.data.NormalizationTime)
    if len(share) > 1:
        game.raise_revision()  # the client expects those on their way to arrive


def leave_attacks(game: Game) -> None:
    """Who is no longer in the alliance leads none and takes part in none."""
    for own in own_attacks(game):
        call_off_own(game, own)
    for attack in alliance_attacks(game):
        for unit in own_share(game, attack.InitiatorUserId, attack.AttackId):
            withdraw_from_attack(game, unit)
            update_place(game, unit)


def send_away(game: Game, attack: UserCooperativeAttack, user_id: int) -> None:
    """Another player, with his troops, from the player's own."""
    for slot in attack.Slots:
        if slot.UserId == user_id:
            slot.UserId = slot.TroopsInfo = None
    for unit in list(game.data.WorldData.Units):
        if (unit.CooperativeAttackId, unit.OwnerUserId, unit.TargetUserId) == (attack.Id, user_id, game.user.Id):
            game.data.WorldData.Units.remove(unit)


def call_off(game: Game, attack: AllianceCooperativeAttack) -> None:
    """Another player's."""
    game.state.JointAttacks.remove(attack.data)
    for unit in own_share(game, attack.InitiatorUserId, attack.AttackId):
        withdraw_from_attack(game, unit)
    inform(game, MessageTypeId.CooperativeAttackCancelled, game.data.NormalizationTime,
           UserIdFrom=attack.InitiatorUserId)
    game.raise_revision()


def call_off_all(game: Game, target: int) -> None:
    """The alliance holds it now."""
    for own in own_attacks(game):
        if own.TargetSectorId == target:
            call_off_own(game, own)
            game.raise_revision()
    for attack in alliance_attacks(game):
        if attack.TargetSectorId == target:
            call_off(game, attack)


def replace_bonuses(game: Game, effect: EffectItem, goes_on: bool) -> None:
    """One for all joint attacks works in those that are planned already, too. When it goes on for longer the others keep
    what has taken its place."""
    item = effect.ActiveState.BlackMarketItemTypeId
    for attack in own_attacks(game):
        if not goes_on or attack.BuffUsed in (None, item):
            attack.BuffUsed, attack.BuffExpirationTime = item, effect.ActiveState.Until
            game.raise_revision()


def send_to_target(game: Game, unit: Unit, attack: UserCooperativeAttack | AllianceCooperativeAttack) -> None:
    """To the target, with the bonus of the attack unless that has ended, and with what troops of the future can do."""
    now, target, order = game.data.NormalizationTime, unit.TargetUserId, unit.TroopsPayload.Order
    army, place = counts_of(unit.TroopsPayload.Troops), location_note(game, target) if target < 0 else None
    if attack.BuffUsed is not None and (attack.BuffExpirationTime is None or attack.BuffExpirationTime > now):
        unit.UsedBlackMarketItems = [attack.BuffUsed]
    abilities = roll(game, army, of_attack(place, 0, order), unit.UnitId)
    set_state(unit, "StateMovingForward", way(now, travel_time(
        game, army, target, 0, order, least_speed=ability_power(abilities, Ability.Speed))))
    if abilities:
        unit.SpecialAbilities = abilities
        hide_sudden_attack(game, unit)
        game.raise_revision()  # the client reckons without them


def depart(game: Game, attack: UserCooperativeAttack) -> Unit | None:
    """With all who are there by now; those still on their way to the player turn back. Without him nobody goes."""
    world, me = game.data.WorldData, game.user.Id
    waiting, target = stay_at(game, me, attack.Id), attack.TargetSectorId
    if waiting is None:
        world.CooperativeAttackData.Attacks.remove(attack)
        return None
    order = order_for(game, target)
    payload = TroopsPayload(Order=order, RobResources=False, Troops=troops_of(counts_of(waiting.TroopsPayload.Troops)),
                            GeneralsSquad=waiting.TroopsPayload.GeneralsSquad)
    for unit in list(world.Units):
        if unit.CooperativeAttackId != attack.Id or unit.TargetUserId != me:
            continue
        if unit.OwnerUserId == me and unit.StateInTargetSector is None:
            dismiss(unit, game.data.NormalizationTime)
            inform(game, MessageTypeId.CooperativeAttackUnitWasLate, game.data.NormalizationTime)
            game.raise_revision()  # the client takes them for lost
            continue
        world.Units.remove(unit)
        if unit.OwnerUserId != me and unit.StateInTargetSector is not None:
            payload.SupportTroops.append(SupportTroops(OwnerUserId=unit.OwnerUserId, Troops=unit.TroopsPayload.Troops))
    world.LastUnitId += 1
    unit = Unit(UnitId=world.LastUnitId, OwnerUserId=me, TargetUserId=target, TargetTypeId=0,
                CooperativeAttackId=attack.Id, TroopsPayload=payload)
    send_to_target(game, unit, attack)
    world.Units.append(unit)
    world.CooperativeAttackData.Attacks.remove(attack)
    drop_shield(game, unit)
    return unit


def depart_with_others(game: Game, attack: AllianceCooperativeAttack) -> None:
    """Another player's attack leaves. The player's troops come along if they are with him by now."""
    game.state.JointAttacks.remove(attack.data)
    now, target, initiator = game.data.NormalizationTime, attack.TargetSectorId, attack.InitiatorUserId
    for unit in own_share(game, initiator, attack.AttackId):
        if unit.StateInTargetSector is None:
            if unit.StateMovingForward is not None:
                inform(game, MessageTypeId.CooperativeAttackUnitWasLate, now, UserIdFrom=initiator)
            withdraw_from_attack(game, unit)
            continue
        note = user_note(game, initiator)
        unit.TargetUserId, unit.TroopsPayload.Order = target, order_for(game, target)
        unit.TroopsPayload.SupportTroops = [SupportTroops(OwnerUserId=initiator, Troops=troops_of(base_troops(note)))]
        send_to_target(game, unit, attack)
    game.raise_revision()
