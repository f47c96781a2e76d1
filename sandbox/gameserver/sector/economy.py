"""Production, upkeep and stores. Amounts are lists of nine numbers in the order of the record Resources. Sums are
computed in the same order as in the client, so that both get the same last digit."""

from __future__ import annotations

from math import ceil

from ..configuration import amounts, level_of, no_resources, resources_of
from ..errors import NOT_ENOUGH_RESOURCES, Refusal
from ..game import Game
from ..heroes.powers import (
    Effect, Skill, Wisdom, active_generals, effect_bonus, general_power, skill_bonus, vip_bonus, wisdom_bonus)
from ..map.external_buildings import mined_on_map
from ..records.common import Resources
from ..records.configuration import BuildingLevelInfo
from ..records.enums import BoostTypeId, ResourceTypeId
from ..records.player import SceneObject, UserInvitationData
from ..times import DAY_MS, HOUR_MS

GOLD, MONEY, URANIUM, TITANITE, BIOCHIPS, CRYSTALS, ITEMS, TOPAZES, PLASMA = range(9)
MINED: dict[int, int] = {
    ResourceTypeId.Money: MONEY, ResourceTypeId.Uranium: URANIUM, ResourceTypeId.Titanite: TITANITE,
    ResourceTypeId.GoldMoney: GOLD, ResourceTypeId.Biochips: BIOCHIPS}
STORED = (MONEY, URANIUM, TITANITE, BIOCHIPS)  # the resources that need room in the stores
DEFAULT_LIMIT = 1000.0  # the limit of a resource without a store
LOWEST_SHARE = 0.25  # the share of the production that remains if the player has been away for many days
HUGE = 900_000_000.0  # the highest amount of a resource that the client allows
UNLIMITED = float("1.7976931348623157e308")  # the highest number, which the client uses in place of no limit

CYBORG = 33  # the type of troops that stays even if the player can't pay the upkeep
# Resource -> (skill of generals that raises its production, skill that raises the limit of its store).
GENERALS_SKILLS = {TITANITE: (6, 7), URANIUM: (8, 9), MONEY: (10, 11)}

BOOSTED = {BoostTypeId.ResourcesMoney: MONEY, BoostTypeId.ResourcesUranium: URANIUM,
           BoostTypeId.ResourcesTitanite: TITANITE, BoostTypeId.ResourcesFuturePlasma: PLASMA}


BuildingLevels = list[tuple[SceneObject, BuildingLevelInfo]]


class Rates:
    """What the base produces and uses up in an hour (`per_hour`), and how much fits into its stores (`limit`). These
    numbers stay the same between two events. `mined` is the part of the production that the player's statistics count
    as mined. `own_stores` are buildings that keep a part of their production until the player collects it: the
    building, its production in an hour, and its limit."""

    def __init__(self) -> None:
        self.per_hour = no_resources()
        self.mined = no_resources()
        self.limit = no_resources()
        self.own_stores: list[tuple[SceneObject, list[float], list[float]]] = []

    def add(self, produced: list[float], mined: list[float]) -> None:
        self.per_hour = add_amounts(self.per_hour, produced)
        self.mined = add_amounts(self.mined, mined)


def accrue(game: Game, start: int, end: int) -> None:
    """Adds the production between `start` and `end` to the player's resources, and takes the upkeep of the troops from
    them. When the money runs out, the player loses troops until the remaining ones can be paid."""
    rates = sector_rates(game, end)
    rates.per_hour = add_amounts(rates.per_hour, troops_upkeep(game))
    resources = amounts(game.data.Account.Resources)
    mined = no_resources()
    remaining_hours = (end - start) / HOUR_MS
    while remaining_hours > 0:
        # The feature "allow_troops_starvation" lets the player keep troops even if the money for their upkeep has run
        # out.
        keeps_troops = game.has_feature("allow_troops_starvation")
        paid_hours = remaining_hours if keeps_troops else hours_paid(resources, rates)
        if paid_hours <= 0 and give_up_troops(game, resources, rates):
            continue  # The upkeep is lower now, so compute again how long the money lasts.
        # When the money runs out, the player loses troops and the upkeep falls. So compute only the time until then in
        # this step. If the player has no troops to lose, the upkeep can't fall any more, so compute all the remaining
        # time.
        step = min(paid_hours, remaining_hours) if paid_hours > 0 else remaining_hours
        mined = fill_own_stores(rates, step, mined)
        gain = gain_of(game, resources, rates, step)
        resources = add_amounts(resources, gain)
        gain[MONEY] = max(gain[MONEY], 0.0)  # Upkeep doesn't lower the amount that counts as mined.
        mined = add_amounts(mined, gain)
        remaining_hours -= step
    keep_within_limits(game, resources, rates, mined)
    stats = game.data.StatsData
    stats.MinedResources = resources_of(
        add_amounts(amounts(stats.MinedResources), [max(amount, 0.0) for amount in mined]))


