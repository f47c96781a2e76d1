"""Boosts: they finish work sooner, for gold or with items, or raise the production of mines for some time."""

from __future__ import annotations

from functools import partial
from math import ceil
from typing import Any, Callable

from ..army.armies import add_to, counts_of
from ..army.lost_troops import heal_next
from ..configuration import amounts, resources_of
from ..errors import (
    BOOST_FOR_TROOPS_ONLY, BOOST_IS_ACTIVE, BOOST_NOT_FOUND, CANNOT_USE_ITEM, EXTERNAL_BUILDING_IDLE, NOT_CONSTRUCTING,
    NOT_ENOUGH_SCREWS, Refusal)
from ..game import Game
from ..heroes.powers import Effect
from ..map.external_buildings import external_slots_settings, find_external_building
from ..market.item_boxes import item_type, take_items
from ..market.prices import finish_price, healing_price, in_gold, training_price, wait_price
from ..records.belongings import ExternalBuilding
from ..records.enums import BoostTypeId
from ..records.envelope import AutoRenewalInput, BuyBoostInput, BuyBoostOutput
from ..records.player import ConstructionObjInfo, ResourceMiningBoost, TroopsOrder
from ..sector.bonuses import construction_ticks, player_claims_troops, start_work, update_bonuses, whole_second_after
from ..sector.economy import charge_player
from ..simulation import (
    RENEWALS, add_troops, bring_up_to_date, count_fast_troops, pass_time, queue_of, start_next_order)
from ..times import HOUR_MS, MINUTE_MS, SECOND_MS, TICKS_PER_MS
from .alliance_help import update_help_requests
from .quests import IN_PROGRESS, complete_quest
from .registry import action

TRAINING_BOOSTS = (BoostTypeId.InstantTroopsOrder, BoostTypeId.InstantTroopsQueue)
# Boosts that shorten the upgrade of a hero's item, or the work of turning it into dust. If the player uses several
# speed-ups for such a boost, the client lets them save only as much time as one. The server must calculate the same
# time.
BOOSTS_OF_HEROS_ITEMS = (BoostTypeId.InstantItemDismantling, BoostTypeId.InstantInventoryItem)


