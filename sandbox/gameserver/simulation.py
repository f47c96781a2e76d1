"""Moves the player's state on to the present, event by event.

The client does the same to its own copy. What has happened is not told to it: when it knew the
state before, it knows the state now.
"""

from __future__ import annotations

from typing import Any, Callable

from . import works  # noqa: F401  These modules register timed events.
from .alliance.joint_attacks import alliance_attacks, change_counter, depart, depart_with_others, own_attacks
from .army.armies import add_to
from .army.homecoming import come_home, take_in_trained
from .army.journeys import reach_target, start_return
from .army.missiles import change_strikes, is_missile, store
from .army.robberies import change_robberies
from .configuration import amounts, level_of
from .errors import Refusal
from .fields import Items
from .game import Game
from .heroes.belongings import choose_better, dragon_settings, open_generals
from .heroes.generals import regain_energy
from .mail.chat_rooms import News, announce
from .mail.mailbox import forget_reports, report_later
from .map import external_works  # noqa: F401  These modules register timed events.
from .market.subscriptions import subscription_events
from .players.glory import FIRST_MONDAY_MS
from .players.neighbours import forget_player, next_deed
from .quests.daily import open_for_today
from .quests.deeds import Periodic, building_finished, collect_points, fulfil_all, technology_finished, troops_trained
from .quests.rewards import add_points, open_skills
from .records.common import Resources
from .records.dragon import Ability
from .records.enums import BoostTypeId, DefensiveKind, MessageTypeId, ObjectTypeId, TroopsGroupId, TroopsKindId
from .records.player import MessageBody, ResourceMiningBoost, SceneObject, Troops, TroopsOrder, Unit
from .sector.bonuses import (
    FIRST_ONES, are_claimed, construction_ticks, fast_seconds, start_work, update_bonuses, whole_second_after)
from .sector.economy import accrue, charge
from .sector.experience import FUNCTIONAL, experience_for
from .timed_events import settle, works as timed_events
from .times import DAY_MS, HOUR_MS, MINUTE_MS, SECOND_MS, WEEK_MS, whole_second

BUILT_WITH_SECOND_LEVEL = (ObjectTypeId.BuildingIdUraniumMine, ObjectTypeId.BuildingIdTitaniumShaft,
                           ObjectTypeId.BuildingIdHousingEstate)
DEFENSIVE = (DefensiveKind.Wall, DefensiveKind.Gate, DefensiveKind.Tower,
             DefensiveKind.DefenseObjects, DefensiveKind.Robot)

OPENS_SLOT = 1

# By what of them the player wants renewed.
RENEWALS = {BoostTypeId.ResourcesTitanite: "ResourceMiningBoostAutoRenewalTitanite",
            BoostTypeId.ResourcesUranium: "ResourceMiningBoostAutoRenewalUranium",
            BoostTypeId.ResourcesMoney: "ResourceMiningBoostAutoRenewalMoney",
            BoostTypeId.ResourcesFuturePlasma: "ResourceMiningBoostAutoRenewalFuturePlasma"}

TOGETHER_MS = 30 * MINUTE_MS

Event = tuple[int, Callable[[Game, int, int], Any]]

BUILT_BY_KIND = {TroopsKindId.Attacking: "AttackingTroopsBuilt",
                 TroopsKindId.Defensive: "DefensiveTroopsBuilt",
                 TroopsKindId.Recon: "ReconTroopsBuilt"}
ADDITIONAL_QUEUES = 1000

BUILT_BY_GROUP = {TroopsGroupId.Infantry: "InfantryTroopsBuilt",
                  TroopsGroupId.Infantry2: "InfantryTroopsBuilt",
                  TroopsGroupId.Artillery: "ArtilleryTroopsBuilt",
                  TroopsGroupId.Armoured: "ArmouredTroopsBuilt",
                  TroopsGroupId.Aerospace: "AerospaceTroopsBuilt",
                  TroopsGroupId.FutureInfantry: "InfantryTroopsBuilt",
                  TroopsGroupId.FutureArtillery: "ArtilleryTroopsBuilt",
                  TroopsGroupId.FutureArmoured: "ArmouredTroopsBuilt",
                  TroopsGroupId.FutureAerospace: "AerospaceTroopsBuilt",
                  TroopsGroupId.Traps: "TrapsTroopsBuilt"}


