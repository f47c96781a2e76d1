"""Attacks on what the player holds on the map: buildings, mines and towers of the alliance."""

from __future__ import annotations

from typing import Any

from ..alliance.towers import allies_at, end_upgrades, fortifications, tower_of
from ..army.armies import (
    Counts, attack_power, counts_of, counts_without, defence_power, losses_in_battle, record_losses, total_counts,
    troops_of, unit_staying_at)
from ..army.marches import go_home, is_deposit, occupy, send_survivors_home, travel_time
from ..army.ranks import gain_battle_experience
from ..army.reports import in_report, send_report
from ..army.strength import Scene, advantage, defence_of, fortified_for, scene_of
from ..game import Game
from ..mail.chat_rooms import tower_taken
from ..notes import target_id, user_note
from ..players import acquaintances, others
from ..quests.deeds import leave_deposit
from ..records.battles import BattleResult, ExternalSlotResult
from ..records.belongings import ExternalBuilding
from ..records.enums import MarchOrderId, TargetObjectTypeId, TroopsGroupId
from ..records.player import TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from .external_buildings import break_building, external_building_level, time_to_place, working_buildings

PERCENTS_BY_LEVEL = 5  # the bonus of a tower for each level if fortifications are disabled


def holdings(game: Game) -> list[ExternalBuilding | LocationNote]:
    own_alliance_id = game.data.AllianceData.AllianceId
    places = [note for note in game.locations if note.OccupantUserId == game.user.Id
              or note.TowerInfo and own_alliance_id is not None and note.OccupantAllianceId == own_alliance_id]
    return [*working_buildings(game), *places]


def defend_place(game: Game, garrison: Unit | None, unit: Unit, time: int, place: TargetObjectTypeId,
                 allies: Counts | None = None, **where: Any) -> BattleResult:
    """Lets a garrison and the player's allies fight the attackers, and returns the report. Removes the fallen troops of
    all of them."""
    own_troops = counts_of(garrison.TroopsPayload.Troops if garrison else None)
    attackers = counts_of(unit.TroopsPayload.Troops)
    scene = (scene_of(game, garrison) if garrison else Scene())._replace(**where)
    note = user_note(game, unit.OwnerUserId) if unit.TroopsPayload.GeneralsSquad else None
    enemy = others.general(note) if note else None
    scene = scene._replace(advantage=advantage(game, scene.generals[0] if scene.generals else None, enemy))
    power = attack_power(game, attackers)
    own_power = defence_of(game, own_troops, scene) + sum(
        defence_power(game, {kind: number}) * (1 + fortified_for(game, kind, scene) / 100)
        for kind, number in (allies or {}).items())
    lost = losses_in_battle(own_troops, own_power, power)
    attackers_lost = losses_in_battle(attackers, power, own_power)
    unit.TroopsPayload.Troops = troops_of(counts_without(attackers, attackers_lost))
    if garrison:
        garrison.TroopsPayload.Troops = troops_of(counts_without(own_troops, lost))
    record_losses(game, lost, place, False, True)
    report = BattleResult(
        Time=time, SectorUserId=unit.TargetUserId, SectorTypeId=0, AttackerUserId=unit.OwnerUserId,
        DefenderUserId=game.user.Id, AttackerTroopsOrder=unit.TroopsPayload.Order, AttackerWon=power > own_power,
        TroopsInitial=troops_of(own_troops), TroopsLosses=troops_of(lost), OpponentTroopsInitial=troops_of(attackers),
        OpponentTroopsLosses=troops_of(attackers_lost), GeneralsInitial=in_report(scene.generals),
        DefenderElement=scene.generals[0].Element if scene.generals else None,
        OponentGeneralsInitial=in_report([enemy] if enemy else []), AttackerElement=enemy.Element if enemy else None)
    if allies:
        report.FriendlyTroopsInitial = troops_of(total_counts(own_troops, allies))
        report.FriendlyTroopsLosses = troops_of(total_counts(lost, losses_in_battle(allies, own_power, power)))
    gain_battle_experience(game, report, own_troops, attackers_lost, False)
    return report


