"""What the player holds outside of his base, and what comes of it when others attack there: his buildings, his mines
and the towers of his alliance."""

from __future__ import annotations

from typing import Any

from ..alliance.towers import allies_at, end_upgrades, fortifications, tower_of
from ..army.armies import (
    Counts, attack_power, counts_of, defence_power, fallen, stay_at, to_hospital, total_counts, troops_of, without)
from ..army.marches import go_home, is_deposit, occupy, send_survivors_home, travel_time
from ..army.ranks import gain_battle_experience
from ..army.reports import in_report, send_report
from ..army.strength import Scene, advantage, defence_of, fortified_for, scene_of
from ..game import Game
from ..mail.chat_rooms import tower_taken
from ..notes import user_note
from ..players import acquaintances, others
from ..quests.deeds import leave_deposit
from ..records.battles import BattleResult, ExternalSlotResult
from ..records.belongings import ExternalBuilding
from ..records.enums import MarchOrderId, TargetObjectTypeId, TroopsGroupId
from ..records.player import TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from .external_buildings import break_building, external_building_level, time_to_place, working

PERCENTS_BY_LEVEL = 5  # without fortifications


def holdings(game: Game) -> list[ExternalBuilding | LocationNote]:
    own = game.data.AllianceData.AllianceId
    return [*working(game), *(note for note in game.places if note.OccupantUserId == game.user.Id
                              or note.TowerInfo and own is not None and note.OccupantAllianceId == own)]


def resist(game: Game, garrison: Unit | None, unit: Unit, time: int, place: TargetObjectTypeId,
           allies: Counts | None = None, **where: Any) -> BattleResult:
    """Lets a garrison and the player's allies fight the attackers, and returns the report. Removes the fallen troops of
    all of them."""
    own = counts_of(garrison.TroopsPayload.Troops if garrison else None)
    attackers = counts_of(unit.TroopsPayload.Troops)
    scene = (scene_of(game, garrison) if garrison else Scene())._replace(**where)
    note = user_note(game, unit.OwnerUserId) if unit.TroopsPayload.GeneralsSquad else None
    enemy = others.general(note) if note else None
    scene = scene._replace(advantage=advantage(game, scene.generals[0] if scene.generals else None, enemy))
    power = attack_power(game, attackers)
    own_power = defence_of(game, own, scene) + sum(
        defence_power(game, {kind: number}) * (1 + fortified_for(game, kind, scene) / 100)
        for kind, number in (allies or {}).items())
    lost, attackers_lost = fallen(own, own_power, power), fallen(attackers, power, own_power)
    unit.TroopsPayload.Troops = troops_of(without(attackers, attackers_lost))
    if garrison:
        garrison.TroopsPayload.Troops = troops_of(without(own, lost))
    to_hospital(game, lost, place, False, True)
    report = BattleResult(
        Time=time, SectorUserId=unit.TargetUserId, SectorTypeId=0, AttackerUserId=unit.OwnerUserId,
        DefenderUserId=game.user.Id, AttackerTroopsOrder=unit.TroopsPayload.Order, AttackerWon=power > own_power,
        TroopsInitial=troops_of(own), TroopsLosses=troops_of(lost), OpponentTroopsInitial=troops_of(attackers),
        OpponentTroopsLosses=troops_of(attackers_lost), GeneralsInitial=in_report(scene.generals),
        DefenderElement=scene.generals[0].Element if scene.generals else None,
        OponentGeneralsInitial=in_report([enemy] if enemy else []), AttackerElement=enemy.Element if enemy else None)
    if allies:
        report.FriendlyTroopsInitial = troops_of(total_counts(own, allies))
        report.FriendlyTroopsLosses = troops_of(total_counts(lost, fallen(allies, own_power, power)))
    gain_battle_experience(game, report, own, attackers_lost, False)
    return report


