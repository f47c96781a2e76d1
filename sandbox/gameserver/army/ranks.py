"""The experience that troops gain in battles. The next level of their tier needs it."""

from __future__ import annotations

from ..game import Game
from ..heroes.powers import Effect, effect_bonus
from ..records.battles import BattleResult, TroopsExperience, TroopsTierBattleInfo
from ..records.enums import TroopsGroupId
from ..sector.bonuses import building_levels
from .armies import Counts

# Group of troops -> effect that raises its experience from battles.
EXPERIENCE_EFFECTS: dict[int, Effect] = {
    TroopsGroupId.Infantry: Effect.InfantryExperience, TroopsGroupId.Armoured: Effect.ArmouredExperience,
    TroopsGroupId.Artillery: Effect.ArtilleryExperience, TroopsGroupId.Aerospace: Effect.AirExperience}


def experience_bonus(game: Game, group: int) -> float:
    """Returns by how many percent effects and buildings raise the experience of a group of troops from battles."""
    percents = effect_bonus(game, Effect.BattleExperience)
    if group in EXPERIENCE_EFFECTS:
        percents += effect_bonus(game, EXPERIENCE_EFFECTS[group])
    return percents + sum(level.BattleExperienceBonusPercents.get(group, 0) for _, level in building_levels(game))


def gain_battle_experience(game: Game, report: BattleResult, army: Counts, fallen_enemies: Counts,
                           attacks: bool) -> None:
    """Gives the player's troops experience for the enemies that they have defeated, and adds it to the report. Types of
    troops that gain experience together form a tier. Each soldier of the army gets the same experience. Effects and
    buildings can raise it for some tiers."""
    if not game.has_feature("troops_levels_enabled") or not army:
        return
    troops_data = game.data.TroopsData
    experience_per_unit = sum(fallen_enemies.values()) / sum(army.values())
    infos = []
    for tier in game.configuration.data.TroopsTiersData.TroopsTiers:
        bonus_percents = experience_bonus(game, tier.GroupId)
        experience_by_type = {kind: army[kind] * experience_per_unit * (1 + bonus_percents / 100)
                              for kind in tier.AffectedTroopsTypeIds
                              if army.get(kind)}
        gained = sum(experience_by_type.values())
        if not gained:
            continue
        before = troops_data.BattleExperienceByTroopsTierId.get(tier.Id, 0.0)
        tier_info = troops_data.TiersLevelInfo.get(tier.Id)
        troops_data.BattleExperienceByTroopsTierId[tier.Id] = before + gained
        infos.append(TroopsTierBattleInfo(
            TierId=tier.Id, Level=tier_info.ConstructionInfo.Level if tier_info else 1, Experience=gained,
            ExperienceTierTotalBefore=before, ExperienceTierTotalAfter=before + gained,
            TroopsExperience=[TroopsExperience(TypeId=kind, Experience=experience)
                              for kind, experience in experience_by_type.items()]))
    if infos and attacks:
        report.AttackerTroopsTiersInfosByUser = {game.user.Id: infos}
    elif infos:
        report.DefenderTroopsTiersInfosByUser = {game.user.Id: infos}
