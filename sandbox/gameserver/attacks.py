"""Joint attacks: whose turn it is to leave, and with whom."""

from __future__ import annotations

from typing import Any, Iterator

from .armies import Counts, attack_power, counts_of, defence_power, stay_at, troops_of
from .bonuses import technology_levels
from .deeds import asks_for_joint_attack, open_conditions
from .game import Game
from .marches import go_home, location_note, set_state, travel_time, user_note, way
from .others import garrison
from .records.enums import AllianceMemberRankId, MarchOrderId, ObjectTypeId
from .records.player import SupportTroops, TroopsPayload, Unit
from .strength import Scene, attack_of, defence_of
from .times import MINUTE_MS, TICKS_PER_MS
from .works import Work, aside

LESSON_MINUTES = 5  # to decide in


def upkeep_limit(game: Game) -> float:
    """How much the troops of one attack may cost, by the technologies of who starts it."""
    return float(sum((level.ArmySizeLimitBonus or {}).get("a", 0) for _, level in technology_levels(game)))


def own_attacks(game: Game) -> list[dict[str, Any]]:
    return (game.data.WorldData.CooperativeAttackData or {}).get("a", [])


def alliance_attacks(game: Game) -> list[dict[str, Any]]:
    """Those of the others, as every member sees them."""
    return game.state.setdefault("jointAttacks", [])


def troops_info(game: Game, army: Counts) -> dict[str, float]:
    """Of another player."""
    return {"a": float(round(attack_power(game, army))), "d": float(round(defence_power(game, army)))}


def own_troops_info(game: Game, army: Counts) -> dict[str, float]:
    return {"a": float(round(attack_of(game, army, Scene()))), "d": float(round(defence_of(game, army, Scene())))}


def plan(game: Game, note: dict[str, Any], target: dict[str, Any], minutes: int) -> None:
    """Another player gathers the alliance against a place."""
    rules = game.configuration.data.CooperativeAttackData
    slots: list[dict[str, Any]] = [{"i": note["i"]} if number < rules["n"] + 1 else {} for number in range(rules["x"])]
    slots[0] |= {"u": note["i"], "d": troops_info(game, garrison(note))}
    alliance_attacks(game).append({
        "u": note["i"], "i": game.data.Revision, "t": -target["i"], "s": slots, "m": upkeep_limit(game),
        "d": game.data.NormalizationTime + minutes * MINUTE_MS, "a": 5 * MINUTE_MS * TICKS_PER_MS,
        "c": f"To the {target['a']}!"})
    game.raise_revision()


@aside
def lessons(game: Game) -> Iterator[Work]:
    """Whoever is to learn it by a quest is called to a joint attack, as soon as his rank allows it."""
    own, me = game.data.AllianceData.AllianceId, game.user.Id
    if (game.data.AllianceData.RankId or AllianceMemberRankId.Trainee) >= AllianceMemberRankId.Trainee:
        return
    allies = [note for note in game.state["userNotes"] if own is not None and note.get("x") == own]
    towers = [note for note in game.state["locationNotes"] if "t" in note and "c" not in note]
    is_under_way = alliance_attacks(game) or any(
        unit.CooperativeAttackId is not None for unit in game.data.WorldData.Units if unit.OwnerUserId == me)
    if allies and towers and not is_under_way and any(map(asks_for_joint_attack, open_conditions(game))):
        leader, tower = max(allies, key=lambda note: note["l"]), min(towers, key=lambda note: note["t"]["l"])
        way_there = travel_time(game, {int(ObjectTypeId.InfantryUnit1): 1}, leader["i"], 0, MarchOrderId.Reinforcement)
        minutes = way_there // MINUTE_MS + LESSON_MINUTES
        yield game.data.NormalizationTime, lambda game, now: plan(game, leader, tower, minutes)


def order_for(game: Game, target: int) -> MarchOrderId:
    if target > 0:
        return MarchOrderId.Robbery
    note = location_note(game, target)
    return MarchOrderId.Occupation if note is not None and "t" in note else MarchOrderId.Attack


def change_counter(game: Game, by: int, moves_date: bool) -> None:
    """So many can be started in a row; one more each time that the recovery takes."""
    attacks, rules = game.data.WorldData.CooperativeAttackData, game.configuration.data.CooperativeAttackData
    recovery = rules["r"] * MINUTE_MS
    if by < 0:
        if moves_date and "d" not in attacks:
            attacks["d"] = game.clock.now() + recovery
        attacks["c"] -= 1
        return
    attacks["c"] = min(attacks["c"] + 1, rules["d"])
    if attacks["c"] >= rules["d"]:
        attacks.pop("d", None)
    elif moves_date and "d" in attacks:
        attacks["d"] += recovery


def depart(game: Game, attack: dict[str, Any]) -> Unit:
    """With all who are there by now; those still on their way to the player turn back."""
    world, me = game.data.WorldData, game.user.Id
    waiting, target = stay_at(game, me, attack["i"]), attack["t"]
    order = order_for(game, target)
    payload = TroopsPayload(Order=order, RobResources=False, Troops=troops_of(counts_of(waiting.TroopsPayload.Troops)),
                            GeneralsSquad=waiting.TroopsPayload.GeneralsSquad)
    length = travel_time(game, counts_of(payload.Troops), target, 0, order)
    for unit in list(world.Units):
        if unit.CooperativeAttackId != attack["i"] or unit.TargetUserId != me:
            continue
        world.Units.remove(unit)
        if unit.OwnerUserId != me and unit.StateInTargetSector is not None:
            payload.SupportTroops.append(SupportTroops(OwnerUserId=unit.OwnerUserId, Troops=unit.TroopsPayload.Troops))
    world.LastUnitId += 1
    unit = Unit(UnitId=world.LastUnitId, OwnerUserId=me, TargetUserId=target, TargetTypeId=0,
                CooperativeAttackId=attack["i"], TroopsPayload=payload)
    set_state(unit, "StateMovingForward", way(game.data.NormalizationTime, length))
    if "b" in attack:
        unit.UsedBlackMarketItems = [attack["b"]]
    world.Units.append(unit)
    own_attacks(game).remove(attack)
    return unit


def depart_with_others(game: Game, attack: dict[str, Any]) -> None:
    """Another player's attack leaves. The player's troops come along if they are with him by now."""
    alliance_attacks(game).remove(attack)
    now, target, initiator = game.data.NormalizationTime, attack["t"], attack["u"]
    for unit in game.data.WorldData.Units:
        if (unit.CooperativeAttackId, unit.OwnerUserId, unit.TargetUserId) != (attack["i"], game.user.Id, initiator):
            continue
        if unit.StateInTargetSector is None:
            go_home(unit, now, now - unit.StateMovingForward.DepartureTime)
            continue
        note = user_note(game, initiator)
        unit.TargetUserId, unit.TroopsPayload.Order = target, order_for(game, target)
        unit.TroopsPayload.SupportTroops = [SupportTroops(OwnerUserId=initiator, Troops=troops_of(garrison(note)))]
        length = travel_time(game, counts_of(unit.TroopsPayload.Troops), target, 0, unit.TroopsPayload.Order)
        set_state(unit, "StateMovingForward", way(now, length))
    game.raise_revision()
