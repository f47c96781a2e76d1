"""Joint attacks that the player starts or joins."""

from __future__ import annotations

from typing import Any

from ..alliance.alliances import require_rank
from ..alliance.joint_attacks import (
    JointAttack, alliance_attacks, cancel_joint_attack, cancel_own_attack, check_share, find_attack, find_own_attack,
    free_slot, order_for, own_attacks, own_troops_info, own_units_in_attack, remove_participant, slots_for,
    start_own_attack, update_shown_troops, upkeep_limit, use_up_attack, withdraw_from_attack)
from ..army.armies import Counts, troops_of, unit_staying_at
from ..army.limits import army_limit, check_army_size, limit_or_none
from ..army.marches import moving_state, new_unit, place_of, travel_time
from ..configuration import resources_of
from ..errors import (
    CANNOT_USE_ITEM, OBJECT_NOT_FOUND, SLOT_IS_BUSY, SLOT_IS_OPENED, UNKNOWN, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..heroes.generals import record_use_of_generals
from ..heroes.powers import Effect, running_effects
from ..market.item_boxes import take_items
from ..market.prices import in_gold
from ..notes import is_player, location_note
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
from ..sector.economy import charge_player
from ..simulation import add_to_statistic
from ..times import MINUTE_MS, TICKS_PER_MS
from .registry import action, query, refreshing_action
from .units import check_army, take_army

ALL_SLOTS = -1  # The client sends this in place of a slot to open all slots.
ITEM_OPENING_ALL_SLOTS = 16000


def set_first_bonus(game: Game, attack: UserCooperativeAttack, item_id: int | None) -> None:
    """Gives a new joint attack the bonus of an item that the player has used for it, or else of a running effect."""
    if item_id is not None:
        attack.BuffUsed = item_id
    elif effects := running_effects(game, Effect.JointAttacks):
        attack.BuffUsed = effects[0].ActiveState.BlackMarketItemTypeId
        attack.BuffExpirationTime = effects[0].ActiveState.Until


@action("ScheduleCooperativeAttack", ScheduleCooperativeAttackInput)
def schedule_attack(game: Game, sent: ScheduleCooperativeAttackInput) -> ScheduleAttackOutput:
    """Plans a joint attack, which other members of the alliance can join before it departs. The player's own troops
    wait for it at the base."""
    me, target = game.user.Id, sent.TargetSectorId
    if sent.ScheduledMinutes not in game.configuration.data.CooperativeAttackData.AttackSchedulingIntervals:
        raise Refusal(UNKNOWN, "Invalid time interval")
    if target is None or place_of(game, target) is None:
        raise Refusal(OBJECT_NOT_FOUND, "Target is not found")
    attacks = attack_data_of(game)
    if attacks.AttacksAvailable < 1:
        raise Refusal(WRONG_TROOPS_COUNT, "No cooperative attacks avaliable")
    army = check_army(game, sent.Troops, sent.BunkerTroops, sent.Generals)
    # The upkeep of the troops in a joint attack is limited. One limit is for the troops of each member, and another one
    # for the troops of all members together.
    check_army_size(game, army, army_limit(game, me))
    check_army_size(game, army, limit_or_none(upkeep_limit(game)))
    if sent.ItemId is not None:
        take_items(game, sent.ItemId, 1)
    take_army(game, sent.Troops, sent.BunkerTroops)
    record_use_of_generals(game, sent.Generals, MapObjectTypeId.UserOrLocation, MarchOrderId.Attack)
    attack = new_attack(game, sent, attacks.NextScheduledAttackId, army)
    attacks.NextScheduledAttackId += 1
    attacks.Attacks.append(attack)
    use_up_attack(game)
    unit = new_unit(game, me, me, CooperativeAttackId=attack.Id, StateInTargetSector={},
                    TroopsPayload=waiting_troops(army, sent.Generals))
    attack.Slots[0].TroopsInfo = own_troops_info(game, [unit])
    return ScheduleAttackOutput(CreatedAttackId=attack.Id, ScheduledUnit=unit)


def new_attack(game: Game, sent: ScheduleCooperativeAttackInput, attack_id: int,
               army: Counts) -> UserCooperativeAttack:
    """Returns the record of a joint attack that the player plans. `army` has the player's own troops, which take the
    first slot."""
    rules, target = game.configuration.data.CooperativeAttackData, sent.TargetSectorId
    march_ms = travel_time(game, army, target, order_for(game, target))
    slots = slots_for(game.user.Id, rules.MinOpenedSlotsByDefault, rules.MaxOpenedSlots)
    slots[0].UserId = game.user.Id
    attack = UserCooperativeAttack(
        Id=attack_id, TargetSectorId=target, TargetTypeId=int(type_of_target(game, target)),
        MovingToTargetTime=march_ms * TICKS_PER_MS, MaxConsumption=upkeep_limit(game), Slots=slots,
        DepartureTime=game.now + sent.ScheduledMinutes * MINUTE_MS)
    if sent.Comment is not None:
        attack.Comment = sent.Comment
    set_first_bonus(game, attack, sent.ItemId)
    return attack


def attack_data_of(game: Game) -> UserCooperativeAttackData:
    """Returns the record of the player's joint attacks. Creates it before the first attack."""
    world = game.data.WorldData
    if world.CooperativeAttackData is None:
        world.CooperativeAttackData = UserCooperativeAttackData(
            NextScheduledAttackId=1, Attacks=[],
            AttacksAvailable=game.configuration.data.CooperativeAttackData.DailyCooperativeAttacks)
    return world.CooperativeAttackData


def type_of_target(game: Game, target: int) -> TargetObjectTypeId:
    if is_player(target):
        return TargetObjectTypeId.Sector
    location = location_note(game, target)
    is_tower = location is not None and location.TowerInfo is not None
    return TargetObjectTypeId.Tower if is_tower else TargetObjectTypeId.AllianceCity


def waiting_troops(army: Counts, generals: Any) -> TroopsPayload:
    return TroopsPayload(Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(army),
                         GeneralsSquad=generals)


@action("CancelCooperativeAttack", CancelCooperativeAttackInput)
def cancel_attack(game: Game, sent: CancelCooperativeAttackInput) -> None:
    """Cancels a joint attack that the player has planned. The leader of an alliance can also cancel those of other
    members."""
    if sent.InitiatorUserId != game.user.Id:
        require_rank(game, AllianceMemberRankId.Leader)
    attack = find_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId)
    if isinstance(attack, UserCooperativeAttack):  # Only attacks of the player have this type of record.
        return cancel_own_attack(game, attack)
    return cancel_joint_attack(game, attack)


