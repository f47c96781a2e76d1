"""Buying black-market items and using them."""

from __future__ import annotations

from random import choice, choices, randint

from ..configuration import resources_of
from ..errors import CANNOT_USE_ITEM, ITEM_TYPE_NOT_FOUND, PURCHASE_LIMIT_REACHED, WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..heroes.generals import add_monster
from ..heroes.powers import Effect, start_effect
from ..market.item_boxes import add_items, item_type, owned_count, take_expired, take_items
from ..market.prices import item_price
from ..market.subscriptions import FROM_SUBSCRIPTION, period_length
from ..market.triggers import offer_after
from ..quests.deeds import Periodic, add_quest_points
from ..quests.events import brings_best_general
from ..quests.rewards import give_prize, use_item_now
from ..records.belongings import UserGeneralInfo
from ..records.configuration import UserPrize
from ..records.market import (
    ActivateItemInput, ActivateItemOutput, ActivateResult, BlackMarketItem, BuyItemInput, BuyItemOutput,
    ChestActivationResult, ChestData, EffectInfo, ExpiredItemsOutput, GeneralScrollActivationResult,
    MiningBoostActivationResult)
from ..records.offers import TriggerEventsInput
from ..records.player import SceneObject
from ..sector.economy import charge_player
from ..times import SECOND_MS
from .gems import add_gem
from .inventory import free_places, give_sealed_items
from .registry import action, query

ELEMENTS = 3  # Generals have one of these elements, which are numbered from 1.
# A scroll is an item that brings a general. For the id of each scroll, this table has the chances of the rarities that
# the general can have, in percent. The lowest rarity comes first. The client has its own table with the same chances,
# and shows them to buyers.
CHANCES = {17000: (88, 10, 2), 17001: (70, 20, 10), 17002: (75, 25)}
# The monthly gift of a subscription: gold, and two items that each shorten a construction or research by an hour.
GIFT_OF_THE_MONTH = UserPrize.parse({"Resources": {"GoldMoney": 50}, "BlackMarketItems": {"306": 2}}, 0)


@action("BlackMarket.BuyItem", BuyItemInput)
def buy_item(game: Game, sent: BuyItemInput) -> BuyItemOutput:
    """Sells the player `sent.Count` pieces of one type of item. They are used at once if the player wants this
    (`Activate`), or if this type can't be kept (`ActivateImmediately`). Otherwise the player keeps them. If the items
    can't be used now, the player gets the price back, and the request is refused."""
    item = item_type(game, sent.TypeId)
    if item.Price is None or item.SaleProhibited:
        raise Refusal(ITEM_TYPE_NOT_FOUND, "This item is not for sale")
    # The client uses several items in one step only if they contain construction blocks (`ConstructionPointsData`).
    can_use_several_at_once = item.ConstructionPointsData is not None
    if sent.Count < 1 or (sent.Activate and sent.Count > 1 and not can_use_several_at_once):
        raise Refusal(WRONG_TROOPS_COUNT, "Cannot buy this many at once")
    purchase_counts = game.data.BlackMarketData.PurchaseCountById
    # A limit below 1 means that there is no limit.
    if 1 <= item.PurchaseLimit < purchase_counts.get(item.Id, 0) + sent.Count:
        raise Refusal(PURCHASE_LIMIT_REACHED, "Purchase limit is reached")
    # Some items are packs of equipment for the hero, which needs free slots in the hero's storage. free_places()
    # refuses the purchase if there are too few.
    storage_slots = free_places(game, item, sent.Count) if item.InventoryItemData else []
    cost = [amount * sent.Count for amount in item_price(item)]
    resources_before = game.data.Account.Resources
    charge_player(game, cost)
    answer = BuyItemOutput(Price=resources_of(cost))
    if sent.Activate or item.ActivateImmediately:
        try:
            answer.ActivateResult = use_items(game, item, sent.Count)
            add_quest_points(game, Periodic.ItemsUsed, sent.Count, item.Id)
        except Refusal:
            game.data.Account.Resources = resources_before
            raise
    elif storage_slots:
        give_sealed_items(game, item, storage_slots, sent.Count)
    else:
        add_items(game, item, sent.Count)
    purchase_counts[item.Id] = purchase_counts.get(item.Id, 0) + sent.Count
    if item.ResourcesData:  # The client limits how many packs of resources the player buys in a day.
        game.data.CommonData.BoughtResourceKitIds.append(item.Id)
    return answer