@action("BuyBoost", BuyBoostInput)
def buy_boost(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """Shortens or finishes a construction, a research, the training of troops or other work, or raises the production
    of a resource. The type of the boost decides what happens."""
    if sent.TypeId in TRAINING_BOOSTS:
        output = boost_training(game, sent)
    elif sent.TypeId == BoostTypeId.DailyQuest:
        output = boost_daily(game, sent)
    elif sent.TypeId in WORKS:
        output = boost_work(game, sent)
    else:
        output = boost_mining(game, sent)
    update_bonuses(game, game.now)
    return output


def building(game: Game, object_id: int) -> Any:
    return game.data.Sector.SectorScene.SceneObjects.find(Id=object_id)


def technology(game: Game, type_id: int) -> Any:
    return game.data.TechnologyCenter.ResearchedTechnologies.find(TypeId=type_id)


def healing(game: Game, healing_id: int) -> Any:
    return game.data.TroopsData.HealingTroops.find(Id=healing_id)


def skill(game: Game, type_id: int) -> Any:
    return game.data.SkillData.Skills.find(TypeId=type_id) if game.data.SkillData else None


def item(game: Game, item_id: int) -> Any:
    return game.data.InventoryData.InventoryItemsById.get(item_id)


def ability(game: Game, type_id: int) -> Any:
    return game.data.DragonData.Abilities.find(TypeId=type_id)


def tier(game: Game, tier_id: int) -> Any:
    return game.data.TroopsData.TiersLevelInfo.get(tier_id or 0)


# Type of boost -> (function that finds the object in progress, function that returns the price to finish it at once).
WORKS: dict[int, tuple[Callable[..., Any], Callable[..., list[float]]]] = {
    BoostTypeId.InstantBuilding: (building, partial(finish_price, hurrying=Effect.Construction)),
    BoostTypeId.InstantTechnology: (technology, partial(finish_price, hurrying=Effect.Research)),
    BoostTypeId.InstantHospital: (healing, healing_price),
    BoostTypeId.InstantSkill: (skill, wait_price),
    BoostTypeId.InstantItemDismantling: (item, finish_price),
    BoostTypeId.InstantInventoryItem: (item, finish_price),
    BoostTypeId.InstantDragonAbility: (ability, partial(finish_price, hurrying=Effect.DragonAbilities)),
    BoostTypeId.InstantExternalBuilding: (find_external_building, finish_price),
    BoostTypeId.InstantExternalBuildingForScrews: (find_external_building, finish_price),
    BoostTypeId.InstantTroopsTierUpgrade: (tier, wait_price),
}


def work_price(game: Game, kind: BoostTypeId, thing: Any) -> list[float]:
    """Returns the price in gold to finish the work on an object at once."""
    _, price = WORKS[kind]
    if kind == BoostTypeId.InstantExternalBuilding and thing.IsBroken:
        price = wait_price
    elif kind == BoostTypeId.InstantBuilding and thing.BuildingInfo.Broken:
        price = finish_price  # No effect makes repairs faster.
    return price(game, thing.ConstructionInfo.ConstructionFinishTime)


def boost_work(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """Shortens the work on an object with items, or finishes it at once for gold. The repair of a building on the map
    can also be paid in screws, the currency of these buildings."""
    find_object, _ = WORKS[sent.TypeId]
    thing = find_object(game, sent.ObjectId)
    work = thing.ConstructionInfo if thing else None
    if work is None or work.ConstructionStartTime is None or work.ConstructionFinishTime is None:
        raise Refusal(NOT_CONSTRUCTING, "Object not found or not constructing")
    if sent.BlackMarketItemId is not None:
        finished = shorten(game, work, use_time_items(game, sent))
        cost = in_gold(0.0)  # The player has paid with the items.
    elif sent.TypeId == BoostTypeId.InstantExternalBuildingForScrews:
        pay_screws(game, thing, work)
        cost, finished = in_gold(0.0), True
    else:
        cost = work_price(game, sent.TypeId, thing)
        charge_player(game, cost)
        finished = True
    if finished:
        work.ConstructionFinishTime = game.now
        if sent.TypeId == BoostTypeId.InstantBuilding:
            game.finished_with_gold.add(thing.Id)  # No "completed" sign appears above this building.
        if sent.TypeId == BoostTypeId.InstantHospital:
            return_healed_troops(game, thing)  # The player doesn't have to collect these troops.
    update_help_requests(game, sent.ObjectId)
    return BuyBoostOutput(Price=resources_of(cost))


def return_healed_troops(game: Game, healed: Any) -> None:
    """Adds healed troops to the base, and starts to heal the next ones in the queue."""
    add_to(game.data.TroopsData.Troops, counts_of(healed.Troops))
    game.data.TroopsData.HealingTroops.remove(healed)
    update_bonuses(game, game.now)  # The next troops are healed with these bonuses.
    heal_next(game)


def pay_screws(game: Game, building: ExternalBuilding, work: ConstructionObjInfo) -> None:
    """Takes the screws that it costs to finish a repair at once. The price depends on the remaining time. Refuses the
    request if the building isn't under repair."""
    buildings_data = game.data.ExternalSlotsData.BuildingsData
    if not building.IsBroken:
        raise Refusal(EXTERNAL_BUILDING_IDLE, "Boost for screws is only allowed for repairment")
    screws_per_minute = external_slots_settings(game).BuildingsSettings.UpgradeBoostScrewsPricePerMinute
    screws = ceil(screws_per_minute * (work.ConstructionFinishTime - game.now) / MINUTE_MS)
    if buildings_data.Screws < screws:
        raise Refusal(NOT_ENOUGH_SCREWS, "Not enough screws to boost ExternalBuilding")
    buildings_data.Screws -= screws


def use_time_items(game: Game, sent: BuyBoostInput) -> int:
    """Takes items from the player that shorten a construction or similar work. Returns the time in milliseconds that
    they save. Refuses items that shorten nothing. Items for the training of troops are refused for any other work."""
    item, count = item_type(game, sent.BlackMarketItemId), sent.ItemCount or 1
    if item.BoostData is None:
        raise Refusal(BOOST_FOR_TROOPS_ONLY, "This item is applicable only for troops")
    if item.BoostData.ApplicableForTroops and sent.TypeId not in TRAINING_BOOSTS:
        raise Refusal(BOOST_FOR_TROOPS_ONLY, "This item is applicable only for troops")
    if count < 1:
        raise Refusal(CANNOT_USE_ITEM, "Incorrect item count passed!")
    take_items(game, item.Id, count)
    if sent.TypeId in BOOSTS_OF_HEROS_ITEMS:
        count = 1  # All of them are used up, but only one saves time.
    return int(count * item.BoostData.TimeSeconds * SECOND_MS)


def shorten(game: Game, work: ConstructionObjInfo, by: int) -> bool:
    """Lets a construction or similar work end some milliseconds sooner. Returns true if the work is finished now."""
    if work.ConstructionFinishTime - by <= game.now:
        return True
    work.ConstructionStartTime -= by
    work.ConstructionFinishTime -= by
    return False


def boost_daily(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """Finishes a daily quest sooner, with items or at once for gold. A daily quest asks for nothing but time: it is
    complete at its deadline."""
    state = game.data.QuestData.OpenedStates.find(QuestId=sent.ObjectId, StateId=IN_PROGRESS)
    if state is None or state.TimeDeadline is None or state.TimeStarted is None:
        raise Refusal(NOT_CONSTRUCTING, "Quest not found or not in progress")
    if sent.BlackMarketItemId is not None:
        cost, saved_time = in_gold(0.0), use_time_items(game, sent)
    else:
        cost, saved_time = wait_price(game, state.TimeDeadline), state.TimeDeadline - game.now
        charge_player(game, cost)
    state.TimeDeadline -= saved_time
    state.TimeStarted -= saved_time
    if state.TimeDeadline <= game.now:
        complete_quest(state)
        game.refresh_client()
    return BuyBoostOutput(Price=resources_of(cost))


def boost_training(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """Shortens the training of an order of troops, or of all orders in a queue. Items first shorten the first order. If
    time is left when this order is finished, they shorten the next one. Gold finishes all orders at once."""
    is_for_one_order = sent.TypeId == BoostTypeId.InstantTroopsOrder  # If false, `ObjectId` is the id of a queue.
    orders = [order for order in game.data.TroopsData.TroopsFactory.Orders if order.PendingCount > 0
              and sent.ObjectId == (order.Id if is_for_one_order else queue_of(game, order))]
    if not orders:
        raise Refusal(NOT_CONSTRUCTING, "Object not found or not constructing")
    if sent.BlackMarketItemId is not None:
        unused_ticks: int | None = use_time_items(game, sent) * TICKS_PER_MS
        # pass_time() removes the resources that don't fit into the player's stores. The client does so too when the
        # player uses an item, so both have the same amounts.
        pass_time(game, game.now)
        for order in orders:
            unused_ticks = train_sooner(game, order, unused_ticks)
            if unused_ticks is None:  # The order isn't finished, so no time is left for the next one.
                break
        return BuyBoostOutput(Price=resources_of(in_gold(0.0)))
    cost = training_price(game, orders)
    charge_player(game, cost)
    finish_orders(game, orders)
    return BuyBoostOutput(Price=resources_of(cost))


def finish_orders(game: Game, orders: list[TroopsOrder]) -> None:
    """Finishes the training of all these troops now."""
    for order in orders:
        order.ConstructionInfo.ConstructionFinishTime = game.now
        order.FinishAll = True
        # This finishes the order and starts the next one in the queue, which gets its normal finish time. So call this
        # for each order: only then can the next pass of the loop set the finish time of the next order to now.
        bring_up_to_date(game)


def train_sooner(game: Game, order: TroopsOrder, ticks: int) -> int | None:
    """Shortens the training of an order of troops by `ticks`. A millisecond has TICKS_PER_MS ticks. The soldiers of an
    order are trained one after the other, so the saved time can finish several of them. Depending on a setting, the
    player gets trained soldiers at once, or has to claim them (`must_claim`). Returns the unused ticks if the whole
    order is finished, or None if it isn't."""
    work, now = order.ConstructionInfo, game.now
    if work.ConstructionFinishTime is None:  # The order still waits, for example until the player claims other troops.
        start_work(game, order, now)
    ticks_per_soldier = construction_ticks(game, order)
    ticks_of_current_soldier = (work.ConstructionFinishTime - now) * TICKS_PER_MS
    if ticks < ticks_of_current_soldier:
        work.ConstructionFinishTime -= ticks // TICKS_PER_MS
        if work.ConstructionStartTime is not None:
            work.ConstructionStartTime -= ticks // TICKS_PER_MS
        return None
    # The current soldier is ready. The rest of the ticks is used for the next soldiers.
    unused_ticks = ticks - ticks_of_current_soldier
    further_soldiers = trained_in(unused_ticks, ticks_per_soldier, most=order.PendingCount - 1)
    unused_ticks -= further_soldiers * ticks_per_soldier
    trained = 1 + further_soldiers
    is_order_finished = trained == order.PendingCount
    order.PendingCount -= trained
    must_claim = player_claims_troops(game)
    if must_claim:  # Otherwise end_fast_training() has already done this, when the player ordered the troops.
        count_fast_troops(game, order.TypeId, trained)
    if is_order_finished:
        # start_next_order() removes the finished order, so the player must get all its soldiers now. With `must_claim`,
        # these are also the soldiers that were trained before and that the player hasn't claimed yet.
        add_troops(game, order.TypeId, order.TotalCount if must_claim else trained)
        start_next_order(game, order, now)
        return unused_ticks
    if not must_claim:  # Otherwise they wait in the order until the player claims them.
        add_troops(game, order.TypeId, trained)
    # Now the next soldier is in training. The unused ticks aren't enough to finish this soldier, but they shorten the
    # training.
    work.ConstructionFinishTime = whole_second_after(now, ticks_per_soldier - unused_ticks)
    work.ConstructionStartTime = whole_second_after(work.ConstructionFinishTime, -ticks_per_soldier)
    return None


def trained_in(ticks: int, ticks_per_soldier: int, most: int) -> int:
    """Returns how many soldiers are trained one after the other in `ticks`, and at most `most`. A soldier who is ready
    exactly at the end isn't included. The next event finishes this soldier, as in the client. For example, the result
    is 1 if a soldier takes 10 of 20 ticks."""
    if ticks <= ticks_per_soldier:
        return 0
    return min((ticks - 1) // ticks_per_soldier, most) if ticks_per_soldier else most


def boost_mining(game: Game, sent: BuyBoostInput) -> BuyBoostOutput:
    """Sells a boost that raises the production of one resource for some time. Items can't pay for it. Also saves
    whether the player wants to renew boosts when they end."""
    kind = game.configuration.data.ResourceMiningBoostTypes.find(
        BoostTypeId=sent.TypeId, Percentage=sent.ResourceBoostPercentage)
    if kind is None or sent.BlackMarketItemId is not None:
        raise Refusal(BOOST_NOT_FOUND, "Could not found boost")
    construction = game.data.ConstructionData
    if construction.ResourceMiningBoosts.find(TypeId=sent.TypeId) is not None:
        raise Refusal(BOOST_IS_ACTIVE, "Boost is already added")
    cost = amounts(kind.Price)
    charge_player(game, cost)
    until = game.now + int(kind.Period * HOUR_MS)
    construction.ResourceMiningBoosts.append(ResourceMiningBoost(
        TypeId=sent.TypeId, BoostPercentage=kind.Percentage, Until=until))
    construction.ResourceMiningBoostAutoRenewal = sent.AutoRenewal
    return BuyBoostOutput(Price=resources_of(cost), ResourceBoostUntil=until)


@action("SetResourceMiningBoostsAutoRenewal", AutoRenewalInput)
def renew_boosts(game: Game, sent: AutoRenewalInput) -> None:
    if sent.TypeId not in RENEWALS:
        raise Refusal(BOOST_NOT_FOUND, "Could not found boost")
    setattr(game.data.ConstructionData, RENEWALS[sent.TypeId], sent.BoostAutoRenewal)