@action("SendCooperativeAttack", AttackInput)
def send_attack(game: Game, sent: AttackInput) -> SendAttackOutput:
    """Starts a joint attack of the player before its planned time. Refuses the request if the player has no troops in
    it."""
    attack = find_own_attack(game, sent.AttackId)
    if unit_staying_at(game, game.user.Id, attack.Id) is None:
        raise Refusal(WRONG_TROOPS_COUNT, "The attack has no troops")
    army = start_own_attack(game, attack)
    if is_player(army.TargetUserId):
        acquaintances.record_sending(game, army.TargetUserId, army.TroopsPayload.Order)
    return SendAttackOutput(UnitSent=army)


@action("OpenCooperativeAttackSlot", OpenAttackSlotInput)
def open_slot(game: Game, sent: OpenAttackSlotInput) -> None:
    """Opens one slot of a joint attack for gold, or all slots with an item. Each opened slot has room for one more
    member's troops."""
    slots = list(find_attack(game, sent.InitiatorUserId, sent.AttackId).Slots)
    wanted = sent.DesiredSlotId
    if wanted == ALL_SLOTS:
        return open_all(game, slots)
    if not 0 <= wanted < len(slots):
        raise Refusal(UNKNOWN, "Invalid parameter slot id")
    if slots[wanted].OpenerId is not None:
        raise Refusal(SLOT_IS_OPENED, "Slot is opened")
    charge_player(game, slot_price(game, wanted))
    slots[wanted].OpenerId = game.user.Id


def open_all(game: Game, slots: list[CooperativeAttackSlot]) -> None:
    take_items(game, ITEM_OPENING_ALL_SLOTS, 1)
    for slot in slots:
        if slot.OpenerId is None:
            slot.OpenerId = game.user.Id


def slot_price(game: Game, slot: int) -> list[float]:
    return in_gold(float(game.configuration.data.CooperativeAttackData.SlotsPrices[slot]))


@refreshing_action("ApplyCooperativeAttackBonus", AttackBonusInput)
def apply_bonus(game: Game, sent: AttackBonusInput) -> None:
    attack = find_attack(game, sent.InitiatorId, sent.AttackId)
    if attack.BuffUsed == sent.ItemId:
        raise Refusal(CANNOT_USE_ITEM, "The attack has this bonus")
    take_items(game, sent.ItemId, 1)
    attack.BuffUsed = sent.ItemId
    attack.BuffExpirationTime = None


