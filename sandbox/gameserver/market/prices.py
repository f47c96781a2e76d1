"""Prices of buildings, technologies, troops and items, and the prices to finish work at once."""

from __future__ import annotations

from math import ceil, floor

from ..configuration import amounts, level_of, no_resources
from ..game import Game
from ..heroes.belongings import dragon_settings
from ..heroes.powers import Effect, effect_bonus, vip_bonus
from ..records.configuration import SceneObjectType
from ..records.dragon import AbilityImprovementPrice, AbilityTypeLevelInfo
from ..records.enums import ObjectTypeId
from ..records.market import BlackMarketItem, BlackMarketTroopsType
from ..records.player import SceneObject, TroopsOrder
from ..sector.bonuses import construction_ticks
from ..sector.economy import GOLD, ITEMS, MONEY, TITANITE, URANIUM
from ..times import HOUR_MS, SECOND_MS, TICKS_PER_MS

FIRST_TURRET_GOLD = 5.0
CANCELLED_PART = 0.8  # the part of the price that the player gets back for a cancelled construction
SCALED_WITH_NUMBER = (ObjectTypeId.BuildingIdWarehouse, ObjectTypeId.BuildingIdBank)  # A second building costs more.


def price(game: Game, kind: SceneObjectType, level: int, cancelled: SceneObject | None = None) -> list[float]:
    """Returns the price of `level`, the next level of a building or technology. The player's first gun turret costs
    only a little gold. If the player cancels the construction of a new building, `cancelled` is this building,
    otherwise None. The refund depends on what the player paid. This building didn't exist yet then, so it isn't counted
    here."""
    owned = [building for building in game.data.Sector.SectorScene.SceneObjects
             if building.TypeId == kind.Id and (cancelled is None or building.Id != cancelled.Id)]
    if kind.Id == ObjectTypeId.BuildingIdGunTurrets and not owned:
        return in_gold(FIRST_TURRET_GOLD)
    cost = amounts(game.configuration.saleable_level(kind.Id, level).Price)
    # Each level of a bank or warehouse costs more if the player has two of them. The second building itself costs more
    # only if the first one has the highest level. The first one can't be upgraded then, so the price must be for the
    # second one.
    has_complete_first = len(owned) == 1 and level_of(owned[0]) == len(kind.SaleableInfo.LevelInfos)
    if kind.Id in SCALED_WITH_NUMBER and (len(owned) >= 2 or has_complete_first):
        scale = game.configuration.data.BankAndWarehousePriceAndTimeFactor
        cost = [amount * scale for amount in cost]
    return [round_half_up(amount) for amount in cost] if kind.BuildingInfo else cost


def troops_price(game: Game, kind: SceneObjectType, number: int, instantly: bool) -> list[float]:
    if not instantly:
        return [amount * number for amount in price(game, kind, 1)]
    each = amounts(kind.SaleableInfo.LevelInfos[0].InstantPrice)
    return [max(round_half_up(amount * number), least) for amount, least in zip(each, in_gold(1.0))]


def market_price(offer: BlackMarketTroopsType, number: int) -> list[float]:
    """Returns the price of troops on the black market."""
    cost = [round_half_up(amount * number) for amount in amounts(offer.Price)]
    if offer.Price.GoldMoney:
        cost[GOLD] = max(cost[GOLD], 1)
    return cost


def refund_for_cancelling(game: Game, thing: SceneObject) -> list[float]:
    """Returns what the player gets back for a cancelled construction. This is a part of the price that the player has
    paid. Older saved games don't contain the paid price, so the current price is used for them. It can be different,
    because a second bank or warehouse changes the prices of both."""
    level, kind = level_of(thing), game.configuration.types[thing.TypeId]
    paid = game.state.PaidPrices.get(str(thing.Id)) or price(
        game, kind, level + 1, cancelled=None if level else thing)
    return [round_half_up(amount * CANCELLED_PART) for amount in paid]


