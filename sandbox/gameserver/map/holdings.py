"""Attacks on what the player and the alliance hold on the map: buildings, mines, towers and the city."""

from __future__ import annotations

from typing import Any

from ..alliance.towers import allies_at, end_upgrades, fortifications, tower_of
from ..army.abilities import Ability, roll_abilities, saved_by_ability
from ..army.armies import (
    Counts, attack_power, counts_of, counts_without, defence_power, losses_in_battle, record_losses, total_counts,
    troops_of, unit_staying_at)
from ..army.marches import go_home, is_deposit, send_survivors_home, set_occupant, travel_time
from ..army.ranks import gain_battle_experience
from ..army.reports import in_report, send_report
from ..army.strength import Scene, advantage, defence_of, fortified_for, scene_of
from ..game import Game
from ..mail.chat_rooms import announce_taken_tower
from ..notes import target_id, user_note
from ..players import acquaintances, others
from ..quests.deeds import check_deposit_quests
from ..records.battles import AllianceCityBattleInfo, BattleResult, ExternalSlotResult
from ..records.belongings import ExternalBuilding, UserGeneralInfo
from ..records.enums import MapObjectTypeId, MarchOrderId, TargetObjectTypeId, TroopsGroupId
from ..records.player import TroopsPayload, Unit
from ..records.social import LocationNote, UserNote
from .external_buildings import break_building, external_building_level, travel_time_to_slot, working_buildings

PERCENTS_BY_LEVEL = 5  # the bonus of a tower for each level if fortifications are disabled


def holdings(game: Game) -> list[ExternalBuilding | LocationNote]:
    """Returns the player's buildings and mines on the map. Also returns the city of the player's alliance if the
    player's troops guard it."""
    own_alliance_id = game.data.AllianceData.AllianceId
    places = [note for note in game.locations if note.OccupantUserId == game.user.Id
              or own_alliance_id is not None and note.OccupantAllianceId == own_alliance_id
              and note.CityInfo and unit_staying_at(game, target_id(note.Id))]
    return [*working_buildings(game), *places]


def scene_of_defence(game: Game, garrison: Unit | None, enemy_general: UserGeneralInfo | None, **where: Any) -> Scene:
    """Returns what makes the player's garrison stronger in a battle: its generals, the place, and an advantage over the
    enemy's general. `where` has the fields of the scene that describe the place."""
    scene = (scene_of(game, garrison) if garrison else Scene())._replace(**where)
    own_general = scene.generals[0] if scene.generals else None
    return scene._replace(advantage=advantage(game, own_general, enemy_general))


def defence_of_allies(game: Game, allies: Counts, scene: Scene) -> float:
    """Returns the strength of other members' troops in a tower or a city. The fortifications of a tower raise it."""
    return sum(defence_power(game, {kind: number}) * (1 + fortified_for(game, kind, scene) / 100)
               for kind, number in allies.items())