@action("JoinCooperativeAttack", JoinAttackInput)
def join_attack(game: Game, sent: JoinAttackInput) -> JoinAttackOutput:
    """Sends the player's troops to another member's joint attack. slot_to_take() says which slot they take. If nobody
    has opened this slot yet, the player pays gold to open it. With ALL_SLOTS, the player uses an item instead, which
    opens all slots."""
    attack = find_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId)
    me = game.user.Id
    if sent.InitiatorUserId == me:
        raise Refusal(UNKNOWN, "Cannot join own attack")
    wanted = sent.OpenSlotId
    output = JoinAttackOutput()
    slot = slot_to_take(attack, wanted)
    army = check_army(game, sent.Troops, sent.BunkerTroops, sent.Generals)
    check_share(game, attack, sent.InitiatorUserId, sent.CooperativeAttackId, army)
    if wanted == ALL_SLOTS:
        open_all(game, list(attack.Slots))
        output.OpenSlotItem = ITEM_OPENING_ALL_SLOTS
    elif slot.OpenerId is None:
        price = slot_price(game, wanted)
        charge_player(game, price)
        slot.OpenerId, output.OpenSlotPrice = me, resources_of(price)
    take_army(game, sent.Troops, sent.BunkerTroops)
    record_use_of_generals(game, sent.Generals, MapObjectTypeId.UserOrLocation, MarchOrderId.Attack)
    march_ms = travel_time(game, army, sent.InitiatorUserId, MarchOrderId.Reinforcement,
                           from_bunker=bool(sent.BunkerTroops))
    output.JoinedUnit = new_unit(
        game, me, sent.InitiatorUserId, CooperativeAttackId=sent.CooperativeAttackId,
        TroopsPayload=waiting_troops(army, sent.Generals),
        StateMovingForward=moving_state(game.now, march_ms))
    slot.UserId = me
    update_shown_troops(game, attack, own_units_in_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId))
    add_to_statistic(game, "ReinforcementTroopsSent", sum(army.values()))
    return output


def slot_to_take(attack: JointAttack, wanted: int | None) -> CooperativeAttackSlot:
    """Returns the slot of a joint attack that the player's troops take. `wanted` is the index of a slot. None stands
    for the first opened slot without troops, and ALL_SLOTS for the first slot without troops, even if nobody has opened
    it yet. Refuses the request if there is no such slot or another member has it."""
    slots = list(attack.Slots)
    if wanted is None:
        slot = free_slot(attack)
    elif wanted == ALL_SLOTS:
        slot = next((slot for slot in slots if slot.UserId is None), None)
    else:
        slot = slots[wanted] if 0 <= wanted < len(slots) else None
    if slot is None or slot.UserId is not None:
        raise Refusal(SLOT_IS_BUSY, "Slot is busy")
    return slot


@action("ExcludeUserFromAttack", ExcludeFromAttackInput)
def exclude_participant(game: Game, sent: ExcludeFromAttackInput) -> None:
    """Removes another member from a joint attack of the player, or the player from the joint attack of another
    member."""
    attack = find_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId)
    me = game.user.Id
    slot = attack.Slots.find(UserId=sent.SupporterId)
    # The leader of an attack can only remove others, and the others can only leave. So exactly one of `player_leads`
    # and `player_leaves` must be true.
    player_leads, player_leaves = me == sent.InitiatorUserId, me == sent.SupporterId
    if slot is None or player_leads == player_leaves:
        raise Refusal(UNKNOWN, "User is not supporter")
    if player_leaves:
        slot.UserId = slot.TroopsInfo = None
        for unit in own_units_in_attack(game, sent.InitiatorUserId, sent.CooperativeAttackId):
            withdraw_from_attack(game, unit)
        return game.refresh_client()  # The client doesn't know when the troops are home.
    remove_participant(game, find_own_attack(game, sent.CooperativeAttackId), sent.SupporterId)


def attacks_of_alliance(game: Game) -> AllianceCooperativeAttackData:
    """Returns all joint attacks that members of the alliance have planned. Those of the player have another type of
    record, so they are converted."""
    planned_by_player = [AllianceCooperativeAttack(
        InitiatorUserId=game.user.Id, AttackId=attack.Id, TargetSectorId=attack.TargetSectorId,
        BuffUsed=attack.BuffUsed, BuffExpirationTime=attack.BuffExpirationTime, DepartureTime=attack.DepartureTime,
        MovingToTargetTime=attack.MovingToTargetTime, Slots=attack.Slots, MaxConsumption=attack.MaxConsumption,
        Comment=attack.Comment) for attack in own_attacks(game)]
    return AllianceCooperativeAttackData(Revision=game.data.Revision,
                                         Attacks=[*planned_by_player, *alliance_attacks(game)])


@query("GetAllianceCooperativeAttackData", dict)
def get_alliance_attacks(game: Game, sent: dict[str, Any]) -> AllianceCooperativeAttackData:
    return attacks_of_alliance(game)