def normalize(game: Game, is_away: bool = False) -> None:
    """Brings the game up to the present. While the player was away nobody has reckoned with us, so that need not be step
    by step."""
    game.is_away = is_away
    target = whole_second(game.clock.now())
    if game.data.NormalizationTime > target:
        return
    forget_player(game, target)
    while (event := next_event(game, target)) is not None:
        time, happen = event
        start = pass_time(game, time)
        try:
            happen(game, start, max(time, start))
        except Exception as error:
            game.fail(time, happen, error)
    if target > game.data.NormalizationTime:
        pass_time(game, target)
    settle(game, target)


def pass_time(game: Game, time: int) -> int:
    """Gives the time from which it has passed. Also when none has, what the stores have no room for is lost."""
    start = game.data.NormalizationTime
    end = max(time, start)
    accrue(game, start, end)
    regain_energy(game, start, end)
    game.data.NormalizationTime = end
    return start


def next_event(game: Game, target: int) -> Event | None:
    """The earliest one up to the target; of several at one time the last in this order."""
    found, last = None, target
    features = (lambda game: losses(game, last), lambda game: departures(game, last), next_deed, buildings,
                technologies, abilities, lambda game: orders(game, last), workers, boosts, robberies, strikes,
                subscription_events, joint_attack_counter, units, timed_events, lambda game: [next_day(game)])
    for event in (event for find in features for event in game.expected(find)):
        if event[0] <= target and not game.has_failed(*event):
            target, found = event[0], event
    return found


