"""How fast the player's troops are, with all that helps them along."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..heroes.powers import (
    Effect, Skill, Tactics, Wisdom, character, city_levels, effects, skill_levels, tactics, vip, wisdom)
from ..map.external_buildings import external_building_level, working
from ..records.enums import TroopsKindId
from ..records.login import UnitSettings
from ..sector.bonuses import building_levels, technology_levels
from .armies import Counts, troops_level


def speed_of(game: Game, counts: Counts, settings: UnitSettings) -> float:
    """The slowest ones set it. Generals who go alone have a speed of their own."""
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
    of_city = sum(level.TroopsMovementSpeedBonusPercent for level in city_levels(game))
    return (wisdom(game, Wisdom.MarchSpeed) + effects(game, Effect.MarchSpeed) + vip(game, "SpeedBonus")
            + tactics(game, Tactics.MarchSpeed) + of_city)


def troop_speed_bonus(game: Game, kind: int) -> float:
    """Returns the bonus in percent on the speed of this type of troops only."""
    levels: list[Any] = [level for _, level in (*building_levels(game), *technology_levels(game))]
    total = float(sum(level.TroopsMoveSpeedBonus.get(kind, 0) for level in levels))
    total += sum(value for skill, value in skill_levels(game, Skill.MarchSpeed) if kind in skill.AffectedTypes)
    for building in working(game):
        bonus = external_building_level(game, building).TroopsBonus
        total += bonus.SpeedBonus.get(kind, 0) if bonus else 0
    return total + character(game).TroopsMoveSpeedBonus.get(kind, 0)
