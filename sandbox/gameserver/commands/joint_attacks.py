"""Joint attacks that the player starts or joins."""

from __future__ import annotations

from typing import Any

from ..alliance.alliances import require_rank
from ..alliance.joint_attacks import (
    alliance_attacks, call_off, call_off_own, change_counter, check_share, depart, find_attack, find_own, free_slot,
    order_for, own_attacks, own_share, own_troops_info, send_away, slots_for, upkeep_limit, withdraw_from_attack)
from ..army.armies import Counts, stay_at, troops_of
from ..army.limits import army_limit, check_army_size, limit
from ..army.marches import new_unit, place_of, travel_time, way
from ..configuration import resources_of
from ..errors import (
    CANNOT_USE_ITEM, OBJECT_NOT_FOUND, SLOT_IS_BUSY, SLOT_IS_OPENED, UNKNOWN, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..heroes.generals import note_use
from ..heroes.powers import Effect, running_effects
from ..market.item_boxes import take
from ..market.prices import gold
from ..notes import location_note
from ..players import acquaintances
from ..records.answers import AllianceCooperativeAttackData
from ..records.attacks import (
    AllianceCooperativeAttack, CooperativeAttackSlot, UserCooperativeAttack, UserCooperativeAttackData)
from ..records.enums import AllianceMemberRankId, MapObjectTypeId, MarchOrderId, TargetObjectTypeId
from ..records.envelope import CancelCooperativeAttackInput, ScheduleCooperativeAttackInput
from ..records.player import TroopsPayload
from ..records.units import (
    AttackBonusInput, AttackInput, ExcludeFromAttackInput, JoinAttackInput, JoinAttackOutput, OpenAttackSlotInput,
    ScheduleAttackOutput, SendAttackOutput)
from ..sector.economy import charge
from ..simulation import add_to_statistic
from ..times import MINUTE_MS, TICKS_PER_MS
from .registry import action, query, refreshing_action
from .units import check_army, take_army

ALL_SLOTS, OPENING_ALL = -1, 16000


@action("ScheduleCooperativeAttack", ScheduleCooperativeAttackInput)
def schedule_attack(game: Game, sent: ScheduleCooperativeAttackInput) -> ScheduleAttackOutput:
    rules, me, target = game.configuration.data.CooperativeAttackData, game.user.Id, sent.TargetSectorId
    if sent.ScheduledMinutes not in rules.AttackSchedulingIntervals:
        raise Refusal(UNKNOWN, "Invalid time interval")
    if target is None or place_of(game, target, 0) is None:
        raise Refusal(OBJECT_NOT_FOUND, "Target is not found")
    world = game.data.WorldData
    if world.CooperativeAttackData is None:
        world.CooperativeAttackData = UserCooperativeAttackData(
            NextScheduledAttackId=1, Attacks=[], AttacksAvaliable=rules.DailyCooperativeAttacks)
    attacks = world.CooperativeAttackData
    if attacks.AttacksAvaliable < 1:
        raise Refusal(WRONG_TROOPS_COUNT, "No cooperative attacks avaliable")
    army = check_army(game, sent.Troops, sent.BunkerTroops, sent.Generals)
    for most in (army_limit(game, me, 0), limit(upkeep_limit(game))):
        check_army_size(game, army, most)
    if sent.ItemId is not None:
        take(game, sent.ItemId, 1)
    take_army(game, sent.Troops, sent.BunkerTroops)
    note_use(game, sent.Generals, MapObjectTypeId.UserOrLocation, MarchOrderId.Attack)
    length = travel_time(game, army, target, 0, order_for(game, target))
    note = location_note(game, target) if target < 0 else None
    kind = (TargetObjectTypeId.Sector if target > 0 else
            TargetObjectTypeId.Tower if note is not None and note.TowerInfo else TargetObjectTypeId.AllianceCity)
    slots = slots_for(me, rules.MinOpenedSlotsByDefault, rules.MaxOpenedSlots)
    slots[0].UserId = me
    attack = UserCooperativeAttack(
        Id=attacks.NextScheduledAttackId, TargetSectorId=target, TargetTypeId=int(kind),
        MovingToTargetTime=length * TICKS_PER_MS, MaxConsuption=upkeep_limit(game), Slots=slots,
        DepartureTime=game.data.NormalizationTime + sent.ScheduledMinutes * MINUTE_MS)
    if sent.Comment is not None:
        attack.Comment = sent.Comment
    if sent.ItemId is not None:
        attack.BuffUsed = sent.ItemId
    elif bonus := running_effects(game, Effect.JointAttacks):
        attack.BuffUsed = bonus[0].ActiveState.BlackMarketItemTypeId
        attack.BuffExpirationTime = bonus[0].ActiveState.Until
    attacks.NextScheduledAttackId += 1
    attacks.Attacks.append(attack)
    change_counter(game, -1, True)
    unit = new_unit(game, me, me, TargetTypeId=0, CooperativeAttackId=attack.Id, StateInTargetSector={},
                    TroopsPayload=waiting(army, sent.Generals))
    attack.Slots[0].TroopsInfo = own_troops_info(game, [unit])
    return ScheduleAttackOutput(CreatedAttackId=attack.Id, ScheduledUnit=unit)


def waiting(army: Counts, generals: Any) -> TroopsPayload:
    return TroopsPayload(Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(army),
                         GeneralsSquad=generals)


@action("CancelCooperativeAttack", CancelCooperativeAttackInput)
def cancel_attack(game: Game, sent: CancelCooperativeAttackInput) -> None:
    """Cancels a joint attack of the player. The leader of an alliance can also cancel those of its members."""
    if sent.InitiatorUserId != game.user.Id:
        require_rank(game, AllianceMemberRankId.Leader)
    attack = find_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId)
    if isinstance(attack, UserCooperativeAttack):
        return call_off_own(game, attack)
    return call_off(game, attack)


