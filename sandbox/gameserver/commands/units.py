"""Requests that send units over the map or call them back."""

from __future__ import annotations

from math import ceil

from ..alliance.joint_attacks import check_share, find_attack, own_units_in_attack, update_shown_troops
from ..army.abilities import Ability, abilities_in_attack, ability_power, hide_sudden_attack, roll_abilities
from ..army.armies import (
    Counts, bunker_unit, counts_of, guests_at_base, occupies, require_troops, take_from, total_counts, troops_of,
    unit_staying_at)
from ..army.flows import check_caravan, count_caravan
from ..army.journeys import split_off
from ..army.limits import army_limit, check_army_size, check_bunker, check_deposits, check_marches
from ..army.marches import MISSILE_MS, caravan_time, is_deposit, moving_state, new_unit, place_of, travel_time
from ..army.missiles import take_missiles
from ..army.robberies import use_up_robbery
from ..configuration import amounts
from ..errors import (
    GENERAL_NOT_FOUND, LOOT_NOT_CHOSEN, MINE_IS_CLOSED, MINE_LEVEL_TOO_HIGH, MINE_LEVEL_TOO_LOW, OBJECT_NOT_FOUND,
    TARGET_HAS_MOVED, UNIT_NOT_FOUND, UNKNOWN, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..heroes.generals import record_use_of_generals
from ..heroes.powers import Effect, drop_shield, running_effects, use_effect
from ..mail.chat_rooms import reload_location
from ..map.deposits import is_exhausted, load_from_deposit
from ..map.external_buildings import travel_time_to_slot
from ..notes import is_location, is_player, location_note
from ..players import acquaintances
from ..records.belongings import GeneralsSquad
from ..records.enums import MapObjectTypeId, MarchOrderId
from ..records.envelope import UnitSendInput
from ..records.player import TradingPayload, Troops, TroopsPayload, Unit, UnitStatePendingDepartureBack
from ..records.social import LocationNote
from ..sector.economy import charge_player
from ..simulation import add_to_statistic
from ..times import SECOND_MS
from .generals import available_general, require_alive
from .registry import action


@action("SendUnit", UnitSendInput)
def send_unit(game: Game, sent: UnitSendInput) -> Unit:
    """Sends troops, missiles or a caravan to a target. The client uses the same request for all other movements of
    troops: to send other players' reinforcements home, to send more troops to a joint attack, to move troops between
    the player's own places, and to call them back."""
    payload, me = sent.TroopsPayload, game.user.Id
    is_to_me = sent.TargetUserId == me and sent.TargetTypeId == MapObjectTypeId.UserOrLocation
    if (payload is None) == (sent.TradingPayload is None):
        raise Refusal(UNKNOWN, "Either troops or goods are sent")
    if payload is not None:
        # The client must not choose the loot or the troops of other players. The server fills them in later.
        payload.Resources = payload.Screws = payload.SupportTroops = payload.SupportGenerals = None
        order = payload.Order
        if sent.OwnerUserId != me:  # The troops belong to another player and stay at the player's base.
            return send_guests_home(game, sent)
        if sent.CooperativeAttackId is not None:
            return strengthen_attack(game, sent)
        if is_to_me and sent.TargetExternalSlotId is not None:
            return move_to_own_building(game, sent)
        if is_to_me and order in (MarchOrderId.Bunker, MarchOrderId.Return):
            return move_to_bunker(game, payload)
        if order == MarchOrderId.Return:
            return recall_stationed_troops(game, sent)
    if sent.OwnerUserId != me or is_to_me:
        raise Refusal(UNKNOWN, "Units go to others")
    place = place_of(game, sent.TargetUserId, sent.TargetTypeId, sent.TargetExternalSlotId)
    if place is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is nothing to go to")
    is_base_or_location = sent.TargetTypeId == MapObjectTypeId.UserOrLocation and sent.TargetExternalSlotId is None
    known_place = sent.KnownTargetMapPos
    if is_base_or_location and known_place is not None and (known_place.X, known_place.Y) != place:
        raise Refusal(TARGET_HAS_MOVED, "The target has moved since the player saw it")
    check_marches(game, sent)
    return send_caravan(game, sent) if payload is None else send_army(game, sent)


def check_army(game: Game, troops: Troops | None, bunker_troops: Troops | None, squad: GeneralsSquad | None) -> Counts:
    """Refuses the request if the player doesn't have these troops at the base and in the bunker, if a general is dead
    or away, or if the army would be empty. Returns the sum of the troops from both places by type."""
    from_base = counts_of(troops)
    from_bunker = counts_of(bunker_troops)
    bunker = bunker_unit(game)
    require_troops(game.data.TroopsData.Troops, from_base)
    require_troops(bunker.TroopsPayload.Troops if bunker else None, from_bunker)
    generals = squad.GeneralIds.raw if squad else []
    has_duplicates = len(set(generals)) < len(generals)
    if has_duplicates:
        raise Refusal(GENERAL_NOT_FOUND, "A general goes once")
    for general_id in generals:
        require_alive(available_general(game, general_id))
    if not from_base and not from_bunker and not generals:
        raise Refusal(WRONG_TROOPS_COUNT, "Somebody has to go")
    return total_counts(from_base, from_bunker)


def take_army(game: Game, troops: Troops | None, bunker_troops: Troops | None) -> None:
    """Takes troops from the base and from the bunker."""
    take_from(game.data.TroopsData.Troops, counts_of(troops))
    if counts_of(bunker_troops):
        split_off(game, bunker_unit(game), TroopsPayload(Troops=bunker_troops))


def check_mine(game: Game, location: LocationNote | None) -> None:
    """Refuses a march to a mine that is exhausted, or that is for players of other levels. The player may always send
    troops to a mine that they hold. If the target isn't a mine, nothing is checked."""
    mine, level = location and location.MineInfo, game.data.Account.Level
    if not mine or location.OccupantUserId == game.user.Id:
        return
    if is_exhausted(game, location):
        raise Refusal(MINE_IS_CLOSED, "The mine is closed")
    if level < (mine.AttackersMinimalLevel or 0):
        raise Refusal(MINE_LEVEL_TOO_LOW, "User level is too low")
    if mine.AttackersMaximalLevel is not None and level > mine.AttackersMaximalLevel:
        raise Refusal(MINE_LEVEL_TOO_HIGH, "User level is too high")


def send_missiles(game: Game, sent: UnitSendInput) -> Unit:
    """Fires missiles at a target, which they reach after a fixed time. This ends the player's own shield."""
    payload = sent.TroopsPayload
    take_missiles(game, payload.Troops)
    if is_player(sent.TargetUserId):
        acquaintances.record_sending(game, sent.TargetUserId, payload.Order)
    strike = new_unit(game, sent.OwnerUserId, sent.TargetUserId, TargetTypeId=sent.TargetTypeId, TroopsPayload=payload,
                      StateMovingForward=moving_state(game.now, MISSILE_MS))
    drop_shield(game, strike)
    return strike


def check_march(game: Game, sent: UnitSendInput, place: LocationNote | None) -> Counts:
    """Refuses a march if the player lacks the troops, if there are too many of them, or if they can't carry out the
    order at this target. `place` is the target if it isn't a player. Returns the troops by type."""
    payload = sent.TroopsPayload
    # The player can choose which resource the troops take first in a robbery, but only while the effect ChosenLoot
    # is active.
    if payload.PrioritizedRobberyResourceType is not None and not running_effects(game, Effect.ChosenLoot):
        raise Refusal(LOOT_NOT_CHOSEN, "Nothing lets the player choose the loot")
    check_mine(game, place)
    army = check_army(game, payload.Troops, sent.BunkerTroops, payload.GeneralsSquad)
    check_army_size(game, army, army_limit(game, sent.TargetUserId, sent.TargetTypeId))
    if place and is_deposit(place) and payload.Order == MarchOrderId.Occupation:
        check_deposits(game, sent.TargetUserId)  # The player can hold only a few deposits at a time.
    return army


def send_army(game: Game, sent: UnitSendInput) -> Unit:
    """Sends troops from the base and the bunker to a target. If the order is a missile strike, sends missiles instead.
    Decides at random which special abilities the troops have on this march. An attack on others ends the player's own
    shield."""
    payload = sent.TroopsPayload
    order = payload.Order
    target = sent.TargetUserId
    if sent.TargetTypeId == MapObjectTypeId.GeneralMonster:
        raise Refusal(UNKNOWN, "Only generals fight monsters")
    if order == MarchOrderId.MissileStrike:
        return send_missiles(game, sent)
    place = location_note(game, target)
    army = check_march(game, sent, place)
    # roll_abilities() returns the same result again for the same `occasion`. The id of the last unit is different for
    # each march, so each march has its own result.
    abilities = roll_abilities(game, army, abilities_in_attack(place, sent.TargetTypeId, order),
                               occasion=game.data.WorldData.LastUnitId)
    travel_ms = travel_time(
        game, army, target, order, sent.TargetTypeId, from_bunker=bool(counts_of(sent.BunkerTroops)),
        least_speed=ability_power(abilities, Ability.Speed), slot=sent.TargetExternalSlotId)
    is_to_player_or_location = sent.TargetTypeId == MapObjectTypeId.UserOrLocation
    loot_factor = 0.0
    if order == MarchOrderId.Robbery and is_to_player_or_location:
        loot_factor = prepare_robbery(game, payload, target)
    take_army(game, payload.Troops, sent.BunkerTroops)
    record_use_of_generals(game, payload.GeneralsSquad, sent.TargetTypeId, order)
    payload.Troops = troops_of(army)
    if is_to_player_or_location:
        record_departure(game, target, place, order, army)
    unit = new_unit(game, sent.OwnerUserId, target, TargetTypeId=sent.TargetTypeId, TroopsPayload=payload,
                    TargetExternalSlotId=sent.TargetExternalSlotId,
                    StateMovingForward=moving_state(game.now, travel_ms),
                    SpecialAbilities=abilities or None)
    if loot_factor:
        game.state.MoreLoot[str(unit.UnitId)] = loot_factor
    hide_sudden_attack(game, unit)  # only if the unit has the ability SuddenAttack
    drop_shield(game, unit)  # only if the unit attacks others
    return unit


def prepare_robbery(game: Game, payload: TroopsPayload, target: int) -> float:
    """Counts a robbery towards the player's daily limit. If the limit was already reached, the troops still march, but
    bring no resources home (`RobResources`). If the player has the effect MoreLoot, also uses it once, and returns the
    factor by which it raises the loot. Returns 0 without this effect. A robbery of a base that the player's troops
    occupy doesn't count, and doesn't use the effect."""
    payload.RobResources = True
    if occupies(game, target):
        return 0.0
    payload.RobResources = use_up_robbery(game)
    if payload.PrioritizedRobberyResourceType is not None:
        game.data.Account.PriorityResourceTypeId = payload.PrioritizedRobberyResourceType
    return use_effect(game, Effect.MoreLoot)


def record_departure(game: Game, target: int, location: LocationNote | None, order: int, army: Counts) -> None:
    """Counts a march in the player's statistics, and records it for the lists of friends and enemies. `location` is the
    target if it isn't a player."""
    is_help = order == MarchOrderId.Reinforcement
    if is_player(target):
        if is_help:
            add_to_statistic(game, "ReinforcementTroopsSent", sum(army.values()))
        acquaintances.record_sending(game, target, order)
    elif is_help and (location.TowerInfo or is_deposit(location)):  # The client also records help for these places.
        acquaintances.record_interaction(game, target, acquaintances.SENT_TROOPS)


def strengthen_attack(game: Game, sent: UnitSendInput) -> Unit:
    """Sends more troops to a joint attack in which the player already takes part. They go to the base of the attack's
    leader."""
    payload, leader = sent.TroopsPayload, sent.TargetUserId
    attack = find_attack(game, leader, sent.CooperativeAttackId)
    if attack.Slots.find(UserId=game.user.Id) is None:
        raise Refusal(UNKNOWN, "The player takes no part")
    army = check_army(game, payload.Troops, sent.BunkerTroops, payload.GeneralsSquad)
    check_share(game, attack, leader, sent.CooperativeAttackId, army)
    travel_ms = travel_time(game, army, leader, MarchOrderId.Reinforcement,
                            from_bunker=bool(counts_of(sent.BunkerTroops)))
    take_army(game, payload.Troops, sent.BunkerTroops)
    record_use_of_generals(game, payload.GeneralsSquad, MapObjectTypeId.UserOrLocation, MarchOrderId.Attack)
    payload.Troops = troops_of(army)
    unit = new_unit(game, sent.OwnerUserId, leader, TroopsPayload=payload,
                    CooperativeAttackId=sent.CooperativeAttackId,
                    StateMovingForward=moving_state(game.now, travel_ms))
    update_shown_troops(game, attack, own_units_in_attack(game, leader, sent.CooperativeAttackId))
    add_to_statistic(game, "ReinforcementTroopsSent", sum(army.values()))
    if leader != game.user.Id:
        acquaintances.record_sending(game, leader, payload.Order)
    game.refresh_client()  # The attack lists each member's troops. The client doesn't update this list itself.
    return unit


def send_caravan(game: Game, sent: UnitSendInput) -> Unit:
    """Sends a caravan with resources or a part of a drawing to another player. If the resources don't fit into one
    caravan, several caravans travel together. The statistics and the daily limits count them as one."""
    if sent.TargetTypeId != MapObjectTypeId.UserOrLocation or is_location(sent.TargetUserId):
        raise Refusal(UNKNOWN, "Caravans go to players")
    goods = amounts(sent.TradingPayload.Resources)
    construction = game.data.ConstructionData
    if min(goods) < 0:
        raise Refusal(UNKNOWN, "Nobody can send less than nothing")
    check_caravan(game, sent.TargetUserId, sent.TradingPayload)
    charge_player(game, goods)
    # The resource with the largest amount decides how many caravans are needed. If the player sends only a part of a
    # drawing and no resources, one caravan is enough.
    number_of_caravans = ceil(max(goods) / construction.CaravanCapacity) or 1
    load = TradingPayload(Resources=sent.TradingPayload.Resources, DrawingPart=sent.TradingPayload.DrawingPart,
                          NumberOfCaravans=number_of_caravans,
                          CaravanSpeed=construction.CaravanSpeed)
    add_to_statistic(game, "CaravansSent", 1)
    count_caravan(game, sent.TargetUserId, load)
    acquaintances.record_sending(game, sent.TargetUserId, order=None)
    travel_ms = caravan_time(game, construction.CaravanSpeed, sent.TargetUserId)
    return new_unit(game, sent.OwnerUserId, sent.TargetUserId, TargetTypeId=sent.TargetTypeId, TradingPayload=load,
                    StateMovingForward=moving_state(game.now, travel_ms))


def move_to_bunker(game: Game, payload: TroopsPayload) -> Unit:
    """Moves troops from the base into the bunker, or back. This takes a second."""
    me, is_to_bunker = game.user.Id, payload.Order == MarchOrderId.Bunker
    from_base, from_bunker = (payload.Troops, None) if is_to_bunker else (None, payload.Troops)
    army = check_army(game, from_base, from_bunker, squad=None)
    if is_to_bunker:
        check_bunker(game, army)  # The bunker must have room for the troops.
    take_army(game, from_base, from_bunker)
    # The order is `Bunker` in both directions. Only the state says whether the troops go in or come back.
    moving = TroopsPayload(Order=MarchOrderId.Bunker, RobResources=False, Troops=payload.Troops)
    state = "StateMovingForward" if is_to_bunker else "StateMovingBack"
    return new_unit(game, me, me, TroopsPayload=moving, **{state: moving_state(game.now, SECOND_MS)})


def move_to_own_building(game: Game, sent: UnitSendInput) -> Unit:
    """Sends troops from the base to one of the player's buildings on the map, or from there back to the base."""
    payload = sent.TroopsPayload
    me = game.user.Id
    slot = sent.TargetExternalSlotId
    if game.data.ExternalSlotsData.Slots.find(Id=slot) is None:
        raise Refusal(OBJECT_NOT_FOUND, "The player has no such place")
    returns = payload.Order == MarchOrderId.Return
    state = "StateMovingBack" if returns else "StateMovingForward"
    if returns:
        stationed = unit_staying_at(game, me, slot=slot)
        if stationed is None:
            raise Refusal(UNIT_NOT_FOUND, "Unit not found")
        split_off(game, stationed, payload)
    else:
        army = check_army(game, payload.Troops, sent.BunkerTroops, payload.GeneralsSquad)
        check_army_size(game, army, army_limit(game, me))
        take_army(game, payload.Troops, sent.BunkerTroops)
        payload.Troops = troops_of(army)
        add_to_statistic(game, "ReinforcementTroopsSent", sum(army.values()))
    return new_unit(game, me, me, TargetExternalSlotId=slot, TroopsPayload=payload,
                    **{state: moving_state(game.now, travel_time_to_slot(game))})


def recall_stationed_troops(game: Game, sent: UnitSendInput) -> Unit:
    """Calls back some or all troops that stay with another player or at a location. They leave a second later. If they
    leave a deposit, they take their share of what has been mined."""
    stationed = unit_staying_at(game, sent.TargetUserId, slot=sent.TargetExternalSlotId)
    if stationed is None:
        raise Refusal(UNIT_NOT_FOUND, "Unit not found")
    if not counts_of(sent.TroopsPayload.Troops) and not sent.TroopsPayload.GeneralsSquad:
        raise Refusal(WRONG_TROOPS_COUNT, "Somebody has to go")
    split_off(game, stationed, sent.TroopsPayload)
    departure = UnitStatePendingDepartureBack(DesiredDepartureTime=game.now + SECOND_MS)
    leaving = new_unit(game, sent.OwnerUserId, sent.TargetUserId, TargetTypeId=stationed.TargetTypeId,
                       TargetExternalSlotId=sent.TargetExternalSlotId, TroopsPayload=sent.TroopsPayload,
                       StatePendingDepartureBack=departure)
    note = location_note(game, sent.TargetUserId)
    if note and is_deposit(note) and note.OccupantUserId == game.user.Id:
        load_from_deposit(game, note, leaving, game.now)
        reload_location(game, note)
    return leaving


def send_guests_home(game: Game, sent: UnitSendInput) -> Unit:
    """Sends home some or all reinforcements of another player from the player's base. Troops that wait there for a
    joint attack stay."""
    guests = next((unit for unit in guests_at_base(game)
                   if unit.OwnerUserId == sent.OwnerUserId and unit.CooperativeAttackId is None), None)
    if guests is None:
        raise Refusal(UNIT_NOT_FOUND, "Unit not found")
    split_off(game, guests, sent.TroopsPayload)
    travel_ms = travel_time(game, counts_of(sent.TroopsPayload.Troops), sent.OwnerUserId, MarchOrderId.Return)
    return new_unit(game, sent.OwnerUserId, game.user.Id, TroopsPayload=sent.TroopsPayload,
                    StateMovingBack=moving_state(game.now, travel_ms))
