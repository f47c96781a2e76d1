"""Brings the player's state up to the present, event by event.

The client does the same with its own copy. So the server doesn't send the client what has happened: a client that knew
the state before can compute the new one.
"""

from __future__ import annotations

from typing import Iterator

from . import works  # noqa: F401  This module registers timed events.
from .alliance.joint_attacks import (
    alliance_attacks, give_attack_back, own_attacks, start_attack_of_member, start_own_attack)
from .army.armies import add_to
from .army.homecoming import come_home, take_in_trained
from .army.journeys import reach_target, start_return
from .army.missiles import give_strike_back, is_missile, store_missiles
from .army.robberies import give_robbery_back
from .configuration import amounts, level_of
from .daily_limits import reset_daily_limits
from .errors import Refusal
from .game import Game
from .heroes.belongings import dragon_settings, open_generals, select_better_abilities
from .heroes.generals import regain_energy
from .heroes.powers import has_dragon
from .mail.chat_rooms import News, announce
from .mail.mailbox import forget_reports, report_later
from .map import external_works  # noqa: F401  This module registers timed events.
from .map.deposits import keep_mined_amounts
from .market import subscriptions  # noqa: F401  This module registers timed events.
from .players.glory import FIRST_MONDAY_MS
from .players.neighbours import skip_deeds_of_others
from .quests.daily import open_for_today
from .quests.deeds import (
    Periodic, add_quest_points, complete_fulfilled_quests, count_building_for_quests, count_technology_for_quests,
    count_new_troops)
from .quests.rewards import add_experience, open_skills
from .records.common import Resources
from .records.dragon import Ability
from .records.enums import BoostTypeId, DefensiveKind, MessageTypeId, ObjectTypeId, TroopsGroupId, TroopsKindId
from .records.player import MessageBody, ResourceMiningBoost, SceneObject, Troops, TroopsOrder
from .sector.bonuses import (
    FAST_TROOPS_FIELDS, construction_ticks, fast_seconds, player_claims_troops, start_work, update_bonuses,
    whole_second_after)
from .sector.economy import accrue, charge_player
from .sector.experience import FUNCTIONAL, experience_for
from .timed_events import TimedEvent, event_source, next_event, run, run_background_events
from .times import DAY_MS, HOUR_MS, MINUTE_MS, SECOND_MS, WEEK_MS, whole_second

# The player gets the first level of these buildings for free. So the statistics count the second level as a new
# building, and only the following levels as upgrades.
BUILT_WITH_SECOND_LEVEL = (ObjectTypeId.BuildingIdUraniumMine, ObjectTypeId.BuildingIdTitaniteShaft,
                           ObjectTypeId.BuildingIdHousingEstate)
DEFENSIVE = (DefensiveKind.Wall, DefensiveKind.Gate, DefensiveKind.Tower,
             DefensiveKind.DefenceObjects, DefensiveKind.Robot)

# The effect type of the special ability that lets the dragon have one more active ability at the same time.
OPENS_SLOT = 1

# Type of boost -> field that is true if the player wants to renew the boost when it ends.
RENEWALS = {BoostTypeId.ResourcesTitanite: "ResourceMiningBoostAutoRenewalTitanite",
            BoostTypeId.ResourcesUranium: "ResourceMiningBoostAutoRenewalUranium",
            BoostTypeId.ResourcesMoney: "ResourceMiningBoostAutoRenewalMoney",
            BoostTypeId.ResourcesFuturePlasma: "ResourceMiningBoostAutoRenewalFuturePlasma"}

# Usually, each trained soldier is an event. After a long absence of the player, thousands of such events would take too
# long to compute. So one event then finishes all soldiers of an order that are trained within half an hour.
TOGETHER_MS = 30 * MINUTE_MS

BUILT_BY_KIND = {TroopsKindId.Attacking: "AttackingTroopsBuilt",
                 TroopsKindId.Defensive: "DefensiveTroopsBuilt",
                 TroopsKindId.Recon: "ReconTroopsBuilt"}
ADDITIONAL_QUEUES = 1000  # The ids of additional queues for training begin here.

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


def bring_up_to_date(game: Game, is_away: bool = False) -> None:
    """Brings the game up to the present, event by event. `is_away` is true if nobody has played since the last call.
    Then one event can finish the training of many troops, so the computation is faster. Does nothing if the clock was
    set back."""
    game.is_away = is_away
    target = game.target = whole_second(game.clock.now())
    if game.now > target:  # The clock was set back.
        return
    skip_deeds_of_others(game, target)  # After a long absence, other players act only in its last part.
    while (event := next_event(game, target)) is not None:
        time, happen = event
        pass_time(game, time)
        run(game, time, happen, game.now)
    if target > game.now:
        pass_time(game, target)
    run_background_events(game, target)


