"""What it does to use a black-market item."""

from __future__ import annotations

from typing import Callable

from .configuration import amounts
from .economy import MONEY, PLASMA, TITANITE, URANIUM, give
from .errors import (
    BOOST_LIMIT_REACHED, CANNOT_USE_ITEM, ITEM_RESEARCHERS_LIMIT, ITEM_WORKERS_LIMIT, Refusal)
from .game import Game
from .records.enums import BoostTypeId
from .records.market import BlackMarketItem
from .records.player import ResourceConsumptionBonusBoost, ResourceMiningBoost
from .times import HOUR_MS, SECOND_MS, TICKS_PER_MS

# In this order, of which the last one's end is told to the client.
MINING_BOOSTS = ((TITANITE, BoostTypeId.ResourcesTitanite), (URANIUM, BoostTypeId.ResourcesUranium),
                 (MONEY, BoostTypeId.ResourcesMoney), (PLASMA, BoostTypeId.ResourcesFuturePlasma))
FROM_BLACK_MARKET = 1
PROLONG = 0


def use(game: Game, item: BlackMarketItem, count: int) -> int | None:
    """Gives the end of a boost of production. Refuses before it changes anything."""
    for member, effect in EFFECTS.items():
        if getattr(item, member) is not None:
            return effect(game, item, count)
    raise Refusal(CANNOT_USE_ITEM, "Cannot activate item")


def use_resources(game: Game, item: BlackMarketItem, count: int) -> None:
    give(game, [amount * count for amount in amounts(item.ResourcesData.Resources)])


def use_mining_boost(game: Game, item: BlackMarketItem, count: int) -> int:
    """One duration, however many copies are used."""
    data, held = item.ResourcesBoostData, game.data.ConstructionData.ResourceMiningBoosts
    percents = amounts(data.Resources)
    wanted = [(kind, int(percents[resource])) for resource, kind in MINING_BOOSTS
              if percents[resource] > 0]
    ends = [boost_end(game, held.find(TypeId=kind), percent, data.DurationSeconds)
            for kind, percent in wanted]
    for (kind, percent), until in zip(wanted, ends):
        boost = held.find(TypeId=kind)
        if boost is None:
            held.append(ResourceMiningBoost(TypeId=kind, BoostPercentage=percent, Until=until))
        else:
            boost.BoostPercentage, boost.Until = percent, until
    return ends[-1]


def use_consumption_boost(game: Game, item: BlackMarketItem, count: int) -> None:
    data = item.ResourceConsumptionData
    held = game.data.ConstructionData.ResourceConsumptionBonusBoosts
    percent = int(data.Resources.Money)
    boost = held.find(TypeId=BoostTypeId.ResourcesConsumptionMoney, Source=FROM_BLACK_MARKET)
    until = boost_end(game, boost, percent, data.DurationSeconds)
    if boost is None:
        held.append(ResourceConsumptionBonusBoost(
            TypeId=BoostTypeId.ResourcesConsumptionMoney, Source=FROM_BLACK_MARKET,
            BehaviorType=PROLONG, BoostPercentage=percent, Until=until))
    else:
        boost.BoostPercentage, boost.Until = percent, until


def boost_end(game: Game, running: ResourceMiningBoost | ResourceConsumptionBonusBoost | None,
              percent: int, seconds: float) -> int:
    """A boost of the same strength is prolonged, another one replaced."""
    now = game.data.NormalizationTime
    start = running.Until if running and running.BoostPercentage == percent else now
    until = start + int(seconds * SECOND_MS)
    if (until - now) / HOUR_MS > game.configuration.data.BoostLimitHours:
        raise Refusal(BOOST_LIMIT_REACHED, "Resource boost limit reached")
    return until


def use_worker(game: Game, item: BlackMarketItem, count: int) -> None:
    construction, rules = game.data.ConstructionData, game.configuration.data.ConstructionData
    hired = construction.AdditionalWorkersExpireDateTimes
    limit = (rules.MaxAdditionalWorkersCount if game.has_feature("separated_construction_workers")
             else len(rules.ExtraWorkerPrices) + 1 - construction.ConstructionWorkersCount)
    if len(hired) >= limit:
        raise Refusal(ITEM_WORKERS_LIMIT, "Construction workers count limit reached")
    hired.append(hired_until(game, item.ConstructionWorkersData.Duration * count))


def use_researcher(game: Game, item: BlackMarketItem, count: int) -> None:
    hired = game.data.ConstructionData.AdditionalResearchersExpireDateTimes
    if len(hired) >= game.configuration.data.ConstructionData.MaxAdditionalResearchersCount:
        raise Refusal(ITEM_RESEARCHERS_LIMIT, "Researchers count limit reached")
    hired.append(hired_until(game, item.ResearcherData.Duration * count))


def hired_until(game: Game, ticks: int) -> int:
    return game.data.NormalizationTime + ticks // TICKS_PER_MS


EFFECTS: dict[str, Callable[[Game, BlackMarketItem, int], int | None]] = {
    "ConstructionWorkersData": use_worker,
    "ResourceConsumptionData": use_consumption_boost,
    "ResourcesData": use_resources,
    "ResourcesBoostData": use_mining_boost,
    "ResearcherData": use_researcher,
}
