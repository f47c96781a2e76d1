"""The bonuses of buildings and technologies, and the duration of work with them."""

from __future__ import annotations

from math import ceil
from typing import Any, Callable, Iterator

from ..configuration import amounts, level_of, no_resources, resources_of
from ..game import Game
from ..heroes.powers import Effect, Skill, Wisdom, effect_bonus, has_dragon, skill_bonus, skill_levels, wisdom_bonus
from ..records.configuration import BuildingLevelInfo, SceneObjectType, TechnologyLevelInfo
from ..records.enums import DefensiveKind, ObjectTypeId
from ..records.player import ConstructionObjInfo, SceneObject, TroopsOrder
from ..times import SECOND_MS, TICKS_PER_MS, whole_second
from .economy import add_amounts

DEFENSIVE_DECOR = (DefensiveKind.Wall, DefensiveKind.Gate, DefensiveKind.Tower, DefensiveKind.Robot)
TICKS_PER_SECOND = SECOND_MS * TICKS_PER_MS
FAST_SECONDS = 6

# The ids of the four tiers into which the hero's items are divided. The client stores a bonus that applies to all tiers
# under each of these ids, and also under -1, which means "all tiers".
TIERS = (-1, 1058, 1062, 1065, 1070)


def update_bonuses(game: Game, since: int) -> None:
    """Computes all bonuses again. Work in progress continues from `since` at the new speed."""
    adjust_running_work(game, since)
    store_bonuses(game)


def adjust_running_work(game: Game, since: int) -> None:
    """Changes the finish times of everything in progress, because the bonuses on its speed changed at the time `since`.
    `ConstructionData` still has the former bonuses. The remaining time is recomputed from the former and the new bonus,
    see sooner(). By the game's rules, walls, gates, towers and robots that are already being built keep their finish
    times."""
    construction = game.data.ConstructionData
    new_building_speed, new_research_speed = building_speed(game), research_speed(game)
    new_troops_speed = troops_speed(game)
    if new_building_speed != construction.BuildingAcceleration:
        for thing in game.data.Sector.SectorScene.SceneObjects:
            if in_progress(thing) and defensive_kind(game, thing) not in DEFENSIVE_DECOR:
                speed_up(thing.ConstructionInfo, construction.BuildingAcceleration, new_building_speed, since)
    if new_research_speed != construction.ResearchAcceleration:
        for technology in game.data.TechnologyCenter.ResearchedTechnologies:
            if in_progress(technology):
                speed_up(technology.ConstructionInfo, construction.ResearchAcceleration, new_research_speed, since)
    for order in game.data.TroopsData.TroopsFactory.Orders:
        if in_progress(order):
            speed_up(order.ConstructionInfo, construction.TroopsAcceleration.get(order.TypeId, 0.0),
                     new_troops_speed[order.TypeId], since)
    adjust_dragon(game, since)
    new_dismantling_speed = dismantling_speed(game)  # the speed at which the hero's items are turned into dust
    for item in game.data.InventoryData.InventoryItemsById.values() if game.data.InventoryData else ():
        if in_progress(item) and item.ConstructionInfo.IsDestruction:
            tier = game.configuration.types[item.TypeId].InventoryItemInfo.RequiredTier
            speed_up(item.ConstructionInfo, construction.InventoryDismantlingAcceleration.get(tier, 0.0),
                     new_dismantling_speed.get(tier, 0.0), since)