def defend_place(game: Game, garrison: Unit | None, unit: Unit, time: int, place_type: TargetObjectTypeId,
                 allies: Unit | None = None, **where: Any) -> BattleResult:
    """Lets the troops at one of the player's places fight against attackers, and returns the report. Removes the fallen
    troops from `garrison` and from the attacking `unit`. `allies` are the troops of another member of the alliance, who
    helps to defend a tower or a city. The server doesn't keep their losses, so they only appear in the report. `where`
    has fields of a Scene that describe the place, such as `at_deposit`, because some places make the defenders
    stronger. At towers, an ability can save some of the player's fallen troops."""
    allied_troops = counts_of(allies.TroopsPayload.Troops if allies else None)
    own_troops = counts_of(garrison.TroopsPayload.Troops if garrison else None)
    attackers = counts_of(unit.TroopsPayload.Troops)
    enemy_player = user_note(game, unit.OwnerUserId) if unit.TroopsPayload.GeneralsSquad else None
    enemy_general = others.general(enemy_player) if enemy_player else None
    scene = scene_of_defence(game, garrison, enemy_general, **where)
    attackers_power = attack_power(game, attackers)
    defenders_power = defence_of(game, own_troops, scene) + defence_of_allies(game, allied_troops, scene)
    lost = losses_in_battle(own_troops, defenders_power, attackers_power)
    is_tower = place_type == TargetObjectTypeId.Tower
    abilities = roll_abilities(game, own_troops, (Ability.FreeHealing,), time) if is_tower else []
    lost = counts_without(lost, saved_by_ability(lost, abilities, Ability.FreeHealing))
    attackers_lost = losses_in_battle(attackers, attackers_power, defenders_power)
    unit.TroopsPayload.Troops = troops_of(counts_without(attackers, attackers_lost))
    if garrison:
        garrison.TroopsPayload.Troops = troops_of(counts_without(own_troops, lost))
    record_losses(game, lost, place_type, attacking=False, against_player=True)
    allies_lost = losses_in_battle(allied_troops, defenders_power, attackers_power)
    report = BattleResult(
        Time=time, SectorUserId=unit.TargetUserId, SectorTypeId=MapObjectTypeId.UserOrLocation,
        AttackerUserId=unit.OwnerUserId, DefenderUserId=game.user.Id, AttackerTroopsOrder=unit.TroopsPayload.Order,
        AttackerWon=attackers_power > defenders_power,
        TroopsInitial=troops_of(own_troops), TroopsLosses=troops_of(lost), OpponentTroopsInitial=troops_of(attackers),
        OpponentTroopsLosses=troops_of(attackers_lost), GeneralsInitial=in_report(scene.generals),
        OwnSpecialAbilities=abilities or None, DefenderElement=scene.generals[0].Element if scene.generals else None,
        OpponentGeneralsInitial=in_report([enemy_general] if enemy_general else []),
        AttackerElement=enemy_general.Element if enemy_general else None,
        # The friendly troops are the player's own and those of the allies.
        FriendlyTroopsInitial=troops_of(total_counts(own_troops, allied_troops)),
        FriendlyTroopsLosses=troops_of(total_counts(lost, allies_lost)))
    gain_battle_experience(game, report, own_troops, attackers_lost, attacks=False)
    return report


def withdraw_garrison(game: Game, garrison: Unit | None, time: int, place_is_lost: bool) -> None:
    """Sends a garrison home if the enemy has taken its place, or if only its generals are left. Removes it if nobody is
    left."""
    if garrison is None:
        return
    survivors = counts_of(garrison.TroopsPayload.Troops)
    if survivors and not place_is_lost:
        return
    if not survivors and not garrison.TroopsPayload.GeneralsSquad:
        return game.data.WorldData.Units.remove(garrison)
    if garrison.TargetExternalSlotId is not None:  # The garrison was at one of the player's buildings on the map.
        travel_ms = travel_time_to_slot(game)
    else:
        travel_ms = travel_time(game, survivors, garrison.TargetUserId, MarchOrderId.Return, garrison.TargetTypeId)
    go_home(garrison, time, travel_ms)


def attacked_building(game: Game, unit: Unit) -> ExternalBuilding | None:
    """Returns the player's building on the map that a unit attacks, or None if the building doesn't work any more."""
    return next((each for each in working_buildings(game) if each.SlotId == unit.TargetExternalSlotId), None)


def place_in_report(building: ExternalBuilding | None) -> ExternalSlotResult | None:
    """Returns the description of an attacked building for the report, or None if there is no building."""
    return None if building is None else ExternalSlotResult(
        SlotId=building.SlotId, BuildingTypeId=building.TypeId, Level=building.ConstructionInfo.Level)


