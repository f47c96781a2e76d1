"""Special abilities of the troops of the future. Technologies decide how strong an ability is. Technologies and the
share of these troops in the army decide how likely it works."""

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


# The level of a technology has a field for each ability. The field contains the power of the ability for each type of
# troops.
VALUES = {Ability.SuddenAttack: "SuddenAttackTimeValuesByTroopsTypeId",
          Ability.StrongerWalls: "DefenceBuildingsBonusByTroopsTypeId",
          Ability.Speed: "UnitSpeedDeterminedByTroopsTypeId",
          Ability.MissileProtection: "InvulnerabilityAgainstMissilesByTroopsTypeId",
          Ability.BunkerRobbery: "BunkerResourcesRobberyPercentByTroopsTypeId",
          Ability.Invisibility: "InvisibilityForReconPercentByTroopsTypeId",
          Ability.WeakerWalls: "EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId",
          Ability.FreeHealing: "FreeResurrectionPercentByTroopsTypeId"}
ATTACKS = (MarchOrderId.Attack, MarchOrderId.Robbery, MarchOrderId.Occupation)
# The abilities that can work in attacks on bases. In attacks on towers, only those in AT_TOWER can work.
ATTACKING_ABILITIES = (Ability.SuddenAttack, Ability.Speed, Ability.BunkerRobbery, Ability.WeakerWalls)
AT_TOWER = (Ability.Speed, Ability.WeakerWalls)


def abilities_in_attack(place: LocationNote | None, kind: int, order: int) -> tuple[Ability, ...]:
    """Returns the abilities that can work in an attack on this target. `place` is None if the target is a player's
    base."""
    if kind != MapObjectTypeId.UserOrLocation or order not in ATTACKS:
        return ()
    if place is None:
        return ATTACKING_ABILITIES
    return AT_TOWER if place.TowerInfo else (Ability.Speed,)


def ability_bonuses(game: Game, ability: Ability, army: Counts) -> list[Any]:
    """Returns the bonus of each technology for an ability. A technology can have a bonus for several types of troops.
    The first type that is in the army decides."""
    found = [next((bonus for kind, bonus in getattr(level, VALUES[ability]).items() if kind in army), None)
             for _, level in technology_levels(game)]
    return [bonus for bonus in found if bonus is not None]


def roll_abilities(game: Game, army: Counts, abilities: Iterable[Ability],
                   occasion: object) -> list[SpecialAbilityBattleInfo]:
    """Troops of some types have special abilities, such as a faster march. An ability works only with a certain chance,
    which grows with the share of these troops in the army. Decides at random which of `abilities` work in a battle or
    on a march. Returns all of them that the army has, with their chance and power, because the battle report shows
    them. Calls with the same `occasion`, such as the id of a unit, have the same result."""
    types = game.configuration.types
    found = []
    for ability in abilities:
        levels = [level for technology, level in technology_levels(game)
                  if ability in types[technology.TypeId].TechnologyInfo.SpecialAbilityTypeIds]
        troops = sorted({kind for level in levels for kind in level.AffectedTroopsTypeIds if kind in army})
        if not troops:
            continue
        share = sum(army[kind] for kind in troops) / sum(army.values())
        chance = min(share + ability_chance(game, ability), 1.0)
        # The bonus for SuddenAttack is a record, whose `Factor` is the power. For other abilities, the bonus itself is
        # the power.
        power = sum(bonus.Factor if ability == Ability.SuddenAttack else bonus
                    for bonus in ability_bonuses(game, ability, army))
        works = Random(f"{game.seed}/{occasion}/{ability}").random() < chance
        found.append(SpecialAbilityBattleInfo(SpecialAbilityTypeId=ability, AbilityActive=works, AbilityPower=power,
                                              Probability=chance, AffectedTroopsTypeIds=troops))
    return found


def ability_chance(game: Game, ability: Ability) -> float:
    """Returns what technologies add to the chance of an ability, from 0 to 1."""
    side = "Offence" if ability in ATTACKING_ABILITIES else "Defence"
    member = f"SpecialAbility{side}ProbabilityBonusBySpecialAbilityTypeId"
    return sum(getattr(level, member).get(int(ability), 0.0) for _, level in technology_levels(game))


def ability_power(rolled: Iterable[SpecialAbilityBattleInfo], ability: Ability) -> float:
    """Returns the power of an ability, or 0 if it doesn't work this time."""
    return next((each.AbilityPower for each in rolled
                 if each.SpecialAbilityTypeId == ability and each.AbilityActive), 0.0)


def saved_by_ability(counts: Counts, abilities: list[SpecialAbilityBattleInfo], ability: Ability) -> Counts:
    """Returns the troops that an ability saves, or none if the ability doesn't work this time."""
    share = ability_power(abilities, ability)
    affected_types = {kind for each in abilities for kind in each.AffectedTroopsTypeIds}
    return {kind: int(number * share) for kind, number in counts.items() if kind in affected_types}


def hide_sudden_attack(game: Game, unit: Unit) -> None:
    """If the ability SuddenAttack works, the enemy doesn't see a march at the beginning of its way. The power of the
    ability is the share of the travel time that is hidden, for example 0.5 for the first half. `MaxTimeMinutes` limits
    the hidden time."""
    hidden_part = ability_power(unit.SpecialAbilities, Ability.SuddenAttack)
    way = unit.StateMovingForward
    if hidden_part:
        bonuses = ability_bonuses(game, Ability.SuddenAttack, counts_of(unit.TroopsPayload.Troops))
        longest_ms = max(bonus.MaxTimeMinutes for bonus in bonuses) * 60 * SECOND_MS
        hidden_ms = min((way.ArrivalTime - way.DepartureTime) * min(hidden_part, 1.0), longest_ms)
        way.UnveilTime = way.DepartureTime + int(hidden_ms)