def instant_price(game: Game, thing: SceneObject, owned_of_type: int) -> list[float]:
    """Returns the price in gold to get the next level of a building or technology at once. It is the price of the saved
    time plus that of the resources, which the player then doesn't pay. `owned_of_type` is the number of buildings of
    this type that the player has."""
    rules = game.configuration.data
    ticks = construction_ticks(game, thing, owned_of_type)
    if ticks == 0:
        return in_gold(0.0)
    effect_on_speed = Effect.Construction if thing.BuildingInfo else Effect.Research
    paid_hours = hours_without_effects(game, to_hours(ticks), effect_on_speed) - free_hours(game)
    price_of_time = min(bounded_price(game, paid_hours * gold_per_hour(game, paid_hours)), rules.BoostMaxLimit)
    cost = amounts(game.configuration.saleable_level(thing.TypeId, level_of(thing) + 1).Price)
    # In these names of the configuration, crystals mean gold.
    price_of_resources = ((cost[TITANITE] + cost[URANIUM] + cost[MONEY])
                          * rules.CrystalsPerResourceUnit * rules.ConstructionFactor)
    if cost[ITEMS] > 0:
        price_of_resources += cost[ITEMS] * rules.CrystalsPerConstructionItem
    return in_gold(round_up((price_of_time * rules.BoostFactor + price_of_resources) * rules.TotalFactor))


# The player can skip the last minutes of a construction or research for free. The client offers this 0.9 s early, so
# the server must accept it then.
FREE_GRACE_S = 0.9


def free_hours(game: Game) -> float:
    """Returns how many hours of a wait can be skipped for free."""
    return max(vip_bonus(game, "FreeBoostMinutesDelta") / 60,
               game.configuration.data.FreeBoostMinutes / 60 + FREE_GRACE_S / 3600)


def hours_without_effects(game: Game, hours: float, kind: Effect, type_id: int = 0) -> float:
    """Returns how many hours a construction or similar work would take without the player's effects. The price to
    finish work at once depends on this time, so effects don't lower the price. `hours` is how long the work takes with
    all bonuses, including effects. `kind` is the effect that shortens the work, and `type_id` the type of the troops in
    training."""
    construction, kinds = game.data.ConstructionData, [kind]
    if kind == Effect.Training:  # Some effects of the dragon speed up only the training of certain troops.
        affected = game.configuration.data.DragonAbilitiesData.AffectedTroopsTypesByEffect
        kinds += [Effect(effect) for effect, type_ids in affected.items() if type_id in type_ids]
    percent_of_effects = effect_bonus(game, *kinds)
    if percent_of_effects <= 0:
        return hours
    percent_of_all_bonuses = {
        Effect.Construction: construction.BuildingAcceleration, Effect.Research: construction.ResearchAcceleration,
        Effect.Training: construction.TroopsAcceleration.get(type_id), Effect.DragonAbilities: percent_of_effects,
    }[kind] or 0.0
    # Both speeds are in percent of the speed without any bonus. For example, work takes 2 hours at a speed of 150 %.
    # Without an effect of 50 %, the speed is 100 %, so the same work takes 2 * 150 / 100 = 3 hours.
    speed = percent_of_all_bonuses + 100
    speed_without_effects = percent_of_all_bonuses - percent_of_effects + 100
    return hours * speed / speed_without_effects


def finish_price(game: Game, finish: int, hurrying: Effect | None = None) -> list[float]:
    """Returns the price in gold to finish a construction or similar work at once. It is 0 in the last minutes.
    `hurrying` is the effect that shortens this type of work, or None if there is none."""
    rules = game.configuration.data
    remaining_hours, free = (finish - game.clock.now()) / HOUR_MS, free_hours(game)
    if remaining_hours <= free:
        return in_gold(0.0)
    if hurrying is not None:
        remaining_hours = hours_without_effects(game, remaining_hours, hurrying)
    cost = bounded_price(game, (remaining_hours - free) * gold_per_hour(game, remaining_hours - free))
    return in_gold(min(cost, rules.BoostMaxLimit) if rules.BoostMaxLimit > 0 else cost)


def learning_price(game: Game, info: AbilityTypeLevelInfo) -> list[float]:
    """Returns the price in gold to learn an ability of the dragon at once. It replaces the gold and the dragon points
    that learning usually costs. The player needs no gems then."""
    rules = game.configuration.data
    cost = info.ImprovementPrice or AbilityImprovementPrice()
    paid_hours = info.ImprovementSeconds * SECOND_MS / HOUR_MS - (free_hours(game) if rules.FreeBoostMinutes > 0 else 0)
    price_of_time = bounded_price(game, paid_hours * gold_per_hour(game, paid_hours)) if paid_hours > 0 else 0.0
    if rules.BoostMaxLimit > 0:
        price_of_time = min(price_of_time, rules.BoostMaxLimit)
    return in_gold(round_half_up(price_of_time + amounts(cost.Resources)[GOLD]
                                 + cost.DragonPoints * dragon_settings(game).DragonPointInstantImprovementPriceFactor))


