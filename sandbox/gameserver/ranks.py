"""What troops learn in battles, for their next rank."""

from __future__ import annotations

from .armies import Counts
from .bonuses import building_levels
from .game import Game
from .powers import Effect, effects
from .records.enums import TroopsGroupId
from .reports import Report

TEACHES = {TroopsGroupId.Infantry: Effect.InfantryExperience, TroopsGroupId.Armoured: Effect.ArmouredExperience,
           TroopsGroupId.Artillery: Effect.ArtilleryExperience, TroopsGroupId.Aerospace: Effect.AirExperience}


def learn(game: Game, army: Counts, fallen: Counts, attacks: bool) -> Report:
    """All who fought share what the fallen enemies taught. Gives what the report tells of it."""
    if not game.has_feature("troops_levels_enabled") or not army:
        return {}
    held, each_taught, infos = game.data.TroopsData, sum(fallen.values()) / sum(army.values()), []
    for rank in game.configuration.data.TroopsTiersData.TroopsTiers:
        percents = effects(game, TEACHES[rank.GroupId]) if rank.GroupId in TEACHES else 0
        percents += sum(level.BattleExperienceBonusPercents.get(rank.GroupId, 0) for _, level in building_levels(game))
        learned = {kind: army[kind] * each_taught * (1 + percents / 100) for kind in rank.AffectedTroopsTypeIds
                   if army.get(kind)}
        gained = sum(learned.values())
        if not gained:
            continue
        before, own = held.BattleExperienceByTroopsTierId.get(rank.Id, 0.0), held.TiersLevelInfo.get(rank.Id)
        held.BattleExperienceByTroopsTierId[rank.Id] = before + gained
        infos.append({"i": rank.Id, "l": own.ConstructionInfo.Level if own else 1, "e": gained, "b": before,
                      "t": before + gained, "u": [{"t": int(kind), "e": part} for kind, part in learned.items()]})
    return {"at" if attacks else "dt": {str(game.user.Id): infos}} if infos else {}
