"""What towers make of troops."""

from __future__ import annotations

from copy import deepcopy

from .records.configuration import SceneObjectType, StaticData


HELP = ("TroopsAttackBonus", "TroopsDefBonus", "TroopsMoveSpeedBonus")


def with_mutants(data: StaticData) -> StaticData:
    """Each is stronger than what it was before, and costs as much to heal. Nobody trains them."""
    types, forms = {kind.Id: kind for kind in data.SceneObjectTypes}, data.TroopsMap
    for regular, mutant in list(forms.ToMutant.items()) if forms else ():
        if regular not in types:
            continue
        kind = SceneObjectType(deepcopy(types[regular].data))
        kind.Id, kind.Name.Value, kind.SaleableInfo.Limit = mutant, f"Mutant {kind.Name.Value}", 0
        for sale in (kind.SaleableInfo, *kind.SaleableInfo.LevelInfos):
            sale.RequiredObjects = []  # no building opens them
        for level in kind.TroopsInfo.LevelInfos:
            level.Antigen = None
            fight, defences = level.BattleParameters, level.BattleParameters.Defense
            for record, name in ((fight, "Attack"), (level, "AttackPoints"), (level, "DefensePoints"),
                                 *((each, "Defense") for each in defences)):
                setattr(record, name, int(getattr(record, name) * data.MutantPowerKoeff))
        data.SceneObjectTypes.append(kind)
        forms.ToMutant[mutant], forms.ToRegular[mutant] = mutant, regular
        help_too(data, regular, mutant)
    return data


def help_too(data: StaticData, regular: int, mutant: int) -> None:
    """What has been learned for troops isn't lost when they change."""
    for kind in data.SceneObjectTypes:
        for level in kind.TechnologyInfo.LevelInfos if kind.TechnologyInfo else ():
            for bonuses in (getattr(level, name) for name in HELP):
                if regular in bonuses:
                    bonuses[mutant] = bonuses.get(regular)
    for tier in data.TroopsTiersData.TroopsTiers if data.TroopsTiersData else ():
        if regular in tier.AffectedTroopsTypeIds:
            tier.AffectedTroopsTypeIds.append(mutant)