def gain_of(game: Game, resources: list[float], rates: Rates, hours: float) -> list[float]:
    gain = [rate * hours for rate in rates.per_hour]
    if game.has_feature("resources_incoming_limit_disabled"):
        # With the feature "resources_incoming_limit_disabled", the player can have more resources than fit into the
        # stores, for example after a prize. Production still stops as soon as the stores are full.
        gain = [min(amount, max(most - have, 0.0))
                for amount, most, have in zip(gain, rates.limit, resources)]
    return gain


def fill_own_stores(rates: Rates, hours: float, mined: list[float]) -> list[float]:
    """Fills the stores of buildings with what they produce in some hours. Such buildings keep a part of their
    production until the player collects it. Returns `mined` with these amounts added."""
    for building, kept_per_hour, _ in rates.own_stores:
        filled = [amount * hours for amount in kept_per_hour]
        building.BuildingInfo.LocalStorage = resources_of(
            add_amounts(amounts(building.BuildingInfo.LocalStorage), filled))
        mined = add_amounts(mined, filled)
    return mined


def keep_within_limits(game: Game, resources: list[float], rates: Rates, mined: list[float]) -> None:
    """Reduces the player's resources and the contents of the buildings' own stores to their limits. The rest is lost.
    The statistics mustn't count lost resources as mined, so clamp() subtracts them from `mined`."""
    limit = rates.limit
    # Usually, everything above the limits of the stores is lost. With the feature "resources_incoming_limit_disabled",
    # the player keeps prizes and loot above these limits. gain_of() has already limited the production, so only the
    # highest amount that the client allows remains as a limit.
    if game.has_feature("resources_incoming_limit_disabled"):
        limit = [HUGE] * len(rates.limit)
        limit[GOLD] = UNLIMITED
    least = no_resources()
    least[GOLD] = least[TOPAZES] = -UNLIMITED  # Only gold and topazes can be negative.
    game.data.Account.Resources = resources_of(clamp(resources, least, limit, mined))
    for building, _, room in rates.own_stores:
        stored = amounts(building.BuildingInfo.LocalStorage)
        building.BuildingInfo.LocalStorage = resources_of(clamp(stored, no_resources(), room, mined))


def clamp(values: list[float], least: list[float], most: list[float], mined: list[float]) -> list[float]:
    """Returns the amounts within their limits. Subtracts from `mined` what exceeds the limits in `most`."""
    kept = [min(max(value, low), high) for value, low, high in zip(values, least, most)]
    if sum(values) > sum(kept):
        for kind in (MONEY, URANIUM, TITANITE, PLASMA):
            mined[kind] -= max(values[kind] - kept[kind], 0.0)
    return kept


def hours_paid(resources: list[float], rates: Rates) -> float:
    """Returns how many hours the money lasts."""
    if resources[MONEY] <= 0:
        return 0.0
    return UNLIMITED if rates.per_hour[MONEY] >= 0 else resources[MONEY] / -rates.per_hour[MONEY]