@action("SendCooperativeAttack", AttackInput)
def send_attack(game: Game, sent: AttackInput) -> SendAttackOutput:
    """Before its time, which takes a technology."""
    attack = find_own(game, sent.AttackId)
    if stay_at(game, game.user.Id, attack.Id) is None:
        raise Refusal(WRONG_TROOPS_COUNT, "The attack has no troops")
    unit = depart(game, attack)
    if unit.TargetUserId > 0:
        acquaintances.sent(game, unit.TargetUserId, unit.TroopsPayload.Order)
    return SendAttackOutput(UnitSent=unit)


@action("OpenCooperativeAttackSlot", OpenAttackSlotInput)
def open_slot(game: Game, sent: OpenAttackSlotInput) -> None:
    slots, wanted = list(find_attack(game, sent.InitiatorUserId, sent.AttackId).Slots), sent.DesiredSlotId
    if wanted == ALL_SLOTS:
        return open_all(game, slots)
    if not 0 <= wanted < len(slots):
        raise Refusal(UNKNOWN, "Invalid parameter slot id")
    if slots[wanted].OpenerId is not None:
        raise Refusal(SLOT_IS_OPENED, "Slot is opened")
    charge(game, price_of(game, wanted))
    slots[wanted].OpenerId = game.user.Id


def open_all(game: Game, slots: list[CooperativeAttackSlot]) -> None:
    take(game, OPENING_ALL, 1)
    for slot in slots:
        if slot.OpenerId is None:
            slot.OpenerId = game.user.Id


def price_of(game: Game, slot: int) -> list[float]:
    return gold(float(game.configuration.data.CooperativeAttackData.SlotsPrices[slot]))


@refreshing_action("ApplyCooperativeAttackBonus", AttackBonusInput)
def apply_bonus(game: Game, sent: AttackBonusInput) -> None:
    attack = find_attack(game, sent.InitiatorId, sent.AttackId)
    if attack.BuffUsed == sent.ItemId:
        raise Refusal(CANNOT_USE_ITEM, "The attack has this bonus")
    take(game, sent.ItemId, 1)
    attack.BuffUsed, attack.BuffExpirationTime = sent.ItemId, None


