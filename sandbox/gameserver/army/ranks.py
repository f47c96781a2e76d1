"""The experience that troops gain in battles for their next rank."""

from __future__ import annotations

from ..game import Game
from ..heroes.powers import Effect, effect_bonus
from ..records.battles import BattleResult, TroopsExperience, TroopsTierBattleInfo
from ..records.enums import TroopsGroupId
from ..sector.bonuses import building_levels
from .armies import Counts

TEACHES = {TroopsGroupId.Infantry: Effect.InfantryExperience, TroopsGroupId.Armoured: Effect.ArmouredExperience,
           TroopsGroupId.Artillery: Effect.ArtilleryExperience, TroopsGroupId.Aerospace: Effect.AirExperience}


def gain_battle_experience(game: Game, report: BattleResult, army: Counts, fallen: Counts, attacks: bool) -> None:
    """Gives troops experience for the enemies that they have defeated, and adds it to the report. All troops of the
    army share it."""
    if not game.has_feature("troops_levels_enabled") or not army:
        return
    troops_data = game.data.TroopsData
    each_taught = sum(fallen.values()) / sum(army.values())
    infos = []
    for rank in game.configuration.data.TroopsTiersData.TroopsTiers:
        percents = effect_bonus(game, TEACHES[rank.GroupId]) if rank.GroupId in TEACHES else 0
        percents += sum(level.BattleExperienceBonusPercents.get(rank.GroupId, 0) for _, level in building_levels(game))
        learned = {kind: army[kind] * each_taught * (1 + percents / 100) for kind in rank.AffectedTroopsTypeIds
                   if army.get(kind)}
        gained = sum(learned.values())
        if not gained:
            continue
        before = troops_data.BattleExperienceByTroopsTierId.get(rank.Id, 0.0)
        tier_info = troops_data.TiersLevelInfo.get(rank.Id)
        troops_data.BattleExperienceByTroopsTierId[rank.Id] = before + gained
        infos.append(TroopsTierBattleInfo(
            TierId=rank.Id, Level=tier_info.ConstructionInfo.Level if tier_info else 1, Experience=gained,
            ExperienceTierTotalBefore=before, ExperienceTierTotalAfter=before + gained,
            TroopsExperience=[TroopsExperience(TypeId=kind, Experience=part) for kind, part in learned.items()]))
    if infos and attacks:
        report.AttackerTroopsTiersInfosByUser = {game.user.Id: infos}
    elif infos:
        report.DefenderTroopsTiersInfosByUser = {game.user.Id: infos}