def give_up_troops(game: Game, resources: list[float], rates: Rates) -> bool:
    """Takes troops from a player who has no money for their upkeep, and pays a compensation for them. The troops with
    the lowest `DiePriority` leave first, but cyborgs always stay. Returns false if there are no troops to take.

    The compensation is half of the troops' price, without gold. If the player owes money, as many troops leave as are
    needed to pay the debt with the compensation. Otherwise only one leaves. But if the compensation contains no money,
    all troops of this type leave."""
    army = game.data.TroopsData.Troops.CountByType
    types = game.configuration.types
    candidates = [types[type_id] for type_id, _ in army.items() if type_id != CYBORG]
    if not candidates:
        return False
    leaving = min(candidates, key=lambda kind: kind.TroopsInfo.DiePriority)
    upkeep = amounts(leaving.TroopsInfo.LevelInfos[0].Resources)[MONEY]  # a negative amount
    refund = [amount * 0.5 for amount in amounts(leaving.SaleableInfo.LevelInfos[0].Price)]
    refund[GOLD] = 0.0
    if int(refund[MONEY]) == 0:
        refund[MONEY] = -upkeep  # The price contains no money, so the player gets the troops' upkeep for an hour.
    number = army.get(leaving.Id)
    if int(refund[MONEY]) != 0:
        number = min(ceil(-resources[MONEY] / refund[MONEY]) or 1, number)
    army[leaving.Id] = army.get(leaving.Id) - number
    if army.get(leaving.Id) == 0:
        del army[leaving.Id]
    resources[:] = add_amounts(resources, [amount * number for amount in refund])
    rates.per_hour[MONEY] -= upkeep * number
    return True


def sector_rates(game: Game, time: int) -> Rates:
    """Returns the production of the base in an hour and the limits of its stores. After days without a sign-in, the
    mines produce only `remaining_share` of the usual amounts."""
    configuration = game.configuration
    levels = [(building, configuration.building_level(building))
              for building in game.data.Sector.SectorScene.SceneObjects if level_of(building) > 0]
    levels = [(building, level) for building, level in levels if level is not None]
    rates = Rates()
    rates.limit = room_in_stores(levels)
    factor = production_factor(game, levels)
    remaining_share = share_after_absence(game, time)
    add_production_of_technologies(game, rates, factor, remaining_share)
    add_production_on_map(game, rates, factor)
    add_production_of_generals(game, rates, factor)
    add_production_of_buildings(game, rates, levels, factor, remaining_share)
    if remaining_share < 1:
        limit_neglected_mines(game, remaining_share, rates)

    extra = game.configuration.data.AdditionalStorage
    for kind in STORED:
        rates.limit[kind] = (rates.limit[kind] or DEFAULT_LIMIT) + extra
    for kind in (GOLD, CRYSTALS, ITEMS, TOPAZES):
        rates.limit[kind] = UNLIMITED
    return rates


def room_in_stores(levels: BuildingLevels) -> list[float]:
    """Returns how much of each resource fits into the stores of the base."""
    room = no_resources()
    for building, level in levels:
        if level.StorageLimit and not is_broken(building):
            room = add_amounts(room, amounts(level.StorageLimit))
    return room


def production_factor(game: Game, levels: BuildingLevels) -> list[float]:
    """Returns the factor by which buildings and boosts raise the production of each resource."""
    factor = [0.0, 1.0, 1.0, 1.0, 0.0, 0.0, 1.0, 1.0, 1.0]
    for building, level in levels:
        if level.MiningAcceleration and not is_broken(building):
            factor = add_amounts(factor, amounts(level.MiningAcceleration))
    return [value * (1 + bonus) for value, bonus in zip(factor, mining_boost(game))]


def add_production_of_technologies(game: Game, rates: Rates, factor: list[float], remaining_share: float) -> None:
    produced = scale_production(amounts(game.data.ConstructionData.BonusResources), factor)
    produced[URANIUM] *= remaining_share
    produced[TITANITE] *= remaining_share
    rates.add(produced, mined_part(produced))


def add_production_on_map(game: Game, rates: Rates, factor: list[float]) -> None:
    produced = scale_production(mined_on_map(game), factor)
    rates.add(produced, mined_part(produced))


def add_production_of_generals(game: Game, rates: Rates, factor: list[float]) -> None:
    """Adds the production from generals, and the room that they add to the stores."""
    for general in active_generals(game):
        produced = no_resources()
        for kind, (produces, stores) in GENERALS_SKILLS.items():
            produced[kind] = general_power(game, general, produces) * factor[kind]
            rates.limit[kind] += general_power(game, general, stores)
        rates.add(produced, produced)


