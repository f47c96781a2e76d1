"""What the player's buildings yield, what the troops cost, and what the stores hold.

Amounts are lists of nine figures in the order of the resources' record. The sums are taken in the
client's order too, so that both sides come to the same last digit.
"""

from __future__ import annotations

from .configuration import amounts, level_of, resources_of
from .errors import NOT_ENOUGH_RESOURCES, Refusal
from .game import Game
from .records.enums import BoostTypeId
from .records.player import SceneObject
from .times import DAY_MS, HOUR_MS

GOLD, MONEY, URANIUM, TITANITE, BIOCHIPS, CRYSTALS, ITEMS, TOPAZES, PLASMA = range(9)
STORED = (MONEY, URANIUM, TITANITE, BIOCHIPS)
DEFAULT_LIMIT = 1000.0
UNLIMITED = float("1.7976931348623157e308")

BOOSTED = {BoostTypeId.ResourcesMoney: MONEY, BoostTypeId.ResourcesUranium: URANIUM,
           BoostTypeId.ResourcesTitanite: TITANITE}


def accrue(game: Game, start: int, end: int) -> None:
    """Adds what the time from `start` to `end` has brought; all rates are constant in it."""
    per_hour, limit = sector_rates(game, end)
    upkeep = troops_upkeep(game)
    hours = (end - start) / HOUR_MS
    account = game.data.Account
    held = amounts(account.Resources)
    for kind in range(9):
        amount = held[kind] + (per_hour[kind] + upkeep[kind]) * hours
        least = -UNLIMITED if kind in (GOLD, TOPAZES) else 0.0
        held[kind] = min(max(amount, least), limit[kind])
    account.Resources = resources_of(held)


def sector_rates(game: Game, time: int) -> tuple[list[float], list[float]]:
    """What the base brings in an hour, and how much of each resource fits into its stores."""
    configuration = game.configuration
    active = [building for building in game.data.Sector.SectorScene.SceneObjects
              if level_of(building) > 0]
    levels = [(building, configuration.building_level(building)) for building in active]
    levels = [(building, level) for building, level in levels if level is not None]

    factor = [0.0, 1.0, 1.0, 1.0, 0.0, 0.0, 1.0, 1.0, 1.0]
    limit = [0.0] * 9
    for building, level in levels:
        if not is_broken(building):
            factor = add(factor, amounts(level.MiningAcceleration))
            limit = add(limit, amounts(level.StorageLimit))
    boost = mining_boost(game)
    factor = [value * (1 + bonus) for value, bonus in zip(factor, boost)]

    neglect = neglect_factor(game, time)
    per_hour = accelerate(amounts(game.data.ConstructionData.BonusResources), factor)
    per_hour[URANIUM] *= neglect
    per_hour[TITANITE] *= neglect
    mined = [max(value, 0.0) for value in per_hour]
    for building, level in levels:
        brought = accelerate(amounts(level.Resources), factor)
        if min(brought[URANIUM:]) >= 0:
            brought[URANIUM] *= neglect
            brought[TITANITE] *= neglect
        per_hour = add(per_hour, brought)
        mined = add(mined, [max(value, 0.0) for value in brought])
    if neglect < 1:
        bound_neglected(game, neglect, per_hour, mined)

    extra = game.configuration.data.AdditionalStorage or 0.0
    for kind in STORED:
        limit[kind] = (limit[kind] or DEFAULT_LIMIT) + extra
    for kind in (GOLD, CRYSTALS, ITEMS, TOPAZES):
        limit[kind] = UNLIMITED
    return per_hour, limit


def bound_neglected(game: Game, neglect: float, per_hour: list[float],
                    mined: list[float]) -> None:
    """However long the player stays away, a small mine keeps a least yield."""
    least = game.configuration.data.MinDegradationMiningValue or 0
    most = game.configuration.data.MaxDegradationMiningValue or 0
    for kind in (URANIUM, TITANITE):
        if mined[kind] < least <= mined[kind] / neglect:
            per_hour[kind] += least - mined[kind]
            mined[kind] = least
        if neglect == 0.25 and mined[kind] > most:
            per_hour[kind] -= mined[kind] - most


def neglect_factor(game: Game, time: int) -> float:
    """Mines yield less from the third day on without a sign-in."""
    days = time // DAY_MS - game.data.CommonData.LastSignInTime // DAY_MS
    return {3: 0.75, 4: 0.5}.get(days, 1.0 if days < 3 else 0.25)


def mining_boost(game: Game) -> list[float]:
    bonus = [0.0] * 9
    for boost in game.data.ConstructionData.ResourceMiningBoosts:
        bonus[BOOSTED[boost.TypeId]] += boost.BoostPercentage / 100
    return bonus


def troops_upkeep(game: Game) -> list[float]:
    """Negative amounts: what the troops at home cost in an hour."""
    construction = game.data.ConstructionData
    total = [0.0] * 9
    for type_id, count in game.data.TroopsData.Troops.CountByType.items():
        cost = amounts(game.configuration.types[type_id].TroopsInfo.LevelInfos[0].Resources)
        relief = 1 - construction.TroopsConsumptionBonuses.get(type_id, 0.0) / 100
        total = [sum_ + value * count * relief for sum_, value in zip(total, cost)]
    if min(total[URANIUM:]) >= 0 and total[MONEY] >= 0:
        return [0.0] * 9
    percents = [construction.ConsumptionBonusPercent or 0.0]
    percents += [boost.BoostPercentage for boost in construction.ResourceConsumptionBonusBoosts]
    percents += [percent for _, percent in construction.ConsumptionBonusPercents.items()]
    for percent in percents:
        total = [value * (1 - percent / 100) for value in total]
    return total


def is_broken(building: SceneObject) -> bool:
    return bool(building.BuildingInfo and building.BuildingInfo.Broken)


def add(first: list[float], second: list[float]) -> list[float]:
    return [one + other for one, other in zip(first, second)]


def accelerate(values: list[float], factor: list[float]) -> list[float]:
    """Only what is brought grows; what is used stays."""
    return [value * by if value > 0 else value for value, by in zip(values, factor)]


def charge(game: Game, price: list[float]) -> None:
    """Takes the price, or refuses before anything has changed."""
    held = amounts(game.data.Account.Resources)
    if any(cost != 0 and have < cost for have, cost in zip(held, price)):
        raise Refusal(NOT_ENOUGH_RESOURCES, "Not enough resources")
    give(game, [-cost for cost in price])


def give(game: Game, gift: list[float]) -> None:
    game.data.Account.Resources = resources_of(add(amounts(game.data.Account.Resources), gift))
