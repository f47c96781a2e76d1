"""Prizes for the days on which the player came."""

from __future__ import annotations

from typing import Any

from ..errors import NO_LOYALTY_PRIZE, Refusal
from ..game import Game
from ..records.configuration import UserPrize
from ..records.market import DaysInput
from ..rewards import give_prize
from ..visits import receive_prize
from .registry import action


@action("LoyalityProgramManager.GiveLoyalityProgramPrize", DaysInput)
def give_prizes(game: Game, sent: DaysInput) -> dict[str, Any]:
    """The answer sums up what the player got."""
    open_days = game.data.LoyalityProgramData.DaysWithPrize.raw if game.data.LoyalityProgramData else []
    rules = {day.Day: day.Prize for day in game.configuration.data.LoyaltyProgramData.LoyalityProgramDays}
    if not all(1 <= day <= len(open_days) and open_days[day - 1] and rules.get(day) for day in sent.Days):
        raise Refusal(NO_LOYALTY_PRIZE, "There is no prize for such day")
    answer: dict[str, Any] = {"r": {}, "e": 0, "s": 0, "b": {}}
    for day in sent.Days:
        open_days[day - 1] = 0
        give_prize(game, rules[day])
        add_up(answer, rules[day])
    answer["m"] = game.data.ConstructionData.ResourceMiningBoosts.raw
    return answer


def add_up(answer: dict[str, Any], prize: UserPrize) -> None:
    answer["e"] += prize.Experience
    answer["s"] += prize.SkillPoints
    for sums, more in ((answer["r"], prize.Resources.data if prize.Resources else {}),
                       (answer["b"], {str(item): count for item, count in prize.BlackMarketItems.items()})):
        for kind, amount in more.items():
            sums[kind] = sums.get(kind, 0) + amount


@action("LoyalityProgramManager.ViewedLoyalityData")
def note_view(game: Game) -> None:
    if game.data.LoyalityProgramData:
        game.data.LoyalityProgramData.ViewedLoyalityData = True


@action("DailyReward.TrackNewDay")
def track_new_day(game: Game) -> dict[str, Any]:
    """For whom the game runs past midnight, and for whoever has just learned to play."""
    return {"g": receive_prize(game)}
