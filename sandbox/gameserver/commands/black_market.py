"""Buying black-market items and using them."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..economy import charge
from ..errors import (
    CANNOT_USE_ITEM, ITEM_TYPE_NOT_FOUND, PURCHASE_LIMIT_REACHED, WRONG_TROOPS_COUNT, Refusal)
from ..game import Game
from ..item_boxes import boxes, held_count, item_type, receive, take, take_expired
from ..prices import item_price
from ..records.market import (
    ActivateItemInput, ActivateItemOutput, ActivateResult, BuyItemInput, BuyItemOutput,
    ExpiredItemsOutput, MininBoostActivationResult)
from ..rewards import use
from .registry import action, query


@action("BlackMarket.BuyItem", BuyItemInput)
def buy(game: Game, sent: BuyItemInput) -> BuyItemOutput:
    item = item_type(game, sent.TypeId)
    if item.Price is None or item.SaleProhibited:
        raise Refusal(ITEM_TYPE_NOT_FOUND, "This item is not for sale")
    if sent.Count < 1 or (sent.Activate and sent.Count > 1):
        raise Refusal(WRONG_TROOPS_COUNT, "Cannot buy this many at once")
    bought = boxes(game).PurchaseCountById
    if 1 <= (item.PurchaseLimit or 0) < bought.get(item.Id, 0) + sent.Count:
        raise Refusal(PURCHASE_LIMIT_REACHED, "Purchase limit is reached")
    cost = [amount * sent.Count for amount in item_price(item)]
    held = game.data.Account.Resources
    charge(game, cost)
    answer = BuyItemOutput(Price=resources_of(cost))
    if sent.Activate or item.ActivateImmediately:
        try:
            until = use(game, item, sent.Count)
        except Refusal:
            game.data.Account.Resources = held
            raise
        answer.ActivateResult = ActivateResult(MininBoostActivationResult=boost_result(until))
    else:
        receive(game, item, sent.Count)
    bought[item.Id] = bought.get(item.Id, 0) + sent.Count
    if item.ResourcesData:
        game.data.CommonData.BoughtResourceKitIds.append(item.Id)
    return answer


@action("BlackMarket.ActivateItem", ActivateItemInput)
def activate(game: Game, sent: ActivateItemInput) -> ActivateItemOutput:
    item = item_type(game, sent.TypeId)
    count = held_count(game, item.Id) if sent.ActivateAll else sent.Count or 0
    if not 1 <= count <= held_count(game, item.Id):
        raise Refusal(CANNOT_USE_ITEM, "Item not found")
    until = use(game, item, count)
    take(game, item.Id, count)
    return ActivateItemOutput(Count=count, MininBoostActivationResult=boost_result(until))


def boost_result(until: int | None) -> MininBoostActivationResult | None:
    return None if until is None else MininBoostActivationResult(Until=until)


@action("BlackMarket.RemoveAllExpiredItems")
def remove_expired(game: Game) -> ExpiredItemsOutput:
    return ExpiredItemsOutput(RemovedItems=take_expired(game))


@query("NotifyAboutClientEvent", dict)
def note_client_event(game: Game, sent: dict) -> None:
    """Might make the server offer something. It has nothing to offer here."""