def withdraw_generals(game: Game, garrison: Unit | None, time: int) -> None:
    """When nobody of them is left, but maybe generals."""
    if garrison is None or counts_of(garrison.TroopsPayload.Troops):
        return
    if not garrison.TroopsPayload.GeneralsSquad:
        return game.data.WorldData.Units.remove(garrison)
    outside = garrison.TargetExternalSlotId is not None
    go_home(garrison, time, time_to_place(game) if outside else travel_time(
        game, {}, garrison.TargetUserId, garrison.TargetTypeId, MarchOrderId.Return))


def place_in_report(game: Game, unit: Unit) -> ExternalSlotResult | None:
    """Returns the attacked building of the player for the report, or None if the building doesn't work any more."""
    building = next((each for each in working(game) if each.SlotId == unit.TargetExternalSlotId), None)
    return None if building is None else ExternalSlotResult(
        SlotId=building.SlotId, BuildingTypeId=building.TypeId, Level=building.ConstructionInfo.Level)


def defend_building(game: Game, unit: Unit, time: int) -> None:
    """It has to be repaired when nobody holds it."""
    place = place_in_report(game, unit)
    if place is None:
        return go_home(unit, time)
    building = next(each for each in working(game) if each.SlotId == place.SlotId)
    garrison = stay_at(game, game.user.Id, slot=place.SlotId)
    report = resist(game, garrison, unit, time, TargetObjectTypeId.Sector)
    withdraw_generals(game, garrison, time)
    if report.AttackerWon:
        place.ScrewsForDestruction = external_building_level(game, building).ScrewsForDestruction
        break_building(game, building)
    report.ExternalSlotResult = place
    send_report(game, report)
    acquaintances.record_interaction(game, unit.OwnerUserId, acquaintances.ATTACKED_BY, report)
    send_survivors_home(game, unit, time)


def fortified(game: Game, note: LocationNote) -> dict[int, int]:
    """Returns the bonus in percent that a tower gives each group of its defenders."""
    levels, tower = game.configuration.data.TowerData.FortificationLevelInfos, tower_of(game, note)
    total: dict[int, int] = {}
    if not game.has_feature("towers_fortification_enabled"):
        return dict.fromkeys(TroopsGroupId, PERCENTS_BY_LEVEL * tower.Level)
    for built in fortifications(tower):
        if built.Level:
            for group, percents in levels.get(built.TypeId)[built.Level - 1].DefenceTroopsBonusByGroupId.items():
                total[group] = total.get(group, 0) + percents
    return total


def storm(game: Game, enemy: UserNote, note: LocationNote, troops: Counts, time: int) -> None:
    """A mine or a tower, which the enemy then holds. In a tower allies of the player help him."""
    garrison, is_tower = stay_at(game, -note.Id), note.TowerInfo is not None
    unit = Unit(OwnerUserId=enemy.Id, TargetUserId=-note.Id, TroopsPayload=TroopsPayload(
        Order=MarchOrderId.Attack if is_tower else MarchOrderId.Occupation, Troops=troops_of(troops)))
    if is_tower:
        allies = allies_at(game, note)
        end_upgrades(note, tower_of(game, note), time)
        report = resist(game, garrison, unit, time, TargetObjectTypeId.Tower,
                        counts_of(allies.TroopsPayload.Troops if allies else None),
                        fortified=fortified(game, note))
        report.DefenderUserId = -note.Id
        if report.AttackerWon:
            lose_tower(game, note, enemy, time)
    else:
        report = resist(game, garrison, unit, time, TargetObjectTypeId.Mine, at_deposit=is_deposit(note))
        if report.AttackerWon or not counts_of(garrison.TroopsPayload.Troops):
            leave_deposit(game)
            occupy(note, enemy.Id if report.AttackerWon else None, time)
    withdraw_generals(game, garrison, time)
    if garrison:
        send_report(game, report)
        acquaintances.record_interaction(game, enemy.Id, acquaintances.ATTACKED_BY, report)


def lose_tower(game: Game, note: LocationNote, enemy: UserNote, time: int) -> None:
    """With the places that were paid for."""
    own = game.data.AllianceData.AllianceId
    tower_of(game, note).UnitSlots = []
    note.OccupantAllianceId, note.OccupationStartTime = enemy.AllianceId, time
    note.Revision += 1
    tower_taken(game, note, enemy.AllianceId, own)
