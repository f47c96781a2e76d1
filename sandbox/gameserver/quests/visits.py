"""Rewards for playing on several days."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..game import Game
from ..heroes.powers import OF_THE_DAY
from ..mail.support import welcome_back
from ..market.item_boxes import add_items
from ..players.newcomers import has_begun_here
from ..records.belongings import UserDailyRewardData, UserLoyalityProgramData
from ..records.configuration import UserPrize
from ..records.player import UserVipData
from ..sector.treasure import lay_out
from ..times import DAY_MS
from .rewards import add_vip_points, give_prize

USUAL, FOR_BEGINNERS = 1, 2  # types of daily prizes
POINTS_PER_DAY_IN_A_ROW = 5


def record_visit(game: Game) -> bool:
    """Records the player's first activity of a day, even if the player has played on past midnight. Returns true if a
    beginner got a prize for it."""
    common, now = game.data.CommonData, game.clock.now()
    days_away = now // DAY_MS - common.LastActivityTime // DAY_MS
    common.LastActivityTime = now
    if days_away <= 0:
        return False
    common.PlayedDays += 1
    record_day(game, now)
    lay_out(game)
    open_day(game)
    welcome_back(game, days_away)
    is_given = receive_prize(game)
    if game.has_feature("vip"):
        gather_vip_points(game, days_away)
    game.refresh_client()
    return is_given


def record_day(game: Game, now: int) -> None:
    """Records a new day for a player who plays past midnight, because mines produce less without a sign-in."""
    common = game.data.CommonData
    if common.LastSignInTime // DAY_MS != now // DAY_MS:
        common.LastSignInTimePrev = common.LastSignInTime
        common.LastSignInTime = now


def open_day(game: Game) -> None:
    """Opens the next day in the calendar of prizes. After the last day it starts again, and the player gets the prizes
    that are left."""
    if game.data.LoyalityProgramData is None:
        game.data.LoyalityProgramData = UserLoyalityProgramData(DaysWithPrize=[])
    loyalty_data = game.data.LoyalityProgramData
    most = game.configuration.data.LoyaltyProgramData.MaxLoyalityProgramDay
    day = loyalty_data.CurrentLoyalityProgramDay % most + 1
    days = loyalty_data.DaysWithPrize.raw
    if day == 1:
        for waiting in game.configuration.data.LoyaltyProgramData.LoyalityProgramDays:
            if waiting.Day <= len(days) and days[waiting.Day - 1]:
                give_prize_in_packs(game, waiting.Prize)
        days = []
    days = [*days, *[0] * (day - len(days))]
    days[day - 1] = 1
    loyalty_data.DaysWithPrize = days
    loyalty_data.CurrentLoyalityProgramDay = day
    loyalty_data.ViewedLoyalityData = False


def give_prize_in_packs(game: Game, prize: UserPrize) -> None:
    """Gives the player a prize with its resources in packs. So nothing is lost if the stores are full."""
    rest = amounts(prize.Resources)
    for pack in game.configuration.data.BlackMarketData.Items:
        content = amounts(pack.ResourcesData.Resources) if pack.ResourcesData else []
        count = min((int(rest[kind] // amount) for kind, amount in enumerate(content) if amount), default=0)
        if count:
            add_items(game, pack, count)
            rest = [had - count * amount for had, amount in zip(rest, content)]
    others = UserPrize(dict(prize.data))
    others.Resources = resources_of(rest)
    give_prize(game, others)


def receive_prize(game: Game) -> bool:
    """Gives beginners a prize on each of their first days. Returns true if there was one."""
    reward_data = game.data.DailyRewardData
    prizes = list(game.configuration.data.DailyRewardData.NoviceProgramPrizeByDay)
    now = game.now
    if reward_data is None and has_begun_here(game):
        reward_data = game.data.DailyRewardData = UserDailyRewardData(
            CurrentProgramType=FOR_BEGINNERS, CurrentProgramStartDate=now, PrizeReceivedDates=[])
    if reward_data is None or reward_data.CurrentProgramType != FOR_BEGINNERS:
        return False
    dates = reward_data.PrizeReceivedDates.raw
    if dates and dates[-1] // DAY_MS == now // DAY_MS:
        return False
    if len(dates) == len(prizes):
        reward_data.CurrentProgramType = USUAL
        game.refresh_client()
        return False
    give_prize(game, prizes[len(dates)].Prize, source=OF_THE_DAY)
    dates.append(now)
    game.refresh_client()
    return True


def gather_vip_points(game: Game, days_away: int) -> None:
    """Gives the player VIP points for the visit, and more after several days in a row."""
    if game.data.VipData is None:
        game.data.VipData = UserVipData(VipPoints=0, VipLevel=0)
    vip = game.data.VipData
    vip.DaysInSerie = vip.DaysInSerie + 1 if days_away == 1 else 1
    # The client has already shown the player these points on the day before. So the player gets them even if the VIP
    # level has changed since.
    told = vip.VipPointsToAddNext if days_away == 1 else 0
    add_vip_points(game, told or vip_points_for_visit(game, vip.DaysInSerie))
    vip.VipPointsToAddNext = vip_points_for_visit(game, vip.DaysInSerie + 1)


def vip_points_for_visit(game: Game, days: int) -> int:
    level = game.configuration.data.VipData.VipLevels.find(Level=game.data.VipData.VipLevel)
    return min(level.PointsForDayMin + POINTS_PER_DAY_IN_A_ROW * (days - 1), level.PointsForDayMax)