def pass_time(game: Game, time: int) -> None:
    """Moves the game's time on, and adds production and energy. Production that doesn't fit into the stores is lost,
    even if no time passes."""
    start = game.now
    end = max(time, start)
    accrue(game, start, end)
    regain_energy(game, start, end)
    game.data.NormalizationTime = end


@event_source
def midnight(game: Game) -> Iterator[TimedEvent]:
    """Yields the next midnight. The game's time has to stop at midnight, because the production of mines depends on the
    day."""
    yield (game.now // DAY_MS + 1) * DAY_MS, lambda game, now: begin_day(game)


def begin_day(game: Game) -> None:
    """Starts a new day: deletes old reports, completes quests, resets the daily limits, and opens the quests of the
    day. On Mondays, the week's rating is announced, and the player can buy each product again. The client gets the
    changes with its next request."""
    # Some quests end at midnight, so check now if they are completed. When the player comes back, it's too late. Each
    # function returns true if it has changed something that the client can't compute. `|` calls all three functions,
    # even if the first one returns true.
    if forget_reports(game) | complete_fulfilled_quests(game) | reset_daily_limits(game):
        game.refresh_client()
    open_for_today(game)
    if (game.now - FIRST_MONDAY_MS) % WEEK_MS == 0:
        announce(game, News.WeekRated)
        game.state.SoldThisWeek = []


@event_source
def constructions(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which buildings are finished."""
    return ((building.ConstructionInfo.ConstructionFinishTime,
             lambda game, now, building=building: finish_building(game, building, now))
            for building in game.data.Sector.SectorScene.SceneObjects)


def finish_building(game: Game, building: SceneObject, time: int) -> None:
    """Finishes the repair of a building, or its next level. A new level can bring experience, points for quests,
    skills, generals and bonuses. Work in progress continues from `time` with the new bonuses."""
    stop_work(building)
    if building.BuildingInfo.Broken:
        building.BuildingInfo.Broken = False
    else:
        building.ConstructionInfo.Level = level_of(building) + 1
        # A sign above the building tells the player that it is completed. Players who have just paid gold to finish it
        # already know this, so they see no sign.
        building.GraphicsInfo.ShowCompleted = building.Id not in game.finished_with_gold
        # Players could demolish a building and build it again to get more experience. So a building of a type that the
        # player has demolished before brings none, and isn't counted in the statistics.
        if building.TypeId not in game.data.Sector.BuildingsDeletedByUserTypeIds:
            add_building_to_statistics(game, building)
            add_experience(game, experience_for(game, building))
        # With the setting "local_storage:", some buildings keep a part of their production until the player collects
        # it. A new building of this kind starts with an empty store.
        level = game.configuration.building_level(building)
        if game.setting("local_storage:") and level and level.LocalStorageLimit is not None:
            building.BuildingInfo.LocalStorage = building.BuildingInfo.LocalStorage or Resources()
        count_building_for_quests(game, building)
        open_generals(game)
        open_skills(game)
    update_bonuses(game, time)


def add_building_to_statistics(game: Game, building: SceneObject) -> None:
    """Counts a finished level of a building in the player's statistics: as a new or an upgraded building, as a defence
    or as a decoration. The second level of a mine or of a housing estate still counts as a new building."""
    info = game.configuration.types[building.TypeId].BuildingInfo
    if info.GroupId in FUNCTIONAL:
        first_level = 2 if building.TypeId in BUILT_WITH_SECOND_LEVEL else 1
        is_new = level_of(building) <= first_level
        statistic = "FunctionalBuildingsFinished" if is_new else "FunctionalBuildingsUpgraded"
    elif info.DefensiveKind in DEFENSIVE:
        statistic = "DefensiveBuildingsFinished"
    else:
        statistic = "DecorBuildingsFinished"
    add_to_statistic(game, statistic, 1)


@event_source
def research(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which technologies are finished."""
    start = game.now
    return ((technology.ConstructionInfo.ConstructionFinishTime,
             lambda game, now, technology=technology: finish_technology(game, technology, start, now))
            for technology in game.data.TechnologyCenter.ResearchedTechnologies)


def finish_technology(game: Game, technology: SceneObject, time_before: int, time: int) -> None:
    """Finishes the next level of a technology. It can bring experience, points for quests, a report and bonuses. `time`
    is the time of this event.

    Bonuses can speed up other work in progress, such as construction. The client computes this as if the bonuses
    already existed since the previous event, so the server does the same. `time_before` is the time of that previous
    event."""
    stop_work(technology)
    with keep_mined_amounts(game):
        technology.ConstructionInfo.Level = level_of(technology) + 1
    add_experience(game, experience_for(game, technology))
    statistic = "TechnologiesLearned" if level_of(technology) == 1 else "TechnologiesUpgraded"
    add_to_statistic(game, statistic, 1)
    count_technology_for_quests(game, technology)
    reward_full_research(game)
    report_later(game, MessageBody(TypeId=MessageTypeId.TechnologyResearched, Time=time,
                                   TechnologyId=technology.TypeId, TechnologyLevel=level_of(technology)))
    update_bonuses(game, time_before)


def reward_full_research(game: Game) -> None:
    """Raises the production of the mines for good as soon as the player has all technologies of this world."""
    construction = game.data.ConstructionData
    researched = {each.TypeId for each in game.data.TechnologyCenter.ResearchedTechnologies if level_of(each)}
    if not construction.FreeTechnologiesResearched and all(
            each.TypeId in researched for each in game.configuration.data.TechnologyTreeData):
        construction.FreeTechnologiesResearched = True
        game.refresh_client()


@event_source
def dragon_abilities(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the dragon's abilities reach their next level."""
    abilities = game.data.DragonData.Abilities if has_dragon(game) else ()
    return ((ability.ConstructionInfo.ConstructionFinishTime,
             lambda game, now, ability=ability: finish_ability(game, ability)) for ability in abilities)


def finish_ability(game: Game, ability: Ability) -> None:
    """Raises the level of one of the dragon's abilities. Only a limited number of abilities can be active at the same
    time. One special ability (`OPENS_SLOT`) raises this number by one with each level, up to a maximum."""
    stop_work(ability)
    ability.ConstructionInfo.Level += 1
    kind = game.configuration.data.DragonAbilitiesData.AbilityTypes.find(Id=ability.TypeId)
    dragon = game.data.DragonData
    limit = dragon_settings(game).MaxActiveAbilitiesCount
    if kind and kind.EffectTypeId == OPENS_SLOT and dragon.MaxActiveAbilities < limit:
        dragon.MaxActiveAbilities += 1
    select_better_abilities(game)  # The new level may replace an ability that the player has selected.


@event_source
def training(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which troops are trained. While the player is away, an event can be for several troops of an
    order."""
    for order in game.data.TroopsData.TroopsFactory.Orders:
        time = order.ConstructionInfo.ConstructionFinishTime
        if time is not None:
            # The soldier who is being trained now is ready at `time`. While the player is away, this event can also
            # finish the next soldiers of the order (`more`). Then it happens when the last of them is ready.
            more, each_ms = troops_finished_together(game, order, game.target - time)
            yield (time + more * each_ms,
                   lambda game, now, order=order, more=more: train_troops(game, order, now, 1 + more))


def troops_finished_together(game: Game, order: TroopsOrder, remaining_time: int) -> tuple[int, int]:
    """Returns how many more troops of an order are finished together with the next one, and how long the training of
    each takes. While the player is away, up to half an hour of training is one event, because thousands of single
    events would take too long to compute. In all other cases, each soldier is an event, so both numbers are 0."""
    if not game.is_away or order.FinishAll or fast_seconds(game, game.configuration.types[order.TypeId]):
        return 0, 0
    each_ms = max(whole_second_after(0, construction_ticks(game, order)), SECOND_MS)
    return min(order.PendingCount - 1, min(TOGETHER_MS, max(remaining_time, 0)) // each_ms), each_ms


def train_troops(game: Game, order: TroopsOrder, time: int, count: int) -> None:
    """Finishes the training of `count` troops of an order. If the player has paid gold to finish the order at once
    (`FinishAll`), finishes all its troops.

    Usually, trained troops join the army. After the last soldier of an order, the next order of the queue starts. But
    if the player has to claim trained troops, they stay in their order until then, and the next order has to wait
    too."""
    must_be_claimed = player_claims_troops(game)
    trained_count = order.PendingCount if order.FinishAll else count
    if must_be_claimed:  # Otherwise end_fast_training() has already done this, when the player ordered the troops.
        count_fast_troops(game, order.TypeId, trained_count)
    start_work(game, order, time)  # for the next soldier
    order.PendingCount -= trained_count
    if must_be_claimed:
        return finish_unclaimed_order(game, order, time)
    add_troops(game, order.TypeId, trained_count)
    if order.PendingCount == 0:
        start_next_order(game, order, time)


def finish_unclaimed_order(game: Game, order: TroopsOrder, time: int) -> None:
    """Ends the work on an order if all its troops are trained. They stay in the order until the player claims them.
    Exceptions are traps, and troops whose training was finished with gold. The player gets them now, without claiming
    them."""
    if order.PendingCount != 0:
        return
    stop_work(order)
    if order.FinishAll or is_trap(game, order.TypeId):
        add_troops(game, order.TypeId, order.TotalCount)
        start_next_order(game, order, time)


def count_fast_troops(game: Game, type_id: int, trained_count: int) -> None:
    """The player's first troops of some types are trained faster. Ends this advantage when enough troops are trained.
    For infantry, a sign-in parameter says how many. For the other types, one is enough."""
    construction = game.data.ConstructionData
    if type_id == ObjectTypeId.InfantryUnit1:
        fast_count = int(game.setting("first_fast_troops_count:") or 1)
        # `BuildTrooperFasterCount` counts the soldiers that were trained fast, but not further than `fast_count`. The
        # setting may have been higher before. If the counter is already above `fast_count`, leave it unchanged, as the
        # client does.
        old_count = construction.BuildTrooperFasterCount
        construction.BuildTrooperFasterCount = max(min(old_count + trained_count, fast_count), old_count)
        if construction.BuildTrooperFasterCount >= fast_count:
            construction.BuildTrooperFaster = False
    elif type_id in FAST_TROOPS_FIELDS:
        setattr(construction, FAST_TROOPS_FIELDS[type_id], False)


def start_next_order(game: Game, finished_order: TroopsOrder, time: int) -> TroopsOrder | None:
    """Removes a finished order, and starts the next one of its queue. Returns the started order, or None if there is
    none or if another order of the queue is already in progress."""
    orders = game.data.TroopsData.TroopsFactory.Orders
    orders.remove(finished_order)
    queue = [order for order in orders
             if queue_of(game, order) == queue_of(game, finished_order) and order.PendingCount > 0]
    if any(order.ConstructionInfo.ConstructionFinishTime is not None for order in queue):
        return None
    next_order = queue[0] if queue else None
    if next_order is not None:
        start_work(game, next_order, time)
    return next_order


def add_troops(game: Game, type_id: int, count: int, is_bought: bool = False) -> None:
    """Gives the player new troops, and counts them for quests. `is_bought` is true if the player has bought them
    without training. They then also count for quests that ask the player to order troops. Trained troops have already
    been counted for such quests when they were ordered."""
    if is_bought:
        add_quest_points(game, Periodic.TroopsOrdered, count)
    if is_missile(game, type_id):
        store_missiles(game, type_id, count)
    else:
        store_troops(game, type_id, count, is_bought)
    count_new_troops(game, type_id, count)


def store_troops(game: Game, type_id: int, count: int, is_bought: bool) -> None:
    """Adds troops to the player's army, or traps to their store, and counts them in the statistics. Bought troops
    always join the army at the base, while trained troops can go to the bunker."""
    troops_data = game.data.TroopsData
    if is_trap(game, type_id):
        troops_data.TrapsStorage = troops_data.TrapsStorage or Troops(CountByType={})
        add_to(troops_data.TrapsStorage, {type_id: count})
    elif is_bought:
        add_to(troops_data.Troops, {type_id: count})
    else:
        take_in_trained(game, type_id, count)
    info = game.configuration.types[type_id].TroopsInfo
    if info.KindId in BUILT_BY_KIND:
        add_to_statistic(game, BUILT_BY_KIND[info.KindId], count)
    add_to_statistic(game, BUILT_BY_GROUP[info.GroupId], count)


def is_trap(game: Game, type_id: int) -> bool:
    return game.configuration.types[type_id].TroopsInfo.GroupId == TroopsGroupId.Traps


def queue_of(game: Game, order: TroopsOrder) -> int:
    """Returns the id of the queue that trains an order. Each group of troops has its own queue, and there are
    additional ones."""
    if order.AdditionalQueueIndex is not None:
        return ADDITIONAL_QUEUES + order.AdditionalQueueIndex
    return game.configuration.types[order.TypeId].TroopsInfo.GroupId


@event_source
def resource_boosts(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which boosts of the mines and of the troops' upkeep end."""
    mining_boosts = game.data.ConstructionData.ResourceMiningBoosts
    upkeep_boosts = game.data.ConstructionData.ResourceConsumptionBonusBoosts
    for boost in mining_boosts:
        yield boost.Until, lambda game, now, boost=boost: end_mining_boost(game, boost)
    for boost in upkeep_boosts:
        yield boost.Until, lambda game, now, boost=boost: upkeep_boosts.remove(boost)


def end_mining_boost(game: Game, boost: ResourceMiningBoost) -> None:
    """Ends a boost of the mines, or renews it if the player wants that and can pay."""
    construction = game.data.ConstructionData
    kind = game.configuration.data.ResourceMiningBoostTypes.find(
        BoostTypeId=boost.TypeId, Percentage=boost.BoostPercentage)
    if kind is not None and getattr(construction, RENEWALS[boost.TypeId]):
        try:
            charge_player(game, amounts(kind.Price))
            boost.Until += int(kind.Period * HOUR_MS)
            return
        except Refusal:
            pass  # The player can't pay.
    construction.ResourceMiningBoosts.remove(boost)


@event_source
def hired_workers(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which hired helpers leave. There are three types of helpers: researchers, construction
    workers, and workers that turn the hero's items into dust. For each type, the player's data have a list of these
    times. When a helper leaves, the time is removed from the list."""
    construction = game.data.ConstructionData
    for end_times in (construction.AdditionalResearchersExpireDateTimes,
                      construction.AdditionalWorkersExpireDateTimes,
                      construction.AdditionalInventoryDestroyerExpireDateTimes):
        for time in end_times:
            yield time, lambda game, now, end_times=end_times, time=time: end_times.remove(time)


@event_source
def marches(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the units on the map arrive at their target, come home or start their return."""
    for unit in game.data.WorldData.Units:
        forward = unit.StateMovingForward
        back = unit.StateMovingBack
        pending = unit.StatePendingDepartureBack
        if forward is not None:
            yield forward.ArrivalTime, lambda game, now, unit=unit: reach_target(game, unit, now)
        elif back is not None:
            yield back.ArrivalTime, lambda game, now, unit=unit: come_home(game, unit, now)
        elif pending is not None:
            yield pending.DesiredDepartureTime, lambda game, now, unit=unit: start_return(game, unit, now)


@event_source
def robbery_renewals(game: Game) -> Iterator[TimedEvent]:
    """Yields the time at which the player can start one more of the day's robberies."""
    yield game.data.WorldData.NextAvailableRobberyDate, lambda game, now: give_robbery_back(game)


@event_source
def missile_renewals(game: Game) -> Iterator[TimedEvent]:
    """Yields the time at which the player can fire one more of the day's missiles."""
    yield game.data.WorldData.NextAvailableMissileStrikeDate, lambda game, now: give_strike_back(game)


@event_source
def joint_attack_departures(game: Game) -> Iterator[TimedEvent]:
    """Yields the departures of joint attacks. They come after all other events of the same time. So troops that arrive
    at the time of the departure still take part."""
    for own_attack in own_attacks(game):
        # An attack departs only after the second in its `DepartureTime` is over, because requests in this second can
        # still bring more troops to it.
        if own_attack.DepartureTime < game.target:
            yield own_attack.DepartureTime, lambda game, now, attack=own_attack: start_own_attack(game, attack)
    for planned in alliance_attacks(game):
        if planned.DepartureTime < game.target:
            yield planned.DepartureTime, lambda game, now, attack=planned: start_attack_of_member(game, attack)


@event_source
def joint_attack_renewals(game: Game) -> Iterator[TimedEvent]:
    """Yields the time at which the player can start one more of the day's joint attacks."""
    attacks = game.data.WorldData.CooperativeAttackData
    if attacks and attacks.NextAvailableAttackDate is not None:
        yield (whole_second(attacks.NextAvailableAttackDate),
               lambda game, now: give_attack_back(game, is_cancelled=False))


@event_source
def expired_losses(game: Game) -> Iterator[TimedEvent]:
    """Yields the removal of lost troops that nobody has brought back in time. This happens after all other events, at
    the present time."""
    losses_data = game.data.HospitalData
    for kit in losses_data.ResurrectionKits if losses_data else ():
        if kit.ExpirationDate < game.target:
            yield game.target, lambda game, now, kit=kit: losses_data.ResurrectionKits.remove(kit)


def stop_work(thing: SceneObject | Ability | TroopsOrder) -> None:
    thing.ConstructionInfo.ConstructionStartTime = None
    thing.ConstructionInfo.ConstructionFinishTime = None


def add_to_statistic(game: Game, statistic: str, number: int) -> None:
    """Adds the number to a statistic. The number is negative if the player takes something back, such as a march. Older
    saved games have marches that were never counted, so the statistic stops at 0."""
    stats = game.data.StatsData
    setattr(stats, statistic, max(getattr(stats, statistic) + number, 0))
