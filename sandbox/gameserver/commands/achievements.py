"""What the player has achieved."""

from __future__ import annotations

from ..configuration import amounts
from ..economy import GOLD, give
from ..errors import OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..records.envelope import AchievementInput
from ..rewards import add_skill_points
from .registry import refreshing_action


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
        home = game.data.TroopsData.Troops.CountByType
        for type_id, number in achievement.Troops.CountByType.items() if achievement.Troops else ():
            home[type_id] = home.get(type_id, 0) + number
        if achievement.SkillPoints:
            add_skill_points(game, achievement.SkillPoints)
