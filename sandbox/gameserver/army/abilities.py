"""What troops of the future can do beside fighting. Technologies decide how well, and together with their share of the
army how likely."""

from __future__ import annotations

from enum import IntEnum
from random import Random
from typing import Any, Iterable

from ..game import Game
from ..records.battles import SpecialAbilityBattleInfo
from ..records.enums import MapObjectTypeId, MarchOrderId
from ..records.player import Unit
from ..records.social import LocationNote
from ..sector.bonuses import technology_levels
from ..times import SECOND_MS
from .armies import Counts, counts_of


class Ability(IntEnum):
    SuddenAttack = 1
    StrongerWalls = 2
    Speed = 3
    MissileProtection = 4
    BunkerRobbery = 5
    Invisibility = 6
    WeakerWalls = 7
    FreeHealing = 8


VALUES = {Ability.SuddenAttack: "SuddenAttackTimeValuesByTroopsTypeId",
          Ability.StrongerWalls: "DefenceBuildingsBonusByTroopsTypeId",
          Ability.Speed: "UnitSpeedDeterminedByTroopsTypeId",
          Ability.MissileProtection: "InvulnerabilityAgainstMissilesByTroopsTypeId",
          Ability.BunkerRobbery: "BunkerResourcesRobberyPercentByTroopsTypeId",
          Ability.Invisibility: "InvisibilityForReconPercentByTroopsTypeId",
          Ability.WeakerWalls: "EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId",
          Ability.FreeHealing: "FreeResurrectionPercentByTroopsTypeId"}
CHANCES = {True: "SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId",
           False: "SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId"}
ATTACKS = (MarchOrderId.Attack, MarchOrderId.Robbery, MarchOrderId.Occupation)
IN_RAID = (Ability.SuddenAttack, Ability.Speed, Ability.BunkerRobbery, Ability.WeakerWalls)
AT_TOWER = (Ability.Speed, Ability.WeakerWalls)


def of_attack(place: LocationNote | None, kind: int, order: int) -> tuple[Ability, ...]:
    """Those that can work there. A place without an owner's data is a player's base."""
    if kind != MapObjectTypeId.UserOrLocation or order not in ATTACKS:
        return ()
    return IN_RAID if place is None else AT_TOWER if place.TowerInfo else (Ability.Speed,)


def bonuses(game: Game, ability: Ability, army: Counts) -> list[Any]:
    """What each technology gives the first of those troops that it names."""
    found = [next((bonus for kind, bonus in getattr(level, VALUES[ability]).items() if kind in army), None)
             for _, level in technology_levels(game)]
    return [bonus for bonus in found if bonus is not None]


def roll(game: Game, army: Counts, abilities: Iterable[Ability], occasion: object) -> list[SpecialAbilityBattleInfo]:
    """Which of them work this time, and which don't."""
    seed = game.seed
    found = []
    for ability in abilities:
        types = game.configuration.types
        serving = [level for technology, level in technology_levels(game)
                   if ability in types[technology.TypeId].TechnologyInfo.SpecialAbilityTypeIds]
        troops = sorted({kind for level in serving for kind in level.AffectedTroopsTypeIds if kind in army})
        if not troops:
            continue
        chance = min(sum(army[kind] for kind in troops) / sum(army.values()) + luck(game, ability), 1.0)
        power = sum(bonus.Coef if ability == Ability.SuddenAttack else bonus for bonus in bonuses(game, ability, army))
        works = Random(f"{seed}/{occasion}/{ability}").random() < chance
        found.append(SpecialAbilityBattleInfo(SpecialAbilityTypeId=ability, AbilityActive=works, AbilityPower=power,
                                              Probability=chance, AffectedTroopsTypeIds=troops))
    return found


def luck(game: Game, ability: Ability) -> float:
    member = CHANCES[ability in IN_RAID]
    return sum(getattr(level, member).get(int(ability), 0.0) for _, level in technology_levels(game))


def ability_power(rolled: Iterable[SpecialAbilityBattleInfo], ability: Ability) -> float:
    """Of one that works this time; 0 otherwise."""
    return next((each.AbilityPower for each in rolled
                 if each.SpecialAbilityTypeId == ability and each.AbilityActive), 0.0)


def hide_sudden_attack(game: Game, unit: Unit) -> None:
    """A sudden attack is seen only when most of its way is done."""
    part, move = ability_power(unit.SpecialAbilities, Ability.SuddenAttack), unit.StateMovingForward
    if part:
        longest = max(bonus.MaxTimeMinutes for bonus in bonuses(game, Ability.SuddenAttack, counts_of(unit.TroopsPayload.Troops)))
        hidden = min((move.ArrivalTime - move.DepartureTime) * min(part, 1.0), longest * 60 * SECOND_MS)
        move.UnveilTime = move.DepartureTime + int(hidden)