def adjust_dragon(game: Game, since: int) -> None:
    """Changes the finish times of the dragon's abilities and the end of its rest (`HitsRefreshTime`), because a bonus
    on their speed has changed at the time `since`. The dragon's record still has the former bonuses, and gets the new
    ones."""
    if not has_dragon(game):
        return
    dragon = game.data.DragonData
    learning_speed = float(effect_bonus(game, Effect.DragonAbilities))
    rest_speed = float(effect_bonus(game, Effect.DragonRest))
    for ability in dragon.Abilities if learning_speed != dragon.ResearchAcceleration else ():
        speed_up(ability.ConstructionInfo, dragon.ResearchAcceleration, learning_speed, since)
    if rest_speed != dragon.RefreshHitsAcceleration and dragon.HitsRefreshTime is not None:
        dragon.HitsRefreshTime = sooner(dragon.HitsRefreshTime, dragon.RefreshHitsAcceleration, rest_speed, since)
    dragon.ResearchAcceleration = learning_speed
    dragon.RefreshHitsAcceleration = rest_speed


def store_caravan_bonuses(game: Game) -> None:
    """Computes and stores the number, the capacity and the speed of the player's caravans."""
    construction, rules = game.data.ConstructionData, game.configuration.data
    construction.CaravanQuantity = building_sum(game, "CaravanQuantity") + technology_sum(game, "CaravanQuantity")
    construction.CaravanCapacityPercent = (building_sum(game, "CaravanCapacityPercent")
                                           + construction.CaravanCapacityPercentBoost)
    # Technologies raise the capacity by a number of resources, although their field is called `CaravanCapacityPercent`.
    construction.CaravanCapacity = float(ceil(
        (rules.CaravanCapacity + technology_sum(game, "CaravanCapacityPercent"))
        * ((construction.CaravanCapacityPercent + 100) / 100)))
    construction.CaravanSpeedPercent = building_sum(game, "CaravanSpeed") + technology_sum(game, "CaravanSpeed")
    construction.CaravanSpeed = rules.CaravanSpeed * ((construction.CaravanSpeedPercent + 100) / 100)


def store_bonuses(game: Game) -> None:
    """Computes the bonuses from buildings, technologies and effects, and stores them in the player's state. The client
    shows them and computes with them. On this server, no technology changes the prizes of daily quests, so the last two
    bonuses are constant."""
    construction = game.data.ConstructionData
    construction.BuildingAcceleration = building_speed(game)
    construction.ResearchAcceleration = research_speed(game)
    construction.TroopsAcceleration = troops_speed(game)
    construction.InventoryDismantlingAcceleration = dismantling_speed(game)
    construction.NumberOfAllies = building_sum(game, "NumberOfAllies")
    store_caravan_bonuses(game)
    construction.ConsumptionBonusPercent = float(building_sum(game, "ConsumptionBonusPercent"))
    percent_to_bunker = sum_of_tables(level.TroopsMovedToBunkerAfterFinished for _, level in building_levels(game))
    construction.TroopsMoveToBunkerPercentage = {
        group: min(percent_to_bunker.get(group, 0.0), 100.0)
        for group in (kind.TroopsInfo.GroupId for kind in troop_types(game))}
    construction.TroopsQueueCountLimit = {group: int(limit) for group, limit in sum_of_tables(
        level.TroopsQueueCountLimit for _, level in building_levels(game)).items()} or None
    construction.TroopsConsumptionBonuses = sum_of_tables(
        level.TroopsCreditsConsumptionBonus for _, level in technology_levels(game))
    production = no_resources()
    for _, level in technology_levels(game):
        production = add_amounts(production, amounts(level.ResourceProductionBonusPerHour))
    construction.BonusResources = resources_of(production)
    construction.DailyQuestsBonusFactor = 1.0
    construction.DailyQuestsGemDropRateBonus = 0.0


def building_speed(game: Game) -> float:
    return float(building_sum(game, "BuildingAcceleration") + dragon_effect(game, Effect.Construction)
                 + wisdom_bonus(game, Wisdom.Construction))


def research_speed(game: Game) -> float:
    return float(building_sum(game, "ResearchAcceleration") + skill_bonus(game, Skill.Research)
                 + dragon_effect(game, Effect.Research) + wisdom_bonus(game, Wisdom.Research))


