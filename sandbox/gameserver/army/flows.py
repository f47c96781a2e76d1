"""The exchange of resources between the player and each other player. Robberies and caravans together can move only a
limited amount in some days. The number of caravans in a day is limited, too."""

from __future__ import annotations

from ..configuration import amounts
from ..errors import (
    DRAWING_CARAVANS_LIMIT, EXCHANGE_LIMIT, RESOURCE_CARAVANS_LIMIT, RESOURCE_CARAVANS_LIMIT_WITH_ONE, Refusal)
from ..game import Game
from ..records.player import DailyResourceFlow, TradingPayload, UserResourceFlow
from ..sector.economy import MONEY, TITANITE, URANIUM
from ..times import DAY_MS


def today(game: Game) -> int:
    """Returns the start of the present day."""
    return game.now // DAY_MS * DAY_MS


def received_balance(game: Game, other_player: int) -> float:
    """Returns the resources that the player got from another player in the last days, minus those that the player
    gave. If this balance exceeds the limit, exchanges before this period have made it possible. So adds earlier days
    until the balance is within the limit. If it never is, returns the limit. The client uses the same rule."""
    rules, flow = game.configuration.data.KnownUsersData, game.data.WorldData.ResourcesFlow.find(UserId=other_player)
    since, limit = today(game) - (rules.UserResourceFlowLimitPeriodDays - 1) * DAY_MS, rules.UserResourcesFlowLimit
    days = list(flow.DailyResourceFlows) if flow else []
    balance = sum(day.Resources for day in days if day.Date >= since)
    for day in reversed([day for day in days if day.Date < since]):
        if abs(balance) > limit:
            balance += day.Resources
    return max(min(balance, limit), -limit)


def flow_with(game: Game, other_player: int) -> UserResourceFlow:
    """Returns the record of the resources that the player has exchanged with another player. Creates the record if
    there is none. If there are too many records, the oldest one is removed."""
    world = game.data.WorldData
    flow = world.ResourcesFlow.find(UserId=other_player)
    if flow is None:
        flow = UserResourceFlow(UserId=other_player, DailyResourceFlows=[])
        most = game.configuration.data.KnownUsersData.ResourcesFlowItemsLimit
        world.ResourcesFlow = [flow, *world.ResourcesFlow][:most]
    return flow


def record_exchange(game: Game, other_player: int, amount: float) -> None:
    """Records that the player got resources from another player. The amount is negative if the player gave them."""
    days = flow_with(game, other_player).DailyResourceFlows
    if not days or days[-1].Date != today(game):
        days.append(DailyResourceFlow(Resources=0.0, Date=today(game)))
    days[-1].Resources += amount


def caravan_worth(load: TradingPayload) -> float:
    """Returns the sum of the resources in a caravan."""
    goods = amounts(load.Resources)
    return goods[MONEY] + goods[URANIUM] + goods[TITANITE]


def check_caravan(game: Game, receiver: int, load: TradingPayload) -> None:
    """Refuses a caravan that the player wants to send to `receiver` if it breaks a limit. There are daily limits for
    caravans with resources and for caravans with drawings. There is also a limit for the resources that the player can
    give to the same receiver within some days."""
    world, rules = game.data.WorldData, game.configuration.data.KnownUsersData
    flow = world.ResourcesFlow.find(UserId=receiver)
    if load.DrawingPart is not None and world.DrawingCaravansSentToday >= rules.DrawingCaravansTotalDailyLimit:
        raise Refusal(DRAWING_CARAVANS_LIMIT, "Drawing caravans total daily limit reached")
    if not caravan_worth(load):
        return  # The other limits don't concern caravans without resources.
    # The balance with the receiver falls with each gift of the player, and rises with each gift of the receiver. It may
    # fall to `-UserResourcesFlowLimit`.
    if received_balance(game, receiver) - caravan_worth(load) < -rules.UserResourcesFlowLimit:
        raise Refusal(EXCHANGE_LIMIT, "User resource flow limit reached")
    if world.ResourceCaravansSentToday >= rules.ResourceCaravansTotalDailyLimit:
        raise Refusal(RESOURCE_CARAVANS_LIMIT, "Resource caravans total daily limit reached")
    if flow is not None and flow.ResourceCaravansSentToday >= rules.ResourceCaravansUserDailyLimit:
        raise Refusal(RESOURCE_CARAVANS_LIMIT_WITH_ONE, "Resource caravans user daily limit reached")


def count_caravan(game: Game, receiver: int, load: TradingPayload, by: int = 1) -> None:
    """Counts a caravan from the player to `receiver` towards the daily limits. Also records its resources in the
    balance with the receiver, as a negative amount because the player gives them. `by` is 1 when the caravan leaves,
    and -1 when the player calls it back."""
    world = game.data.WorldData
    if load.DrawingPart is not None:
        world.DrawingCaravansSentToday = max(world.DrawingCaravansSentToday + by, 0)
    if caravan_worth(load):
        record_exchange(game, receiver, -caravan_worth(load) * by)
        for counted in (world, flow_with(game, receiver)):
            counted.ResourceCaravansSentToday = max(counted.ResourceCaravansSentToday + by, 0)
    game.refreshes_client_later = True  # The client doesn't count caravans itself.