def next_day(game: Game) -> Event:
    """Mines are judged by whole days, so that no step may cross midnight."""
    return (game.data.NormalizationTime // DAY_MS + 1) * DAY_MS, lambda game, *_: begin_day(game)


def begin_day(game: Game) -> None:
    """What the player may do only so often a day he may do again. The client leaves it to the server to forget."""
    if forget_reports(game) | fulfil_all(game):  # in time, even if he only comes back later
        game.raise_revision()
    data = game.data
    gifts = data.StatsData.FreeGifts
    flows = [(flow, "ResourceCaravansSentToday") for flow in data.WorldData.ResourcesFlow]
    kept = [(data.WorldData, "ResourcesRobbed"), (data.WorldData, "ResourceCaravansSentToday"),
            (data.WorldData, "DrawingCaravansSentToday"), *flows, (data.AllianceData, "TowerUpdatesToday"),
            (data.GiftData, "TodayGiftsApplied"), (gifts, "AcceptedToday"), (gifts, "SentToSocialIdsToday"),
            (data.BlackMarketData, "TroopsPurchasesCount"), (data.BlackMarketData, "StrategyTroopsPurchasesCount"),
            (data.BlackMarketData, "DrawingsPurchasesCount"),
            (data.CommonData, "BoughtResourceKitIds")]
    counted = [(record, name) for record, name in kept if record is not None and getattr(record, name)]
    for record, name in counted:
        setattr(record, name, [] if isinstance(getattr(record, name), Items) else 0)
    if counted:
        game.raise_revision()
    open_for_today(game)
    if (game.data.NormalizationTime - FIRST_MONDAY_MS) % WEEK_MS == 0:
        announce(game, News.WeekRated)


def buildings(game: Game) -> list[Event]:
    return [(building.ConstructionInfo.ConstructionFinishTime,
             lambda game, start, time, building=building: finish_building(game, building, time))
            for building in game.data.Sector.SectorScene.SceneObjects
            if building.ConstructionInfo.ConstructionFinishTime is not None]


def finish_building(game: Game, building: SceneObject, time: int) -> None:
    stop_work(building)
    if building.BuildingInfo.Broken:
        building.BuildingInfo.Broken = False
    else:
        building.ConstructionInfo.Level = level_of(building) + 1
        building.GraphicsInfo.ShowCompleted = building.Id not in game.finished_with_gold
        if building.TypeId not in game.data.Sector.BuildingsDeletedByUserTypeIds:
            count_building(game, building)
            add_points(game, experience_for(game, building))
        level = game.configuration.building_level(building)
        if game.setting("local_storage:") and level and level.LocalStorageLimit is not None:
            building.BuildingInfo.LocalStorage = building.BuildingInfo.LocalStorage or Resources()
        building_finished(game, building)
        open_generals(game)
        open_skills(game)
    update_bonuses(game, time)


def count_building(game: Game, building: SceneObject) -> None:
    """The second level of a mine or of a housing estate still counts as its construction."""
    info = game.configuration.types[building.TypeId].BuildingInfo
    if info.GroupId in FUNCTIONAL:
        first = 2 if building.TypeId in BUILT_WITH_SECOND_LEVEL else 1
        add_to_statistic(game, "FunctionalBuildingsFinished" if level_of(building) <= first
                         else "FunctionalBuildingsUpgraded", 1)
    else:
        add_to_statistic(game, "DefensiveBuildingsFinished" if info.DefensiveKind in DEFENSIVE
                         else "DecorBuildingsFinished", 1)


def technologies(game: Game) -> list[Event]:
    return [(technology.ConstructionInfo.ConstructionFinishTime,
             lambda game, start, time, found=technology: finish_technology(game, found, start, time))
            for technology in game.data.TechnologyCenter.ReasearchedTechnologies
            if technology.ConstructionInfo.ConstructionFinishTime is not None]


def finish_technology(game: Game, technology: SceneObject, start: int, time: int) -> None:
    stop_work(technology)
    technology.ConstructionInfo.Level = level_of(technology) + 1
    add_points(game, experience_for(game, technology))
    learned = "TechnologiesLearned" if level_of(technology) == 1 else "TechnologiesUpgraded"
    add_to_statistic(game, learned, 1)
    technology_finished(game, technology)
    reward_researchers(game)
    report_later(game, MessageBody(TypeId=MessageTypeId.TechnologyResearched, Time=time,
                                   TechnologyId=technology.TypeId, TechnologyLevel=level_of(technology)))
    update_bonuses(game, start)


def reward_researchers(game: Game) -> None:
    """Whose player has all technologies of this world: his mines bring more from now on."""
    held, known = game.data.ConstructionData, {
        each.TypeId for each in game.data.TechnologyCenter.ReasearchedTechnologies if level_of(each)}
    if not held.FreeTechnologiesResearched and all(
            each.TypeId in known for each in game.configuration.data.TechnologyTreeData):
        held.FreeTechnologiesResearched = True
        game.raise_revision()


def abilities(game: Game) -> list[Event]:
    """Of the dragon. One opens another place for those that he uses."""
    known = game.data.DragonData.Abilities if game.data.DragonData and game.setting("ds:") else ()
    return [(ability.ConstructionInfo.ConstructionFinishTime,
             lambda game, start, time, ability=ability: finish_ability(game, ability))
            for ability in known if ability.ConstructionInfo.ConstructionFinishTime is not None]


def finish_ability(game: Game, ability: Ability) -> None:
    stop_work(ability)
    ability.ConstructionInfo.Level += 1
    kind = game.configuration.data.DragonAbilitiesData.AbilityTypes.find(Id=ability.TypeId)
    dragon = game.data.DragonData
    most = dragon_settings(game).MaxActiveAbilitiesCount
    if kind and kind.EffectTypeId == OPENS_SLOT and dragon.MaxActiveAbilitites < most:
        dragon.MaxActiveAbilitites += 1
    choose_better(game)


def orders(game: Game, last: int) -> list[Event]:
    due: list[Event] = []
    for order in game.data.TroopsData.TroopsFactory.Orders:
        time = order.ConstructionInfo.ConstructionFinishTime
        if time is not None:
            more, length = next_ones(game, order, last - time)
            due.append((time + more * length, lambda game, start, time, order=order, more=more:
                        train_troops(game, order, time, 1 + more)))
    return due


def next_ones(game: Game, order: TroopsOrder, left: int) -> tuple[int, int]:
    """Who come together with the next one, and how long each takes. Nobody sees the thousands come one by one that are
    trained while the player is away: then those of half an hour do, or of the time that is left of it."""
    if not game.is_away or order.FinishAll or fast_seconds(game, game.configuration.types[order.TypeId]):
        return 0, 0
    length = max(whole_second_after(0, construction_ticks(game, order, 0)), SECOND_MS)
    return min(order.PendingCount - 1, min(TOGETHER_MS, max(left, 0)) // length), length


def train_troops(game: Game, order: TroopsOrder, time: int, built: int) -> None:
    """Some are ready, or all of them when the order was finished with gold."""
    waits = are_claimed(game)
    built = order.PendingCount if order.FinishAll else built
    if waits:
        count_first_ones(game, order.TypeId, built)
    start_work(game, order, time)
    order.PendingCount -= built
    if waits:
        # They wait in their order until the player takes them, unless he has paid to have them now.
        if order.PendingCount == 0:
            stop_work(order)
            if order.FinishAll or is_trap(game, order.TypeId):
                add_troops(game, order.TypeId, order.TotalCount)
                start_next_order(game, order, time)
        return
    add_troops(game, order.TypeId, built)
    if order.PendingCount == 0:
        start_next_order(game, order, time)


def count_first_ones(game: Game, type_id: int, built: int) -> None:
    """They are trained faster: so many troopers, and one of some others."""
    held = game.data.ConstructionData
    if type_id == ObjectTypeId.InfantryUnit1:
        most = int(game.setting("first_fast_troops_count:") or 1)
        held.BuildTrooperFasterCount = max(min(held.BuildTrooperFasterCount + built, most), held.BuildTrooperFasterCount)
        held.BuildTrooperFaster = held.BuildTrooperFaster and held.BuildTrooperFasterCount < most
    elif type_id in FIRST_ONES:
        setattr(held, FIRST_ONES[type_id], False)


def start_next_order(game: Game, done: TroopsOrder, time: int) -> TroopsOrder | None:
    """Of the same group of troops, unless one is under way: the player may finish those behind it."""
    orders = game.data.TroopsData.TroopsFactory.Orders
    orders.remove(done)
    group = [other for other in orders if queue_of(game, other) == queue_of(game, done) and other.PendingCount > 0]
    if any(other.ConstructionInfo.ConstructionFinishTime is not None for other in group):
        return None
    following = group[0] if group else None
    if following is not None:
        start_work(game, following, time)
    return following


def add_troops(game: Game, type_id: int, built: int, is_trained: bool = True) -> None:
    """Those that are bought stay at home, and count as ordered."""
    if not is_trained:
        collect_points(game, Periodic.TroopsOrdered, built)
    if is_missile(game, type_id):
        store(game, type_id, built)
        return troops_trained(game, type_id, built)
    held = game.data.TroopsData
    if is_trap(game, type_id):
        held.TrapsStorage = held.TrapsStorage or Troops(CountByType={})
        add_to(held.TrapsStorage, {type_id: built})
    elif is_trained:
        take_in_trained(game, type_id, built)
    else:
        add_to(held.Troops, {type_id: built})
    info = game.configuration.types[type_id].TroopsInfo
    if info.KindId in BUILT_BY_KIND:
        add_to_statistic(game, BUILT_BY_KIND[info.KindId], built)
    add_to_statistic(game, BUILT_BY_GROUP[info.GroupId], built)
    troops_trained(game, type_id, built)


def is_trap(game: Game, type_id: int) -> bool:
    return game.configuration.types[type_id].TroopsInfo.GroupId == TroopsGroupId.Traps


def queue_of(game: Game, order: TroopsOrder) -> int:
    """The queue. All troops of the future share one."""
    if order.AdditionalQueueIndex is not None:
        return ADDITIONAL_QUEUES + order.AdditionalQueueIndex
    return game.configuration.types[order.TypeId].TroopsInfo.GroupId


def boosts(game: Game) -> list[Event]:
    construction = game.data.ConstructionData
    return [*((boost.Until, lambda game, start, time, boost=boost: end_mining_boost(game, boost))
              for boost in construction.ResourceMiningBoosts),
            *((boost.Until, lambda game, start, time, held=held, boost=boost: held.remove(boost))
              for held in (construction.ResourceConsumptionBonusBoosts,) for boost in held)]


def end_mining_boost(game: Game, boost: ResourceMiningBoost) -> None:
    """Or pays for another period, if the player wants that and can."""
    construction = game.data.ConstructionData
    kind = game.configuration.data.ResourceMiningBoostTypes.find(
        BoostTypeId=boost.TypeId, Percentage=boost.BoostPercentage)
    if kind is not None and getattr(construction, RENEWALS[boost.TypeId]):
        try:
            charge(game, amounts(kind.Price))
            boost.Until += int(kind.Period * HOUR_MS)
            return
        except Refusal:
            pass
    construction.ResourceMiningBoosts.remove(boost)


def workers(game: Game) -> list[Event]:
    """Hired workers, researchers and destroyers leave when their time is over."""
    construction = game.data.ConstructionData
    return [(time, lambda game, start, now, hired=hired, time=time: hired.remove(time))
            for hired in (construction.AdditionalResearchersExpireDateTimes,
                          construction.AdditionalWorkersExpireDateTimes,
                          construction.AdditionalInvenoryDestroyerExpireDateTimes)
            for time in hired]


def units(game: Game) -> list[Event]:
    due = []
    for unit in game.data.WorldData.Units:
        forward, back, pending = unit.StateMovingForward, unit.StateMovingBack, unit.StatePendingDepartureBack
        if forward is not None:
            due.append((forward.ArrivalTime, arrival(unit, reach_target)))
        elif back is not None:
            due.append((back.ArrivalTime, arrival(unit, come_home)))
        elif pending is not None:
            due.append((pending.DesiredDepartureTime, arrival(unit, start_return)))
    return due


def arrival(unit: Unit, happen: Callable[[Game, Unit, int], None]) -> Callable[[Game, int, int], None]:
    return lambda game, start, time: happen(game, unit, time)


def robberies(game: Game) -> list[Event]:
    """One more of the day's robberies is possible again."""
    date = game.data.WorldData.NextAvailableRobberyDate
    return [] if date is None else [(date, lambda game, *_: change_robberies(game, 1))]


def strikes(game: Game) -> list[Event]:
    """One more of the day's missiles can be fired again."""
    date = game.data.WorldData.NextAvailableMissileStrikeDate
    return [] if date is None else [(date, lambda game, *_: change_strikes(game, 1))]


def departures(game: Game, target: int) -> list[Event]:
    """Returns the departures of joint attacks. They come after all other events at their time, so that troops that
    arrive then take part."""
    planned: list[tuple[Any, Callable[[Game, Any], Any]]] = [
        *((attack, depart) for attack in own_attacks(game)),
        *((attack, depart_with_others) for attack in alliance_attacks(game))]
    return [(attack.DepartureTime, lambda game, *_, attack=attack, leave=leave: leave(game, attack))
            for attack, leave in planned if attack.DepartureTime < target]


def joint_attack_counter(game: Game) -> list[Event]:
    attacks = game.data.WorldData.CooperativeAttackData
    date = attacks and attacks.NextAvaliableAttackDate
    return [] if date is None else [(whole_second(date), lambda game, *_: change_counter(game, 1, True))]


def losses(game: Game, target: int) -> list[Event]:
    """Those that nobody brought back in time are gone for good, once nothing else happens before."""
    held = game.data.ResurrectionData
    return [(target, lambda game, *_, kit=kit: held.ResurrectionKits.remove(kit))
            for kit in (held.ResurrectionKits if held else ()) if kit.ExpirationDate < target]


def stop_work(thing: SceneObject | Ability | TroopsOrder) -> None:
    thing.ConstructionInfo.ConstructionStartTime = None
    thing.ConstructionInfo.ConstructionFinishTime = None


def add_to_statistic(game: Game, statistic: str, number: int) -> None:
    """Adds the number to a statistic. The number is negative if the player takes something back, such as a march. Older
    saved games have marches that were never counted, so the statistic stops at 0."""
    stats = game.data.StatsData
    setattr(stats, statistic, max(getattr(stats, statistic) + number, 0))