def defend_building(game: Game, unit: Unit, time: int) -> None:
    """Lets a garrison defend one of the player's buildings on the map. If the attackers win, the building breaks. If it
    is already broken or in storage when they arrive, they turn back without a battle."""
    building = attacked_building(game, unit)
    if building is None:
        return go_home(unit, time)
    building_in_report = place_in_report(building)
    garrison = unit_staying_at(game, game.user.Id, slot=building.SlotId)
    report = defend_place(game, garrison, unit, time, TargetObjectTypeId.Sector)
    withdraw_garrison(game, garrison, time, report.AttackerWon)
    if report.AttackerWon:
        building_in_report.ScrewsForDestruction = external_building_level(game, building).ScrewsForDestruction
        break_building(game, building)
    report.ExternalSlotResult = building_in_report
    send_report(game, report)
    acquaintances.record_interaction(game, unit.OwnerUserId, acquaintances.ATTACKED_BY, report)
    send_survivors_home(game, unit, time)


def fortification_bonus(game: Game, note: LocationNote) -> dict[int, int]:
    """Returns by how many percent a tower makes each group of its defenders stronger. This comes from the
    fortifications of the tower. If the game has no fortifications, the level of the tower decides instead."""
    levels = game.configuration.data.TowerData.FortificationLevelInfos
    tower = tower_of(game, note)
    total: dict[int, int] = {}
    if not game.has_feature("towers_fortification_enabled"):
        return dict.fromkeys(TroopsGroupId, PERCENTS_BY_LEVEL * tower.Level)
    for fortification in fortifications(tower):
        if fortification.Level:
            level = levels.get(fortification.TypeId)[fortification.Level - 1]
            for group, percents in level.DefenceTroopsBonusByGroupId.items():
                total[group] = total.get(group, 0) + percents
    return total


def defend_tower(game: Game, location: LocationNote, garrison: Unit | None, unit: Unit, time: int) -> BattleResult:
    """Lets the player's garrison and troops of other members of the alliance defend a tower. The fortifications of the
    tower make these troops stronger. Returns the report."""
    allies = allies_at(game, location)
    # An upgrade that has just ended already counts in this battle.
    end_upgrades(location, tower_of(game, location), time)
    report = defend_place(game, garrison, unit, time, TargetObjectTypeId.Tower, allies,
                          fortified=fortification_bonus(game, location))
    report.DefenderUserId = target_id(location.Id)  # In reports, a tower itself is the defender.
    report.DefenderAllianceId = location.OccupantAllianceId
    return report


def attack_location(game: Game, enemy: UserNote, location: LocationNote, troops: Counts, time: int) -> None:
    """Lets an enemy attack a mine, a tower or a city that the player or the alliance holds. Other members of the
    alliance help to defend a tower or a city. If the enemy wins, a mine or tower belongs to the enemy, but a city stays
    as it is. The player gets a report only if their own troops fought."""
    garrison = unit_staying_at(game, target_id(location.Id))
    is_tower, is_city = location.TowerInfo is not None, location.CityInfo is not None
    unit = Unit(OwnerUserId=enemy.Id, TargetUserId=target_id(location.Id), TroopsPayload=TroopsPayload(
        Order=MarchOrderId.Attack if is_city else MarchOrderId.Occupation, Troops=troops_of(troops)))
    if is_tower:
        report = defend_tower(game, location, garrison, unit, time)
        if report.AttackerWon:
            lose_tower(game, location, enemy, time)
    elif is_city:
        report = defend_place(game, garrison, unit, time, TargetObjectTypeId.AllianceCity,
                              allies_at(game, location), at_city=True)
        report.DefenderUserId = target_id(location.Id)
        report.AllianceCityInfo = AllianceCityBattleInfo(CityId=location.Id, NewLevel=location.CityInfo.Level)
    else:
        report = defend_place(game, garrison, unit, time, TargetObjectTypeId.Mine, at_deposit=is_deposit(location))
        # The player loses the mine if the attacker wins. If nobody survives on either side, the mine becomes free.
        if report.AttackerWon or not counts_of(garrison.TroopsPayload.Troops):
            check_deposit_quests(game)  # while the player still holds the mine
            set_occupant(location, enemy.Id if report.AttackerWon else None, time)
    withdraw_garrison(game, garrison, time, report.AttackerWon)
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
    announce_taken_tower(game, note, enemy.AllianceId, own_alliance_id)
