"""Limits for things that the player can do only a few times a day. All counters start again at midnight."""

from __future__ import annotations

from typing import Iterator

from .fields import Items, Record
from .game import Game
from .times import DAY_MS


def reset_daily_limits(game: Game) -> bool:
    """Sets the counters of what the player has done today back to 0, or to an empty list. Returns true if a counter has
    changed."""
    counters = [(record, name) for record, names in daily_counters(game) if record is not None
                for name in names if getattr(record, name)]
    for record, name in counters:
        setattr(record, name, [] if isinstance(getattr(record, name), Items) else 0)
    return bool(counters)


def daily_counters(game: Game) -> Iterator[tuple[Record | None, tuple[str, ...]]]:
    """Yields the records that have daily counters, with the names of the counters. reset_daily_limits() resets these
    counters at midnight. A record can be None."""
    data = game.data
    yield data.WorldData, ("ResourcesRobbed", "ResourceCaravansSentToday", "DrawingCaravansSentToday")
    for flow in data.WorldData.ResourcesFlow:
        yield flow, ("ResourceCaravansSentToday",)
    yield data.AllianceData, ("TowerUpdatesToday",)
    yield data.AllianceData.AllianceHelpData, ("ResponsesGivenCount", "RequestsCountByTypeByDate")
    yield game.alliance.AllianceData.MessageData, ("LeaderDailyMessagesSent", "DeputiesDailyMessagesSent")
    yield data.GiftData, ("TodayGiftsApplied",)
    yield data.StatsData.FreeGifts, ("AcceptedToday", "SentToSocialIdsToday")
    yield data.BlackMarketData, ("TroopsPurchasesCount", "StrategyTroopsPurchasesCount", "DrawingsPurchasesCount")
    yield data.CommonData, ("BoughtResourceKitIds",)
    yield data.QuestData.DailyData, ("RefreshesNumber", "UsedBlackMarketItemResetDailyCount")
    yield data.RaidData, ("TodayBonusRefreshesCount", "TodayFutureBonusRefreshesCount")
    yield data.InventoryData, ("GivenItemCountToday",)
    yield data.DragonData, ("TodayFightsCount", "TodayActivationCount")


def reset_former_limits(game: Game) -> None:
    """Resets counters of earlier days in a game that an older version of the server has saved. That version didn't
    reset all counters at midnight. For some, it stored the day to which the counter belongs, and ignored the counter on
    later days."""
    today = game.now // DAY_MS * DAY_MS
    help_data = game.data.AllianceData.AllianceHelpData
    if help_data is not None:
        if (help_data.ResponsesGivenCountActualDate or 0) < today:
            help_data.ResponsesGivenCount = 0
        help_data.RequestsCountByTypeByDate = [
            each for each in help_data.RequestsCountByTypeByDate if (each.ActualDate or 0) >= today]
    messages = game.alliance.AllianceData.MessageData
    if messages is not None and (messages.MessageSentDate or 0) < today:
        messages.LeaderDailyMessagesSent = messages.DeputiesDailyMessagesSent = 0