@action("BlackMarket.ActivateItem", ActivateItemInput)
def activate_item(game: Game, sent: ActivateItemInput) -> ActivateItemOutput:
    """Uses one or more copies of an item that the player has."""
    item = item_type(game, sent.TypeId)
    count = owned_count(game, item.Id) if sent.ActivateAll else sent.Count
    if not 1 <= count <= owned_count(game, item.Id):
        raise Refusal(CANNOT_USE_ITEM, "Item not found")
    result = use_items(game, item, count)
    take_items(game, item.Id, count)
    add_quest_points(game, Periodic.ItemsUsed, count, item.Id)
    return ActivateItemOutput(result.data, Count=count)


def use_items(game: Game, item: BlackMarketItem, count: int) -> ActivateResult:
    """Uses copies of an item. The client computes most effects of items itself. The result contains only what the
    client can't know: the content of chests and scrolls, the gifts of a subscription, or the end of a mining boost."""
    if item.ChestData:
        gems = open_gem_chests(game, item.ChestData, count)
        return ActivateResult(ChestActivationResult=ChestActivationResult(Gems=gems))
    if item.GeneralScrollData:
        general = read_scroll(game, item)
        return ActivateResult(GeneralScrollActivationResult=GeneralScrollActivationResult(GeneralInfo=general))
    if item.SubscriptionBonusData is not None:
        give_prize(game, GIFT_OF_THE_MONTH)
        effects = [EffectInfo(TypeId=kind, Power=power, TimeSeconds=period_length(game) / SECOND_MS)
                   for kind, power in ((Effect.ChosenLoot, 1), (Effect.MoreLoot, 1.25))]
        for effect in effects:
            start_effect(game, effect, effect.TimeSeconds, FROM_SUBSCRIPTION)
        game.refresh_client()  # The client adds neither the gifts nor the effects itself.
        return ActivateResult(SubscriptionBonusActivationResult=UserPrize(
            dict(GIFT_OF_THE_MONTH.data), EffectInfos=effects))
    until = use_item_now(game, item, count)
    if until is None:
        return ActivateResult()
    return ActivateResult(MiningBoostActivationResult=MiningBoostActivationResult(Until=until))


def open_gem_chests(game: Game, rules: ChestData, count: int) -> list[SceneObject]:
    """Returns random gems of the levels that the chest can contain."""
    kinds = [kind for kind in game.configuration.types.values() if kind.GemInfo]
    return [add_gem(game, choice(kinds).Id, randint(rules.GemLevelFrom, rules.GemLevelTo))
            for _ in range(rules.GemCount * count)]


def read_scroll(game: Game, scroll: BlackMarketItem) -> UserGeneralInfo:
    """Uses a scroll, which is an item that brings a random general of the lowest level. During the event about scrolls,
    one scroll in a fixed number is certain to bring a general of the best rarity. If the map has no monster that
    generals could fight, one appears."""
    generals = game.data.GeneralsData
    kinds = game.configuration.data.GeneralsData.GeneralTypeInfos
    rarities = range(scroll.GeneralScrollData.MinRarity, scroll.GeneralScrollData.MaxRarity + 1)
    generals.LastGeneralId += 1
    rarity = rarities[-1] if brings_best_general(game, scroll.Id) else choices(rarities, CHANCES.get(scroll.Id))[0]
    type_id, _ = choice(kinds.items())
    general = UserGeneralInfo(Id=generals.LastGeneralId, TypeId=type_id, Rarity=rarity,
                              Element=randint(1, ELEMENTS), Rank=1, Level=1, Experience=0.0)
    generals.GeneralCollection.append(general)
    if not any(monster.HpLeft > 0 for monster in game.data.MonstersData.Monsters):
        add_monster(game, level=1)
        game.refresh_client()  # The client doesn't know the new monster.
    return general


@action("BlackMarket.RemoveAllExpiredItems")
def remove_expired_items(game: Game) -> ExpiredItemsOutput:
    return ExpiredItemsOutput(RemovedItems=take_expired(game))


@query("NotifyAboutClientEvent", TriggerEventsInput)
def note_client_event(game: Game, sent: TriggerEventsInput) -> None:
    for event in sent.Events:
        offer_after(game, event.EventType)