def add_production_of_buildings(game: Game, rates: Rates, levels: BuildingLevels, factor: list[float],
                                remaining_share: float) -> None:
    """Adds to `rates` what buildings produce and use up.

    After a long absence of the player, buildings produce only `remaining_share` of their uranium and titanite. This
    doesn't apply to buildings that use up resources.

    Some buildings keep a part of their production until the player collects it. This part is added to `own_stores`, and
    only the rest goes to the player at once."""
    kept_share = local_storage_share(game)
    for building, level in levels:
        if level.Resources is None:
            continue
        produced = scale_production(amounts(level.Resources), factor)
        has_no_costs = min(produced[URANIUM:]) >= 0
        if has_no_costs:
            produced[URANIUM] *= remaining_share
            produced[TITANITE] *= remaining_share
        mined = mined_part(produced)
        if kept_share is not None and level.LocalStorageLimit is not None:
            rates.own_stores.append((building, [amount * kept_share for amount in mined],
                                     amounts(level.LocalStorageLimit)))
            mined = [amount * (1 - kept_share) for amount in mined]
            produced = [min(amount, rest) for amount, rest in zip(produced, mined)]  # Costs stay the same.
        rates.add(produced, mined)


def mined_part(brought: list[float]) -> list[float]:
    """Returns the part of the production that the player's statistics count as mined. Costs and resources such as gold
    aren't part of it."""
    parts = no_resources()
    for kind in (MONEY, URANIUM, TITANITE):
        parts[kind] = max(brought[kind], 0.0)
    parts[PLASMA] = brought[PLASMA]
    return parts


def local_storage_share(game: Game) -> float | None:
    """Returns the share of the production that buildings keep, or None without this feature."""
    setting = game.setting("local_storage:")
    return None if setting is None else float(setting.partition(";")[0])


def collect_local_storage(game: Game, building: SceneObject, wanted: Resources) -> None:
    """Moves resources from the store of a building to the player, as far as the store has them."""
    info = building.BuildingInfo
    stored = amounts(info.LocalStorage)
    taken = [min(one, other) for one, other in zip(amounts(wanted), stored)]
    info.LocalStorage = resources_of([have - gone for have, gone in zip(stored, taken)])
    info.LastTimeCollected = game.now
    add_resources(game, taken)


def limit_neglected_mines(game: Game, remaining_share: float, rates: Rates) -> None:
    """After 3 days without a sign-in, the mines produce only `remaining_share` of the usual amount. This function
    raises the result to a minimum, so that the base still produces something. But a small base whose usual production
    is below the minimum gets no more than `remaining_share`. From the fifth day on, there is also a maximum."""
    least = game.configuration.data.MinDegradationMiningValue
    most = game.configuration.data.MaxDegradationMiningValue
    for kind in (URANIUM, TITANITE):
        production = rates.mined[kind]
        full_production = production / remaining_share
        if production < least <= full_production:
            production = least
        if remaining_share == LOWEST_SHARE:
            production = min(production, most)
        rates.per_hour[kind] += production - rates.mined[kind]


def share_after_absence(game: Game, time: int) -> float:
    """Returns which share of the mines' production remains after days without a sign-in."""
    days = time // DAY_MS - game.data.CommonData.LastSignInTime // DAY_MS
    return {3: 0.75, 4: 0.5}.get(days, 1.0 if days < 3 else LOWEST_SHARE)


def mining_boost(game: Game) -> list[float]:
    """Returns how much boosts, effects, wisdom and the VIP level raise the production of each resource: 0.1 means 10
    percent more. The production also rises for good when the player has researched all technologies of this world
    (`FreeTechnologiesResearched`)."""
    bonus = no_resources()
    for boost in game.data.ConstructionData.ResourceMiningBoosts:
        bonus[BOOSTED[boost.TypeId]] += boost.BoostPercentage / 100
    for_all_resources = effect_bonus(game, Effect.AllResources) + wisdom_bonus(game, Wisdom.AllResources)
    for kind, effect, skill in ((TITANITE, Effect.Titanite, Wisdom.Titanite), (URANIUM, Effect.Uranium, Wisdom.Uranium),
                                (MONEY, Effect.Money, Wisdom.Money)):
        bonus[kind] += (effect_bonus(game, effect) + wisdom_bonus(game, skill) + for_all_resources) * 0.01
    if game.data.ConstructionData.FreeTechnologiesResearched:
        bonus = add_amounts(bonus, amounts(game.configuration.data.FreeTechnologiesResearchedMiningBonusPercent))
    for kind, name in ((TITANITE, "Titanite"), (URANIUM, "Uranium"), (MONEY, "Credits")):
        bonus[kind] += vip_bonus(game, name + "ProductionAcceleration") * 0.01
    return bonus


