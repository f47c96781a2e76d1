"""What the player has achieved."""

from __future__ import annotations

from typing import Any

from ..armies import add_to, counts_of
from ..configuration import amounts
from ..economy import GOLD, give
from ..errors import OBJECT_NOT_FOUND, Refusal
from ..friends import share
from ..game import Game
from ..records.envelope import AchievementInput
from ..rewards import add_skill_points
from .registry import query, refreshing_action


@refreshing_action("ReadAchievement", AchievementInput)
def read(game: Game, sent: AchievementInput) -> None:
    """Its prize comes when the player has seen it."""
    achievement = game.data.StatsData.Achievements.find(TypeId=sent.TypeId, Level=sent.Level)
    if achievement is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such achievement")
    achievement.IsRead = True
    if achievement.IsPrizeAvailable:
        achievement.IsPrizeAvailable = False
        prize = amounts(achievement.Resources)
        prize[GOLD] += achievement.GoldMoneyPrize
        give(game, prize)
        add_to(game.data.TroopsData.Troops, counts_of(achievement.Troops))
        if achievement.SkillPoints:
            add_skill_points(game, achievement.SkillPoints)


@query("LogAppLinkSent", dict)
def link_sent(game: Game, sent: dict[str, Any]) -> None:
    share(game)