def withdraw_generals(game: Game, garrison: Unit | None, time: int) -> None:
    """Ends the stay of a garrison that has no troops left. Generals survive and go home."""
    if garrison is None or counts_of(garrison.TroopsPayload.Troops):
        return
    if not garrison.TroopsPayload.GeneralsSquad:
        return game.data.WorldData.Units.remove(garrison)
    outside = garrison.TargetExternalSlotId is not None
    go_home(garrison, time, time_to_place(game) if outside else travel_time(
        game, {}, garrison.TargetUserId, garrison.TargetTypeId, MarchOrderId.Return))


def place_in_report(game: Game, unit: Unit) -> ExternalSlotResult | None:
    """Returns the attacked building of the player for the report, or None if the building doesn't work any more."""
    building = next((each for each in working_buildings(game) if each.SlotId == unit.TargetExternalSlotId), None)
    return None if building is None else ExternalSlotResult(
        SlotId=building.SlotId, BuildingTypeId=building.TypeId, Level=building.ConstructionInfo.Level)


def defend_building(game: Game, unit: Unit, time: int) -> None:
    """Lets a garrison defend one of the player's buildings. If it loses, the building breaks."""
    place = place_in_report(game, unit)
    if place is None:
        return go_home(unit, time)
    building = next(each for each in working_buildings(game) if each.SlotId == place.SlotId)
    garrison = unit_staying_at(game, game.user.Id, slot=place.SlotId)
    report = defend_place(game, garrison, unit, time, TargetObjectTypeId.Sector)
    withdraw_generals(game, garrison, time)
    if report.AttackerWon:
        place.ScrewsForDestruction = external_building_level(game, building).ScrewsForDestruction
        break_building(game, building)
    report.ExternalSlotResult = place
    send_report(game, report)
    acquaintances.record_interaction(game, unit.OwnerUserId, acquaintances.ATTACKED_BY, report)
    send_survivors_home(game, unit, time)


def fortification_bonus(game: Game, note: LocationNote) -> dict[int, int]:
    """Returns the bonus in percent that a tower gives each group of its defenders."""
    levels = game.configuration.data.TowerData.FortificationLevelInfos
    tower = tower_of(game, note)
    total: dict[int, int] = {}
    if not game.has_feature("towers_fortification_enabled"):
        return dict.fromkeys(TroopsGroupId, PERCENTS_BY_LEVEL * tower.Level)
    for built in fortifications(tower):
        if built.Level:
            for group, percents in levels.get(built.TypeId)[built.Level - 1].DefenceTroopsBonusByGroupId.items():
                total[group] = total.get(group, 0) + percents
    return total


def attack_location(game: Game, enemy: UserNote, note: LocationNote, troops: Counts, time: int) -> None:
    """Lets an enemy attack a mine or a tower, and take it after a victory. Allies help to defend a tower."""
    garrison = unit_staying_at(game, target_id(note.Id))
    is_tower = note.TowerInfo is not None
    unit = Unit(OwnerUserId=enemy.Id, TargetUserId=target_id(note.Id), TroopsPayload=TroopsPayload(
        Order=MarchOrderId.Attack if is_tower else MarchOrderId.Occupation, Troops=troops_of(troops)))
    if is_tower:
        allies = allies_at(game, note)
        end_upgrades(note, tower_of(game, note), time)
        report = defend_place(game, garrison, unit, time, TargetObjectTypeId.Tower,
                              counts_of(allies.TroopsPayload.Troops if allies else None),
                              fortified=fortification_bonus(game, note))
        report.DefenderUserId = target_id(note.Id)
        if report.AttackerWon:
            lose_tower(game, note, enemy, time)
    else:
        report = defend_place(game, garrison, unit, time, TargetObjectTypeId.Mine, at_deposit=is_deposit(note))
        if report.AttackerWon or not counts_of(garrison.TroopsPayload.Troops):
            leave_deposit(game)
            occupy(note, enemy.Id if report.AttackerWon else None, time)
    withdraw_generals(game, garrison, time)
    if garrison:
        send_report(game, report)
        acquaintances.record_interaction(game, enemy.Id, acquaintances.ATTACKED_BY, report)


def lose_tower(game: Game, note: LocationNote, enemy: UserNote, time: int) -> None:
    """Gives a tower to the enemy's alliance. Slots that the player's alliance has bought there are lost."""
    own_alliance_id = game.data.AllianceData.AllianceId
    tower_of(game, note).UnitSlots = []
    note.OccupantAllianceId = enemy.AllianceId
    note.OccupationStartTime = time
    note.Revision += 1
    tower_taken(game, note, enemy.AllianceId, own_alliance_id)
