"""Joint attacks that the player starts. Nobody joins him, and they wait until he calls them off."""

from __future__ import annotations

from typing import Any

from ..errors import OBJECT_NOT_FOUND, WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..records.envelope import CancelCooperativeAttackInput, ScheduleCooperativeAttackInput
from ..records.player import TroopsPayload, Unit
from ..simulation import WAY_MS
from ..times import SECOND_MS, TICKS_PER_MS
from .registry import action
from .units import take_troops

REINFORCEMENT = 5
SLOTS = 6
UPKEEP_LIMIT = 9000


@action("ScheduleCooperativeAttack", ScheduleCooperativeAttackInput)
def schedule_attack(game: Game, sent: ScheduleCooperativeAttackInput) -> dict[str, Any]:
    if sent.Troops is None or not sent.ScheduledMinutes:
        raise Refusal(WRONG_TROOPS_COUNT, "Somebody has to wait for the others")
    take_troops(game, dict(sent.Troops.CountByType.items()))
    world, me = game.data.WorldData, game.user.Id
    if world.CooperativeAttackData is None:
        world.CooperativeAttackData = {"n": 1, "a": [], "c": 2}
    attacks = world.CooperativeAttackData
    attack_id = attacks["n"]
    attacks["n"] += 1
    attacks["c"] -= 1
    open_slots = [{"i": me, "u": me, "d": {}}, {"i": me}]
    attacks["a"].append({
        "i": attack_id, "t": sent.TargetSectorId, "k": 4, "a": WAY_MS * TICKS_PER_MS, "m": UPKEEP_LIMIT,
        "d": game.data.NormalizationTime + sent.ScheduledMinutes * 60 * SECOND_MS, "c": sent.Comment,
        "s": open_slots + [{} for _ in range(SLOTS - len(open_slots))]})
    unit = Unit(UnitId=world.LastUnitId + 1, OwnerUserId=me, TargetUserId=me, TargetTypeId=0,
                CooperativeAttackId=attack_id, StateInTargetSector={},
                TroopsPayload=TroopsPayload(Order=REINFORCEMENT, RobResources=False, Troops=sent.Troops))
    world.LastUnitId = unit.UnitId
    world.Units.append(unit)
    return {"i": attack_id, "u": unit.data}


@action("CancelCooperativeAttack", CancelCooperativeAttackInput)
def cancel_attack(game: Game, sent: CancelCooperativeAttackInput) -> None:
    world = game.data.WorldData
    unit = world.Units.find(CooperativeAttackId=sent.CooperativeAttackId)
    if unit is None or sent.CooperativeAttackId is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such attack")
    attacks = world.CooperativeAttackData["a"]
    attacks[:] = [attack for attack in attacks if attack["i"] != sent.CooperativeAttackId]
    home = game.data.TroopsData.Troops.CountByType
    for kind, number in unit.TroopsPayload.Troops.CountByType.items():
        home[kind] = home.get(kind, 0) + number
    world.Units.remove(unit)
