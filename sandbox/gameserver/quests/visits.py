"""Rewards for playing on several days."""

from __future__ import annotations

from math import ceil

from ..configuration import amounts, resources_of
from ..game import Game
from ..heroes.powers import OF_THE_DAY
from ..mail.mailbox import notify_player
from ..mail.support import welcome_back
from ..market.item_boxes import add_items
from ..players.newcomers import has_begun_here
from ..records.belongings import UserDailyRewardData, UserLoyaltyProgramData
from ..records.configuration import UserPrize
from ..records.enums import MessageTypeId
from ..records.player import UserVipData
from ..sector.economy import MONEY, sector_rates, troops_upkeep
from ..sector.treasure import lay_out_boxes
from ..times import DAY_MS, WEEK_MS
from .rewards import add_vip_points, give_prize

USUAL, FOR_BEGINNERS = 1, 2  # types of daily prizes
POINTS_PER_DAY_IN_A_ROW = 5  # additional VIP points for each day without a pause
EXPLANATION_PAUSE_MS = 4 * WEEK_MS  # the shortest time between two letters about the upkeep
UPKEEP_TOO_HIGH = ("Your troops' upkeep is higher than your income, Commander, so your credits have run out. No troops "
                   "will leave you. Larger Housing Estates earn more, and raids bring credits, too.")


def record_visit(game: Game) -> bool:
    """Records the player's first activity of a day, and gives the player what each new day brings, such as boxes and
    VIP points. If the player is still playing at midnight, this happens at midnight. Returns true if a beginner got a
    prize."""
    common, now = game.data.CommonData, game.clock.now()
    days_away = now // DAY_MS - common.LastActivityTime // DAY_MS
    common.LastActivityTime = now
    if days_away <= 0:
        return False
    common.PlayedDays += 1
    count_day_as_sign_in(game, now)
    lay_out_boxes(game)
    open_loyalty_prize(game)
    welcome_back(game, days_away)
    explain_upkeep(game)
    has_got_prize = give_beginner_prize(game)
    if game.has_feature("vip"):
        gather_vip_points(game, days_away)
    game.refresh_client()
    return has_got_prize


def count_day_as_sign_in(game: Game, now: int) -> None:
    """Counts a new day as a sign-in if the player plays on past midnight. Without this, the mines would produce less,
    because their production falls after some days without a sign-in."""
    common = game.data.CommonData
    if common.LastSignInTime // DAY_MS != now // DAY_MS:
        common.LastSignInTimePrev = common.LastSignInTime
        common.LastSignInTime = now


def explain_upkeep(game: Game) -> None:
    """Sends the player a letter if the credits have run out because of the troops' upkeep."""
    now = game.clock.now()
    income = sector_rates(game, now).per_hour[MONEY] + troops_upkeep(game)[MONEY]
    may_explain = now >= (game.state.UpkeepExplained or 0) + EXPLANATION_PAUSE_MS
    if game.data.Account.Resources.Money < 1 and income < 0 and may_explain:
        game.state.UpkeepExplained = now
        notify_player(game, MessageTypeId.UserMessage, now, UserIdFrom=0, Text=game.translated(UPKEEP_TOO_HIGH))


def open_loyalty_prize(game: Game) -> None:
    """Lets the player take the prize for the next day in the calendar of the loyalty program. After the last day, the
    calendar starts again. The player then gets all prizes that they haven't taken."""
    if game.data.LoyaltyProgramData is None:
        game.data.LoyaltyProgramData = UserLoyaltyProgramData(DaysWithPrize=[])
    loyalty_data = game.data.LoyaltyProgramData
    last_day = game.configuration.data.LoyaltyProgramData.MaxLoyaltyProgramDay
    day = loyalty_data.CurrentLoyaltyProgramDay % last_day + 1
    # The list has an entry for each day. The entry is 1 if the player can take the prize for this day, or else 0.
    can_take = loyalty_data.DaysWithPrize.raw
    if day == 1:
        for former_day in game.configuration.data.LoyaltyProgramData.LoyaltyProgramDays:
            if former_day.Day <= len(can_take) and can_take[former_day.Day - 1]:
                give_prize_in_packs(game, former_day.Prize)
        can_take = []
    can_take = [*can_take, *[0] * (day - len(can_take))]  # adds the entries up to this day
    can_take[day - 1] = 1
    loyalty_data.DaysWithPrize = can_take
    loyalty_data.CurrentLoyaltyProgramDay = day
    loyalty_data.ViewedLoyaltyData = False


def give_prize_in_packs(game: Game, prize: UserPrize) -> None:
    """Gives the player a prize. Its resources come as packs, which are items that the player can open later. So nothing
    is lost if the player's stores are full. The number of packs is rounded up. Resources without packs, such as gold,
    are added directly."""
    rest = amounts(prize.Resources)
    for pack in game.configuration.data.BlackMarketData.Items:
        content = amounts(pack.ResourcesData.Resources) if pack.ResourcesData else []
        count = min((ceil(rest[kind] / amount) for kind, amount in enumerate(content) if amount), default=0)
        if count:
            add_items(game, pack, count)
            rest = [max(had - count * amount, 0.0) for had, amount in zip(rest, content)]
    remaining_prize = UserPrize(dict(prize.data))
    remaining_prize.Resources = resources_of(rest)
    give_prize(game, remaining_prize)


def give_beginner_prize(game: Game) -> bool:
    """Gives a beginner the prize for one of the first days, at most once a day. Returns true if there was one. After
    the last prize, the program for beginners ends."""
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
    """Gives the player VIP points for the first visit of a day. Several days in a row bring more."""
    if game.data.VipData is None:
        game.data.VipData = UserVipData(VipPoints=0, VipLevel=0)
    vip = game.data.VipData
    vip.DaysInSeries = vip.DaysInSeries + 1 if days_away == 1 else 1
    # On each visit, the client shows how many points the next day brings. If the player comes back on the next day, the
    # player gets exactly these points, even if the VIP level has changed since. After a longer absence, the points are
    # calculated anew.
    announced_points = vip.VipPointsToAddNext if days_away == 1 else 0
    add_vip_points(game, announced_points or vip_points_for_visit(game, vip.DaysInSeries))
    vip.VipPointsToAddNext = vip_points_for_visit(game, vip.DaysInSeries + 1)


def vip_points_for_visit(game: Game, days: int) -> int:
    level = game.configuration.data.VipData.VipLevels.find(Level=game.data.VipData.VipLevel)
    return min(level.PointsForDayMin + POINTS_PER_DAY_IN_A_ROW * (days - 1), level.PointsForDayMax)