def wait_price(game: Game, finish: int, limited: bool = True) -> list[float]:
    """Returns the price in gold to end a wait at once. Unlike in finish_price(), the last minutes aren't free. The
    price is rounded up to a multiple of 5, and has a lower limit. If `limited` is true, it also has an upper limit."""
    rules, remaining_hours = game.configuration.data, (finish - game.clock.now()) / HOUR_MS
    cost = remaining_hours * gold_per_hour(game, remaining_hours)
    if not limited:
        return in_gold(rules.InstantObjectMinPrice if cost < rules.InstantObjectMinPrice else ceil(cost / 5) * 5)
    cost = bounded_price(game, cost)
    return in_gold(min(cost, rules.BoostMaxLimit) if rules.BoostMaxLimit > 0 else cost)


def healing_price(game: Game, finish: int) -> list[float]:
    hours = (finish - game.clock.now()) / HOUR_MS
    return in_gold(round_half_up(max(hours * game.configuration.data.InstantTroopsOrderPricePerHour, 1.0)))


def training_price(game: Game, orders: list[TroopsOrder]) -> list[float]:
    """Returns the price in gold to finish these training orders at once. It depends on the remaining time of each
    order."""
    rules = game.configuration.data
    total = 0.0
    for order in orders:
        hours = hours_without_effects(game, to_hours(construction_ticks(game, order)), Effect.Training, order.TypeId)
        start = order.ConstructionInfo.ConstructionStartTime
        if start is None:  # The order waits for other orders.
            remaining_hours = hours * order.TotalCount
        else:  # `start` is when the training of the current soldier began.
            remaining_hours = (start - game.clock.now()) / HOUR_MS + hours * order.PendingCount
        total += remaining_hours * rules.InstantTroopsOrderPricePerHour
    return in_gold(round_half_up(max(total, rules.InstantTroopsOrderMinPrice)))


def item_price(item: BlackMarketItem) -> list[float]:
    return [round_half_up(amount) for amount in amounts(item.Price)]


def gold_per_hour(game: Game, hours: float) -> float:
    """Returns the price of an hour of waiting in gold. It falls with the length of the wait. A configured table has
    some points of this curve. The client connects them by parabolas, and the last two by a line."""
    x = game.configuration.data.InstantObjectHours.raw
    y = game.configuration.data.InstantObjectPricePerHour.raw
    if hours <= x[0]:
        return y[0]
    if hours >= x[-1]:
        return y[-1]
    k = next(index for index in range(1, len(y)) if hours <= x[index])  # the first point with enough hours
    if k == len(y) - 1:
        return y[k - 1] + (hours - x[k - 1]) * (y[k] - y[k - 1]) / (x[k] - x[k - 1])
    # The parabola a * hours² + b * hours + c passes through three points of the table: the last one before `hours`, and
    # the next two.
    (x1, x2, x3), (y1, y2, y3) = x[k - 1:k + 2], y[k - 1:k + 2]
    a = (((x2 - x1) * (y3 - y1) - (y2 - y1) * (x3 - x1))
         / ((x2 - x1) * (x3 * x3 - x1 * x1) - (x2 * x2 - x1 * x1) * (x3 - x1)))
    b = ((y2 - y1) - (x2 * x2 - x1 * x1) * a) / (x2 - x1)
    c = y1 - a * x1 * x1 - b * x1
    return a * hours * hours + b * hours + c


def bounded_price(game: Game, cost: float) -> float:
    """Returns a price rounded up to a multiple of 5. A price below `InstantObjectMinPrice` or above
    `InstantObjectMaxPrice` is replaced by this limit."""
    rules = game.configuration.data
    if cost < rules.InstantObjectMinPrice:
        return rules.InstantObjectMinPrice
    if cost > rules.InstantObjectMaxPrice:
        return rules.InstantObjectMaxPrice
    return ceil(cost / 5) * 5


def in_gold(amount: float) -> list[float]:
    cost = no_resources()
    cost[GOLD] = amount
    return cost


def to_hours(ticks: int) -> float:
    return ticks / TICKS_PER_MS / HOUR_MS


def round_up(value: float) -> float:
    """Rounds up. It ignores tiny fractions that sums and percentages can leave."""
    return float(ceil(value - 1e-6))


def round_half_up(value: float) -> float:
    """Rounds to the nearest whole number, and halves up. Prices aren't negative."""
    return float(floor(value + 0.5))
