"""What the player has exchanged with each of the others. So much may go either way in some days, by robberies and by
caravans, and the caravans of a day are counted."""

from __future__ import annotations

from ..configuration import amounts
from ..errors import (
    DRAWING_CARAVANS_LIMIT, EXCHANGE_LIMIT, RESOURCE_CARAVANS_LIMIT, RESOURCE_CARAVANS_LIMIT_WITH_ONE, Refusal)
from ..game import Game
from ..records.player import DailyResourceFlow, TradingPayload, UserResourceFlow
from ..sector.economy import MONEY, TITANITE, URANIUM
from ..times import DAY_MS


def today(game: Game) -> int:
    return game.data.NormalizationTime // DAY_MS * DAY_MS


def balance(game: Game, player: int) -> float:
    """Of the last days; what the player got counts up, what he gave down."""
    flow = game.data.WorldData.ResourcesFlow.find(UserId=player)
    since = today(game) - (game.configuration.data.KnownUsersData.UserResourceFlowLimitPeriodDays - 1) * DAY_MS
    return sum(day.Resources for day in flow.DailyResourceFlows if day.Date >= since) if flow else 0.0


def flow_with(game: Game, player: int) -> UserResourceFlow:
    world = game.data.WorldData
    flow = world.ResourcesFlow.find(UserId=player)
    if flow is None:
        flow = UserResourceFlow(UserId=player, DailyResourceFlows=[])
        most = game.configuration.data.KnownUsersData.ResourcesFlowItemsLimit
        world.ResourcesFlow = [flow, *world.ResourcesFlow][:most]
    return flow


def exchange(game: Game, player: int, amount: float) -> None:
    days = flow_with(game, player).DailyResourceFlows
    if not days or days[-1].Date != today(game):
        days.append(DailyResourceFlow(Resources=0.0, Date=today(game)))
    days[-1].Resources += amount


def worth(load: TradingPayload) -> float:
    goods = amounts(load.Resources)
    return goods[MONEY] + goods[URANIUM] + goods[TITANITE]


def check_caravan(game: Game, player: int, load: TradingPayload) -> None:
    world, rules = game.data.WorldData, game.configuration.data.KnownUsersData
    flow = world.ResourcesFlow.find(UserId=player)
    if load.DrawingPart is not None and world.DrawingCaravansSentToday >= rules.DrawingCaravansTotalDailyLimit:
        raise Refusal(DRAWING_CARAVANS_LIMIT, "Drawing caravans total daily limit reached")
    if not worth(load):
        return
    if balance(game, player) - worth(load) < -rules.UserResourcesFlowLimit:
        raise Refusal(EXCHANGE_LIMIT, "User resource flow limit reached")
    if world.ResourceCaravansSentToday >= rules.ResourceCaravansTotalDailyLimit:
        raise Refusal(RESOURCE_CARAVANS_LIMIT, "Resource caravans total daily limit reached")
    if flow is not None and flow.ResourceCaravansSentToday >= rules.ResourceCaravansUserDailyLimit:
        raise Refusal(RESOURCE_CARAVANS_LIMIT_WITH_ONE, "Resource caravans user daily limit reached")


def count_caravan(game: Game, player: int, load: TradingPayload, by: int = 1) -> None:
    """One that is sent, or with -1 called back. The client waits for us to tell."""
    world = game.data.WorldData
    if load.DrawingPart is not None:
        world.DrawingCaravansSentToday = max(world.DrawingCaravansSentToday + by, 0)
    if worth(load):
        exchange(game, player, -worth(load) * by)
        for counted in (world, flow_with(game, player)):
            counted.ResourceCaravansSentToday = max(counted.ResourceCaravansSentToday + by, 0)
    game.raise_revision()