def troops_upkeep(game: Game) -> list[float]:
    """Returns the upkeep of all the player's troops for an hour, as negative amounts. Fields with "Consumption" in
    their name are about this upkeep. Most bonuses lower it one after the other. For example, two bonuses of 50 percent
    leave a quarter of the upkeep."""
    construction = game.data.ConstructionData
    total = no_resources()
    for type_id, count in own_troops(game).items():
        cost = amounts(game.configuration.types[type_id].TroopsInfo.LevelInfos[0].Resources)
        remaining_part = 1 - construction.TroopsConsumptionBonuses.get(type_id, 0.0) / 100
        total = [so_far + value * count * remaining_part for so_far, value in zip(total, cost)]
    # `total` is negative for each resource that the troops use up. This check ignores gold, because the client ignores
    # it too.
    has_no_upkeep = min(total[URANIUM:]) >= 0 and total[MONEY] >= 0
    if has_no_upkeep:
        return no_resources()
    percents = [skill_bonus(game, Skill.Upkeep) + construction.ConsumptionBonusPercent]
    if game.has_feature("consumption_boosts_enabled"):
        percents += [boost.BoostPercentage for boost in construction.ResourceConsumptionBonusBoosts]
    percents.append(wisdom_bonus(game, Wisdom.Upkeep))
    percents += [percent for _, percent in construction.ConsumptionBonusPercents.items()]
    for percent in percents:
        total = [value * (1 - percent / 100) for value in total]
    return total


def own_troops(game: Game) -> dict[int, int]:
    """Returns how many troops of each type need upkeep: the player's troops at home, on the map, and in other players'
    joint attacks. By the game's rules, troops that wait at their target for the departure home need none."""
    counts = dict(game.data.TroopsData.Troops.CountByType.items())
    me = game.user.Id
    for unit in game.data.WorldData.Units:
        payload = unit.TroopsPayload
        if payload is None or unit.StatePendingDepartureBack is not None:
            continue
        if unit.OwnerUserId == me:
            troops = payload.Troops
        else:
            troops = next((each.Troops for each in payload.SupportTroops if each.OwnerUserId == me), None)
        for type_id, count in troops.CountByType.items() if troops is not None else ():
            counts[type_id] = counts.get(type_id, 0) + count
    return counts


def is_broken(building: SceneObject) -> bool:
    return bool(building.BuildingInfo and building.BuildingInfo.Broken)


def add_amounts(first: list[float], second: list[float]) -> list[float]:
    return [one + other for one, other in zip(first, second)]


def scale_production(values: list[float], factor: list[float]) -> list[float]:
    """Multiplies the positive amounts, which are production. Costs stay the same."""
    return [value * by if value > 0 else value for value, by in zip(values, factor)]


def construction_blocks(game: Game) -> int:
    """Returns the number of construction blocks for the Logistics Centre, which friends bring."""
    return game.data.InvitationData.ConstructionBlockCount if game.data.InvitationData else 0


def add_blocks(game: Game, count: int) -> None:
    if game.data.InvitationData is None:
        game.data.InvitationData = UserInvitationData()
    game.data.InvitationData.ConstructionBlockCount += count


def charge_player(game: Game, price: list[float]) -> None:
    """Takes the price from the player's resources. Refuses the request, and takes nothing, if they aren't enough."""
    resources = amounts(game.data.Account.Resources)
    if any(cost != 0 and have < cost for have, cost in zip(resources, price)):
        raise Refusal(NOT_ENOUGH_RESOURCES, "Not enough resources")
    add_resources(game, [-cost for cost in price])


def add_resources(game: Game, gift: list[float]) -> None:
    game.data.Account.Resources = resources_of(add_amounts(amounts(game.data.Account.Resources), gift))
