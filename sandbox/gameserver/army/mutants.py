"""Mutants: stronger troops into which towers change the player's troops."""

from __future__ import annotations

from collections.abc import Iterator
from copy import deepcopy
from typing import Any

from ..records.configuration import SceneObjectType, StaticData, TroopsLevelInfo

BONUS_TABLES = ("TroopsAttackBonus", "TroopsDefBonus", "TroopsMoveSpeedBonus")


def with_mutants(data: StaticData) -> StaticData:
    """Adds a mutant to the configuration for each type of troops that can change into one. A mutant is stronger than
    the regular type and costs as much to heal. It can't be trained. Returns the configuration."""
    types = {kind.Id: kind for kind in data.SceneObjectTypes}
    forms = data.TroopsMap
    mutants = {}
    for regular, mutant in list(forms.ToMutant.items()) if forms else ():
        if regular not in types:
            continue
        # The mutant is a copy of the regular type with the following differences.
        kind = SceneObjectType(deepcopy(types[regular].data))
        kind.Id = mutant
        kind.Name.Value = f"Mutant {kind.Name.Value}"
        kind.SaleableInfo.Limit = 0  # Nobody can train mutants.
        for sale in (kind.SaleableInfo, *kind.SaleableInfo.LevelInfos):
            sale.RequiredObjects = []
        for level in kind.TroopsInfo.LevelInfos:
            level.Antigen = None
            strengthen(level, data.MutantPowerFactor)
        data.SceneObjectTypes.append(kind)
        forms.ToMutant[mutant] = mutant  # A mutant doesn't change again.
        forms.ToRegular[mutant] = regular
        mutants[regular] = mutant
    help_mutants(data, mutants)
    return data


def help_mutants(data: StaticData, mutants: dict[int, int]) -> None:
    """Lets each bonus for a type of troops also help its mutants."""
    for bonuses in bonuses_by_type(data):
        for regular in [type_id for type_id in mutants if type_id in bonuses] if len(bonuses) else ():
            bonuses[mutants[regular]] = bonuses.get(regular)
    for helped in lists_of_helped_types(data):
        for regular in [type_id for type_id in mutants if type_id in helped] if len(helped) else ():
            helped.append(mutants[regular])


def strengthen(level: TroopsLevelInfo, factor: float) -> None:
    """Multiplies the attack and all defence values of a type of troops by a factor."""
    battle = level.BattleParameters
    for record, name in ((battle, "Attack"), (level, "AttackPoints"), (level, "DefencePoints"),
                         *((each, "Defence") for each in battle.Defence)):
        setattr(record, name, int(getattr(record, name) * factor))


def bonuses_by_type(data: StaticData) -> Iterator[Any]:
    """Yields all tables of the configuration that have a bonus for each type of troops. These tables belong to
    technologies, heroes and buildings on the map. help_mutants() adds the mutants to them."""
    heroes = data.CharacterData.Characters if data.CharacterData else ()
    learned = (level for kind in data.SceneObjectTypes if kind.TechnologyInfo
               for level in kind.TechnologyInfo.LevelInfos)
    for each in (*learned, *heroes):
        yield from (getattr(each, name) for name in BONUS_TABLES)
    for kind in data.ExternalSlotsData.BuildingTypes if data.ExternalSlotsData else ():
        for level in kind.LevelInfos:
            if level.TroopsBonus:
                yield from (getattr(level.TroopsBonus, name) for name in type(level.TroopsBonus).fields)


def lists_of_helped_types(data: StaticData) -> Iterator[Any]:
    """Yields all lists of troop types in the configuration that say which troops get a bonus. They belong to tiers,
    skills, gems and equipment. Mutants are added to these lists."""
    yield from (tier.AffectedTroopsTypeIds
                for tier in (data.TroopsTiersData.TroopsTiers if data.TroopsTiersData else ()))
    yield from (skill.AffectedTypes for skill in (data.SkillData.SkillTypes if data.SkillData else ()))
    for kind in data.SceneObjectTypes:
        if kind.GemInfo:
            yield kind.GemInfo.AffectedTypes
        if kind.InventoryItemInfo:
            yield kind.InventoryItemInfo.AffectedTroopsTypeIds