def dragon_effect(game: Game, kind: Effect) -> float:
    """Returns the sum of an effect from the dragon, or 0 without a dragon."""
    return effect_bonus(game, kind) if has_dragon(game) else 0


def troops_speed(game: Game) -> dict[int, float]:
    """Returns the bonus in percent on the training speed of each type of troops. It comes from buildings, technologies,
    skills, effects and the dragon. A building that is being upgraded gives none."""
    speed = {kind.Id: float(effect_bonus(game, Effect.Training)) for kind in troop_types(game)}
    bonus_tables = [level.TroopsAcceleration for building, level in building_levels(game)
                    if not in_progress(building)]
    bonus_tables += [level.TroopsConstructionSpeedBonus for _, level in technology_levels(game)]
    for bonuses in bonus_tables:
        for type_id, percent in bonuses.items():
            speed[type_id] = speed.get(type_id, 0.0) + percent
    for skill, percent in skill_levels(game, Skill.Training):
        for type_id in skill.AffectedTypes:
            speed[type_id] = speed.get(type_id, 0.0) + percent
    for effect, type_ids in game.configuration.data.DragonAbilitiesData.AffectedTroopsTypesByEffect.items():
        for type_id in type_ids:
            speed[type_id] = speed.get(type_id, 0.0) + dragon_effect(game, Effect(effect))
    return speed


def dismantling_speed(game: Game) -> dict[int, float]:
    """Returns the bonus in percent on the speed of turning items into dust, for each tier."""
    faster = effect_bonus(game, Effect.GrindingSpeed)
    return sum_of_tables([dict.fromkeys(TIERS, faster) if faster else {},
                          *(level.InventoryDismantlingSpeedBonus for _, level in technology_levels(game))])


def speed_up(work: ConstructionObjInfo, former: float, present: float, since: int) -> None:
    if work.ConstructionFinishTime is not None:
        work.ConstructionFinishTime = sooner(work.ConstructionFinishTime, former, present, since)


def sooner(end: int, former: float, present: float, since: int) -> int:
    """Returns the new end of a work whose speed has changed at the time `since`. `former` and `present` are the bonuses
    on the speed in percent."""
    factor = (present + 100) / (former + 100)
    return whole_second_after(since, int((end - since) * TICKS_PER_MS * (1 / factor)))


def construction_ticks(game: Game, thing: SceneObject | TroopsOrder, owned_of_type: int = 0) -> int | None:
    """Returns how many ticks it takes to construct the next level of a building, to research the next level of a
    technology, or to train one soldier of an order. A millisecond has TICKS_PER_MS ticks. Returns None if there is no
    next level.

    `owned_of_type` is the number of buildings of this type that the player already has. If the player has two or more
    banks, each further level of a bank takes longer. The same rule applies to warehouses. The player's first troops of
    some types are trained in a few seconds, see fast_seconds()."""
    kind = game.configuration.types[thing.TypeId]
    info = game.configuration.saleable_level(thing.TypeId, level_of(thing) + 1)
    if info is None:
        return None
    seconds = fast_seconds(game, kind) or info.ConstructionSeconds
    if kind.Id in (ObjectTypeId.BuildingIdWarehouse, ObjectTypeId.BuildingIdBank) and owned_of_type >= 2:
        seconds *= int(game.configuration.data.BankAndWarehousePriceAndTimeFactor)
    return ticks_of(game, kind, seconds)


def ticks_of(game: Game, kind: SceneObjectType, seconds: int) -> int:
    """Returns how many ticks a construction, research or training takes with the present bonuses. `seconds` is its
    duration without bonuses."""
    return shortened_duration(game, seconds * TICKS_PER_SECOND, acceleration(game, kind))


def shortened_duration(game: Game, ticks: float, speed: float) -> int:
    if game.configuration.data.BonusReducesTime:
        return int((100 - speed) / 100 * ticks)
    return int(ticks / (speed / 100 + 1))


