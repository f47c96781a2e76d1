"""What things cost."""

from __future__ import annotations

from math import ceil, floor

from ..configuration import amounts, level_of
from ..game import Game
from ..heroes.belongings import dragon_settings
from ..heroes.powers import Effect, effects, vip
from ..records.configuration import SceneObjectType
from ..records.dragon import AbilityImprovementPrice, AbilityTypeLevelInfo
from ..records.enums import ObjectTypeId
from ..records.market import BlackMarketItem, BlackMarketTroopsType
from ..records.player import SceneObject, TroopsOrder
from ..sector.bonuses import construction_ticks
from ..sector.economy import GOLD, ITEMS, MONEY, TITANITE, URANIUM
from ..times import HOUR_MS, SECOND_MS, TICKS_PER_MS

FIRST_TURRET_GOLD = 5.0
CANCELLED_PART = 0.8
SCALED_WITH_NUMBER = (ObjectTypeId.BuildingIdWarehouse, ObjectTypeId.BuildingIdBank)


def price(game: Game, kind: SceneObjectType, level: int, without: SceneObject | None = None) -> list[float]:
    """The price of reaching a level, as long as the player doesn't have the building `without`."""
    owned = [building for building in game.data.Sector.SectorScene.SceneObjects
             if building.TypeId == kind.Id and (without is None or building.Id != without.Id)]
    if kind.Id == ObjectTypeId.BuildingIdGunTurrets and not owned:
        return gold(FIRST_TURRET_GOLD)
    cost = amounts(game.configuration.saleable_level(kind.Id, level).Price)
    if kind.Id in SCALED_WITH_NUMBER and (len(owned) >= 2 or (
            len(owned) == 1 and level_of(owned[0]) == len(kind.SaleableInfo.LevelInfos))):
        scale = game.configuration.data.BankAndWarehousePriceAndTimeCoef
        cost = [amount * scale for amount in cost]
    return [round_half_up(amount) for amount in cost] if kind.BuildingInfo else cost


def troops_price(game: Game, kind: SceneObjectType, number: int, instantly: bool) -> list[float]:
    if not instantly:
        return [amount * number for amount in price(game, kind, 1)]
    each = amounts(kind.SaleableInfo.LevelInfos[0].InstantPrice)
    return [max(round_half_up(amount * number), least) for amount, least in zip(each, gold(1.0))]


def market_price(offer: BlackMarketTroopsType, number: int) -> list[float]:
    """Of troops."""
    cost = [round_half_up(amount * number) for amount in amounts(offer.Price)]
    if offer.Price.GoldMoney:
        cost[GOLD] = max(cost[GOLD], 1)
    return cost


def compensation(game: Game, thing: SceneObject) -> list[float]:
    """For a construction that is cancelled. What was new is gone then, and had its price without itself."""
    level, kind = level_of(thing), game.configuration.types[thing.TypeId]
    return [round_half_up(amount * CANCELLED_PART)
            for amount in price(game, kind, level + 1, without=None if level else thing)]


def instant_price(game: Game, thing: SceneObject, others: int) -> list[float]:
    """The gold that buys the next level at once, its materials included."""
    rules = game.configuration.data
    ticks = construction_ticks(game, thing, others)
    if ticks == 0:
        return gold(0.0)
    hurrying = Effect.Construction if thing.BuildingInfo else Effect.Research
    hours = unhurried(game, to_hours(ticks), hurrying) - free_hours(game)
    for_time = min(bounded(game, hours * gold_per_hour(game, hours)), rules.BoostMaxLimit)
    cost = amounts(game.configuration.saleable_level(thing.TypeId, level_of(thing) + 1).Price)
    materials = ((cost[TITANITE] + cost[URANIUM] + cost[MONEY])
                 * rules.CrystalsPerResourceUnit * rules.ConstrCoef)
    if cost[ITEMS] > 0:
        materials += cost[ITEMS] * rules.CrystalsPerConstructionItem
    return gold(round_up((for_time * rules.BoostCoef + materials) * rules.TotalCoef))


# The client adds 0.9 s to the free minutes, so that a button never comes too late.
FREE_GRACE_S = 0.9


def free_hours(game: Game) -> float:
    """So much of a wait costs nothing."""
    return max(vip(game, "FreeBoostMinutesDelta") / 60,
               game.configuration.data.FreeBoostMinutes / 60 + FREE_GRACE_S / 3600)


def unhurried(game: Game, hours: float, kind: Effect, type_id: int = 0) -> float:
    """How long it would take without the player's effects, whose help isn't to lower a price."""
    held, kinds = game.data.ConstructionData, [kind]
    if kind == Effect.Training:
        affected = game.configuration.data.DragonAbilitiesData.AffectedTroopsTypesByEffect
        kinds += [Effect(effect) for effect, type_ids in affected.items() if type_id in type_ids]
    helped = effects(game, *kinds)
    speed = {Effect.Construction: held.BuildingAcceleration, Effect.Research: held.ResearchAcceleration,
             Effect.Training: held.TroopsAcceleration.get(type_id), Effect.DragonAbilities: helped}[kind] or 0.0
    return hours * (speed + 100) / (speed - helped + 100) if helped > 0 else hours