@action("JoinCooperativeAttack", JoinAttackInput)
def join_attack(game: Game, sent: JoinAttackInput) -> JoinAttackOutput:
    attack, me = find_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId), game.user.Id
    if sent.InitiatorUserId == me:
        raise Refusal(UNKNOWN, "Cannot join own attack")
    slots, wanted, output = list(attack.Slots), sent.OpenSlotId, JoinAttackOutput()
    if wanted is None:
        free = free_slot(attack)
    elif wanted == ALL_SLOTS:
        free = next((slot for slot in slots if slot.UserId is None), None)
    else:
        free = slots[wanted] if 0 <= wanted < len(slots) else None
    if free is None or free.UserId is not None:
        raise Refusal(SLOT_IS_BUSY, "Slot is busy")
    army = check_army(game, sent.Troops, sent.BunkerTroops, sent.Generals)
    check_share(game, attack, sent.InitiatorUserId, sent.CooperativeAttackId, army)
    if wanted == ALL_SLOTS:
        open_all(game, slots)
        output.OpenSlotItem = OPENING_ALL
    elif free.OpenerId is None:
        price = price_of(game, wanted)
        charge(game, price)
        free.OpenerId, output.OpenSlotPrice = me, resources_of(price)
    take_army(game, sent.Troops, sent.BunkerTroops)
    note_use(game, sent.Generals, MapObjectTypeId.UserOrLocation, MarchOrderId.Attack)
    length = travel_time(game, army, sent.InitiatorUserId, 0, MarchOrderId.Reinforcement, bool(sent.BunkerTroops))
    output.JoinedUnit = new_unit(
        game, me, sent.InitiatorUserId, TargetTypeId=0, CooperativeAttackId=sent.CooperativeAttackId,
        TroopsPayload=waiting(army, sent.Generals), StateMovingForward=way(game.data.NormalizationTime, length))
    free.UserId, free.TroopsInfo = me, own_troops_info(game, [output.JoinedUnit])
    add_to_statistic(game, "ReinforcementTroopsSent", sum(army.values()))
    return output


@action("ExcludeUserFromAttack", ExcludeFromAttackInput)
def exclude(game: Game, sent: ExcludeFromAttackInput) -> None:
    """The player sends somebody away, or leaves the attack of another."""
    attack, me = find_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId), game.user.Id
    slot = attack.Slots.find(UserId=sent.SupporterId)
    if slot is None or (me == sent.InitiatorUserId) == (me == sent.SupporterId):
        raise Refusal(UNKNOWN, "User is not supporter")
    if sent.SupporterId == me:
        slot.UserId = slot.TroopsInfo = None
        for unit in own_share(game, sent.InitiatorUserId, sent.CooperativeAttackId):
            withdraw_from_attack(game, unit)
        return game.raise_revision()  # the client waits for us to tell the way home
    send_away(game, find_own(game, sent.CooperativeAttackId), sent.SupporterId)


def attacks_of_alliance(game: Game) -> AllianceCooperativeAttackData:
    """The player's among them."""
    own = [AllianceCooperativeAttack(
        InitiatorUserId=game.user.Id, AttackId=attack.Id, TargetSectorId=attack.TargetSectorId,
        BuffUsed=attack.BuffUsed, BuffExpirationTime=attack.BuffExpirationTime, DepartureTime=attack.DepartureTime, MovingToTargetTime=attack.MovingToTargetTime,
        Slots=attack.Slots, MaxConsuption=attack.MaxConsuption, Comment=attack.Comment) for attack in own_attacks(game)]
    return AllianceCooperativeAttackData(Revision=game.data.Revision, Attacks=[*own, *alliance_attacks(game)])


@query("GetAllianceCooperativeAttackData", dict)
def get_alliance_attacks(game: Game, sent: dict[str, Any]) -> AllianceCooperativeAttackData:
    return attacks_of_alliance(game)
