"""How fast the player's troops are, with all that helps them along."""

from __future__ import annotations

from .armies import Counts, troops_level
from .bonuses import building_levels, technology_levels
from .external import level_info, working
from .game import Game
from .powers import Effect, Skill, Wisdom, character, effects, skill_levels, vip, wisdom
from .records.enums import TroopsKindId

TACTICS_SPEED, BUFF = 5, 0


def speed_of(game: Game, counts: Counts, boosts: dict[str, float]) -> float:
    """The slowest ones set it. Generals who go alone have a speed of their own."""
    if not counts:
        return game.configuration.data.GeneralsData.GeneralsSpeed * (common_bonus(game) / 100 + 1)
    return min(troops_level(game, kind).Speed * boosts.get("v" if is_recon(game, kind) else "z", 1)
               * ((common_bonus(game) + bonus_of(game, kind)) / 100 + 1) for kind in counts)


def is_recon(game: Game, kind: int) -> bool:
    return game.configuration.types[kind].TroopsInfo.KindId == TroopsKindId.Recon


def common_bonus(game: Game) -> float:
    return (wisdom(game, Wisdom.MarchSpeed) + effects(game, Effect.MarchSpeed) + vip(game, "SpeedBonus")
            + alliance_bonus(game))


def alliance_bonus(game: Game) -> float:
    """Of the city's technologies and of tactics, for whoever is past his trial."""
    own, alliance, rules = game.data.AllianceData, game.state["alliance"], game.configuration.data
    if own.AllianceId != alliance["i"] or (own.TrialFinishExpectedDate or 0) > game.data.NormalizationTime:
        return 0
    now, total = game.data.NormalizationTime, 0.0
    if (alliance["d"].get("i") or {}).get("i"):
        levels = {kind["i"]: kind["c"] for kind in rules.AllianceCityData["t"]}
        for technology in game.state["city"]["td"]["t"]:
            if level := technology["c"].get("l"):
                total += levels[technology["i"]][level - 1].get("m", 0)
    kinds = {kind["i"]: kind for kind in (rules.AllianceData.TacticsData or {}).get("t", [])}
    for effect in (alliance["d"].get("td") or {}).get("e", []):
        kind = kinds.get(effect["e"])
        if kind is not None and kind["t"] == TACTICS_SPEED and effect["f"] < now < effect["d"]:
            total += kind["v"] if kind["a"] == BUFF else -kind["v"]
    return total


def bonus_of(game: Game, kind: int) -> float:
    """What helps these troops only."""
    levels = [level for _, level in (*building_levels(game), *technology_levels(game))]
    total = float(sum(level.TroopsMoveSpeedBonus.get(kind, 0) for level in levels))
    total += sum(value for skill, value in skill_levels(game, Skill.MarchSpeed) if kind in skill.get("t", []))
    for building in working(game):
        bonus = level_info(game, building).TroopsBonus
        total += bonus.SpeedBonus.get(kind, 0) if bonus else 0
    return total + character(game).TroopsMoveSpeedBonus.get(kind, 0)