def finish_price(game: Game, finish: int, hurrying: Effect | None = None) -> list[float]:
    """The gold that finishes a running construction or research at once."""
    rules = game.configuration.data
    left, free = (finish - game.clock.now()) / HOUR_MS, free_hours(game)
    if left <= free:
        return gold(0.0)
    if hurrying is not None:
        left = unhurried(game, left, hurrying)
    cost = bounded(game, (left - free) * gold_per_hour(game, left - free))
    return gold(min(cost, rules.BoostMaxLimit) if rules.BoostMaxLimit > 0 else cost)


def learning_price(game: Game, info: AbilityTypeLevelInfo) -> list[float]:
    """The gold for which the dragon knows an ability at once: for its time and its points. Gems aren't asked for."""
    rules, cost = game.configuration.data, info.ImprovementPrice or AbilityImprovementPrice()
    left = info.ImprovementSeconds * SECOND_MS / HOUR_MS - (free_hours(game) if rules.FreeBoostMinutes > 0 else 0)
    for_time = bounded(game, left * gold_per_hour(game, left)) if left > 0 else 0.0
    if rules.BoostMaxLimit > 0:
        for_time = min(for_time, rules.BoostMaxLimit)
    return gold(round_half_up(for_time + amounts(cost.Resources)[GOLD]
                              + cost.DragonPoints * dragon_settings(game).DragonPointInstantImprovementPriceCoef))


def wait_price(game: Game, finish: int, limited: bool = True) -> list[float]:
    """The gold that ends a wait at once where no minutes are free."""
    rules, left = game.configuration.data, (finish - game.clock.now()) / HOUR_MS
    cost = left * gold_per_hour(game, left)
    if not limited:
        return gold(rules.InstantObjectMinPrice if cost < rules.InstantObjectMinPrice else ceil(cost / 5) * 5)
    cost = bounded(game, cost)
    return gold(min(cost, rules.BoostMaxLimit) if rules.BoostMaxLimit > 0 else cost)


def healing_price(game: Game, finish: int) -> list[float]:
    hours = (finish - game.clock.now()) / HOUR_MS
    return gold(round_half_up(max(hours * game.configuration.data.InstantTroopsOrderPricePerHour, 1.0)))


def training_price(game: Game, orders: list[TroopsOrder]) -> list[float]:
    """The gold that finishes training orders at once."""
    rules = game.configuration.data
    total = 0.0
    for order in orders:
        hours = unhurried(game, to_hours(construction_ticks(game, order, 0)), Effect.Training, order.TypeId)
        start = order.ConstructionInfo.ConstructionStartTime
        left = (hours * order.TotalCount if start is None else
                (start - game.clock.now()) / HOUR_MS + hours * order.PendingCount)
        total += left * rules.InstantTroopsOrderPricePerHour
    return gold(round_half_up(max(total, rules.InstantTroopsOrderMinPrice)))


def item_price(item: BlackMarketItem) -> list[float]:
    return [round_half_up(amount) for amount in amounts(item.Price)]


def gold_per_hour(game: Game, hours: float) -> float:
    """Long waits are cheaper by the hour: a parabola through the three nearest points of the
    table, a line between its last two."""
    x, y = (game.configuration.data.InstantObjectHours.raw,
            game.configuration.data.InstantObjectPricePerHour.raw)
    if hours <= x[0]:
        return y[0]
    if hours >= x[-1]:
        return y[-1]
    k = next(index for index in range(1, len(y)) if hours <= x[index])
    if k == len(y) - 1:
        return y[k - 1] + (hours - x[k - 1]) * (y[k] - y[k - 1]) / (x[k] - x[k - 1])
    (x1, x2, x3), (y1, y2, y3) = x[k - 1:k + 2], y[k - 1:k + 2]
    a = (((x2 - x1) * (y3 - y1) - (y2 - y1) * (x3 - x1))
         / ((x2 - x1) * (x3 * x3 - x1 * x1) - (x2 * x2 - x1 * x1) * (x3 - x1)))
    b = ((y2 - y1) - (x2 * x2 - x1 * x1) * a) / (x2 - x1)
    return a * hours * hours + b * hours + (y1 - a * x1 * x1 - b * x1)


def bounded(game: Game, cost: float) -> float:
    """Between the least and the highest price, in steps of five."""
    rules = game.configuration.data
    if cost < rules.InstantObjectMinPrice:
        return rules.InstantObjectMinPrice
    if cost > rules.InstantObjectMaxPrice:
        return rules.InstantObjectMaxPrice
    return ceil(cost / 5) * 5


def gold(amount: float) -> list[float]:
    cost = [0.0] * 9
    cost[GOLD] = amount
    return cost


def to_hours(ticks: int) -> float:
    return ticks / TICKS_PER_MS / HOUR_MS


def round_up(value: float) -> float:
    """But for what sums and percents may leave behind."""
    return float(ceil(value - 1e-6))


def round_half_up(value: float) -> float:
    """Halves go away from zero; no price is negative."""
    return float(floor(value + 0.5))
