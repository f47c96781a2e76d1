"""What the player has achieved."""

from __future__ import annotations

from ..configuration import amounts
from ..economy import GOLD, give
from ..errors import OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..records.common import Resources
from ..records.envelope import AchievementInput
from ..rewards import add_skill_points
from .registry import refreshing_action


@refreshing_action("ReadAchievement", AchievementInput)
def read(game: Game, sent: AchievementInput) -> None:
    """Its prize comes when the player has seen it."""
    for achievement in game.data.StatsData.Achievements.raw:
        if (achievement["i"], achievement["l"]) != (sent.TypeId, sent.Level):
            continue
        achievement["r"] = 1
        if achievement.get("a"):
            achievement["a"] = 0
            prize = amounts(Resources(achievement.get("s") or {}))
            prize[GOLD] += achievement.get("p", 0)
            give(game, prize)
            if achievement.get("e"):
                add_skill_points(game, achievement["e"])
        return
    raise Refusal(OBJECT_NOT_FOUND, "There is no such achievement")
