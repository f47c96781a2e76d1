"""The speed of the player's troops, with all bonuses."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..heroes.powers import (
    Effect, Skill, Tactics, Wisdom, city_levels, effect_bonus, hero_type, skill_levels, tactics_bonus, vip_bonus,
    wisdom_bonus)
from ..map.external_buildings import external_building_level, working_buildings
from ..records.enums import TroopsKindId
from ..records.login import UnitSettings
from ..sector.bonuses import building_levels, technology_levels
from .armies import Counts, troops_level


def speed_of(game: Game, counts: Counts, settings: UnitSettings) -> float:
    """Returns the speed of an army, which is that of its slowest troops. Generals who go alone have a speed of their
    own."""
    if not counts:
        return game.configuration.data.GeneralsData.GeneralsSpeed * (common_bonus(game) / 100 + 1)
    return min(troops_level(game, kind).Speed * boost_of(settings, is_recon(game, kind))
               * ((common_bonus(game) + troop_speed_bonus(game, kind)) / 100 + 1) for kind in counts)


def boost_of(settings: UnitSettings, recon: bool) -> float:
    boost = settings.ReconMovingBoost if recon else settings.TroopsMovingBoost
    return 1 if boost is None else boost


def is_recon(game: Game, kind: int) -> bool:
    return game.configuration.types[kind].TroopsInfo.KindId == TroopsKindId.Recon


def common_bonus(game: Game) -> float:
    """Returns the bonus in percent on the speed of all troops."""
    of_city = sum(level.TroopsMovementSpeedBonusPercent for level in city_levels(game))
    return (wisdom_bonus(game, Wisdom.MarchSpeed) + effect_bonus(game, Effect.MarchSpeed)
            + vip_bonus(game, "SpeedBonus") + tactics_bonus(game, Tactics.MarchSpeed) + of_city)


def troop_speed_bonus(game: Game, kind: int) -> float:
    """Returns by how many percent the player's bonuses make one type of troops faster. These bonuses come from
    buildings of the base, technologies, skills, buildings on the map and the hero."""
    levels: list[Any] = [level for _, level in (*building_levels(game), *technology_levels(game))]
    total = float(sum(level.TroopsMoveSpeedBonus.get(kind, 0) for level in levels))
    total += sum(bonus for skill, bonus in skill_levels(game, Skill.MarchSpeed) if kind in skill.AffectedTypes)
    for building in working_buildings(game):
        bonus = external_building_level(game, building).TroopsBonus
        total += bonus.SpeedBonus.get(kind, 0) if bonus else 0
    return total + hero_type(game).TroopsMoveSpeedBonus.get(kind, 0)