def acceleration(game: Game, kind: SceneObjectType) -> float:
    construction = game.data.ConstructionData
    if kind.BuildingInfo:
        return construction.BuildingAcceleration
    if kind.TroopsInfo:
        return construction.TroopsAcceleration.get(kind.Id, 0.0)
    return construction.ResearchAcceleration


# The player's first troops of these types are trained faster. Type -> field of `ConstructionData` that is true until
# the player has trained these troops.
FAST_TROOPS_FIELDS: dict[int, str] = {
    ObjectTypeId.AirUnit1: "BuildReconFaster", ObjectTypeId.InfantryUnit1: "BuildTrooperFaster",
    ObjectTypeId.InfantryUnit2: "BuildDogFaster"}


def fast_seconds(game: Game, kind: SceneObjectType) -> int:
    """Returns how many seconds the training takes if these are the player's first troops of a type that is then trained
    faster. Otherwise returns 0."""
    first = FAST_TROOPS_FIELDS.get(kind.Id)
    if not first or not getattr(game.data.ConstructionData, first):
        return 0
    return 1 if player_claims_troops(game) and kind.Id == ObjectTypeId.InfantryUnit1 else FAST_SECONDS


def player_claims_troops(game: Game) -> bool:
    """Returns true if trained troops wait in their order until the player claims them."""
    return game.setting("claimed_troops_orders_2_enabled") is not None


def start_work(game: Game, thing: SceneObject | TroopsOrder, start: int, instantly: bool = False,
               owned_of_type: int = 0) -> None:
    """Starts to construct a building, research a technology or train troops. With `instantly`, the work is finished at
    once. The finish time is None if there is no next level. `owned_of_type` is the number of buildings of this type
    that the player already has, see construction_ticks()."""
    work = thing.ConstructionInfo
    work.ConstructionStartTime = start
    if instantly:
        work.ConstructionFinishTime = start
        return
    ticks = construction_ticks(game, thing, owned_of_type)
    work.ConstructionFinishTime = None if ticks is None else whole_second_after(start, ticks)


def whole_second_after(start: int, ticks: int) -> int:
    return whole_second(start + -(-ticks // TICKS_PER_MS))


def in_progress(thing: Any) -> bool:
    """Returns true while an object is under construction, research, training or other work. Returns false if the work
    was finished in the second of its start."""
    work = thing.ConstructionInfo
    return bool(work and work.ConstructionStartTime is not None
                and work.ConstructionStartTime != work.ConstructionFinishTime)


def defensive_kind(game: Game, building: SceneObject) -> int | None:
    info = game.configuration.types[building.TypeId].BuildingInfo
    return info and info.DefensiveKind


def troop_types(game: Game) -> Iterator[SceneObjectType]:
    return (kind for kind in game.configuration.types.values() if kind.TroopsInfo)


def building_levels(game: Game) -> list[tuple[SceneObject, BuildingLevelInfo]]:
    return with_levels(game.data.Sector.SectorScene.SceneObjects, game.configuration.building_level)


def technology_levels(game: Game) -> list[tuple[SceneObject, TechnologyLevelInfo]]:
    return with_levels(game.data.TechnologyCenter.ResearchedTechnologies,
                       game.configuration.technology_level)


def with_levels(things: Any, level: Callable[[SceneObject], Any]) -> list[tuple[SceneObject, Any]]:
    found = [(thing, level(thing)) for thing in things]
    return [(thing, info) for thing, info in found if info is not None]


def building_sum(game: Game, member: str) -> float:
    return sum(getattr(level, member) for _, level in building_levels(game))


def technology_sum(game: Game, member: str) -> float:
    return sum(getattr(level, member) for _, level in technology_levels(game))


def sum_of_tables(tables: Any) -> dict[int, float]:
    total: dict[int, float] = {}
    for table in tables:
        for key, value in table.items():
            total[key] = total.get(key, 0.0) + value
    return total
