"""Prizes for the days on which the player has played."""

from __future__ import annotations

from ..configuration import amounts, no_resources, resources_of
from ..errors import NO_LOYALTY_PRIZE, Refusal
from ..game import Game
from ..quests.rewards import give_prize
from ..quests.visits import give_beginner_prize, record_visit
from ..records.market import DaysInput, GiveLoyaltyProgramPrizeOutput, TrackNewDayOutput
from ..sector.economy import add_amounts
from .registry import action


@action("LoyalityProgramManager.GiveLoyalityProgramPrize", DaysInput)
def give_loyalty_prizes(game: Game, sent: DaysInput) -> GiveLoyaltyProgramPrizeOutput:
    """Gives the player the prizes for these days of the loyalty program, and returns their sum. Refuses the request if
    one of the prizes isn't due or was already taken."""
    # The list has an entry for each day. The entry is 0 if the player can't take a prize for this day.
    open_days = game.data.LoyaltyProgramData.DaysWithPrize.raw if game.data.LoyaltyProgramData else []
    prizes = {day.Day: day.Prize for day in game.configuration.data.LoyaltyProgramData.LoyaltyProgramDays}
    has_duplicates = len(set(sent.Days.raw)) < len(sent.Days)

    def can_take(day: int) -> bool:
        return 1 <= day <= len(open_days) and bool(open_days[day - 1]) and bool(prizes.get(day))

    if has_duplicates or not all(map(can_take, sent.Days)):
        raise Refusal(NO_LOYALTY_PRIZE, "There is no prize for such day")
    answer, resources = GiveLoyaltyProgramPrizeOutput(), no_resources()
    for day in sent.Days:
        open_days[day - 1] = 0
        prize = prizes[day]
        give_prize(game, prize)
        resources = add_amounts(resources, amounts(prize.Resources))
        answer.Experience += prize.Experience
        answer.SkillPoints += prize.SkillPoints
        for item, count in prize.BlackMarketItems.items():
            answer.UserBoughtItems[item] = answer.UserBoughtItems.get(item, 0) + count
    answer.Resources = resources_of(resources)
    answer.MiningBoosts = game.data.ConstructionData.ResourceMiningBoosts
    return answer


@action("LoyalityProgramManager.ViewedLoyalityData")
def record_view(game: Game) -> None:
    if game.data.LoyaltyProgramData:
        game.data.LoyaltyProgramData.ViewedLoyaltyData = True


@action("DailyReward.TrackNewDay")
def track_new_day(game: Game) -> TrackNewDayOutput:
    """Records a new day. The client sends this request if the game runs past midnight, or after the tutorial."""
    return TrackNewDayOutput(PrizeGiven=record_visit(game) or give_beginner_prize(game))
