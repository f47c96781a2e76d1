"""What towers make of troops."""

from __future__ import annotations

from copy import deepcopy

from .records.configuration import SceneObjectType, StaticData


def with_mutants(data: StaticData) -> StaticData:
    """Each is stronger than what it was before, and costs as much to heal. Nobody trains them."""
    types, forms = {kind.Id: kind for kind in data.SceneObjectTypes}, data.TroopsMap
    for regular, mutant in list(forms.ToMutant.items()) if forms else ():
        if regular not in types:
            continue
        kind = SceneObjectType(deepcopy(types[regular].data))
        kind.Id, kind.Name.Value, kind.SaleableInfo.Limit = mutant, f"Mutant {kind.Name.Value}", 0
        for level in kind.TroopsInfo.LevelInfos:
            level.Antigen = None
            fight, defences = level.BattleParameters, level.BattleParameters.Defense
            for record, name in ((fight, "Attack"), (level, "AttackPoints"), (level, "DefensePoints"),
                                 *((each, "Defense") for each in defences)):
                setattr(record, name, int(getattr(record, name) * data.MutantPowerKoeff))
        data.SceneObjectTypes.append(kind)
        forms.ToMutant[mutant], forms.ToRegular[mutant] = mutant, regular
    return data
