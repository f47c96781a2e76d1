"""Purchases for real money."""

from __future__ import annotations

from copy import deepcopy
from typing import Any

from ..configuration import no_resources
from ..errors import BOUGHT_THIS_WEEK, Refusal
from ..game import Game
from ..mail.support import count_payment
from ..quests.rewards import give_prize
from ..records.billing import PurchasePayload, Receipt, StartPaymentDto, StorePurchase
from ..records.login import IapProduct
from ..records.offers import UserPromotionOffer
from ..records.player import Deposit
from ..sector.economy import GOLD, TOPAZES, add_resources
from ..simulation import bring_up_to_date
from ..wire import from_json
from .blue_lights import add_blue_light_points
from .campaigns import BOUGHT, CLOSED

OPEN_ORDERS = 20  # the number of started purchases that the server remembers
IN_DOLLARS = 15  # the type of payments in dollars


def record_order(game: Game, transaction: str, sent: StartPaymentDto) -> None:
    """Records the offers that are open when the player starts a payment. The store later names only the product and the
    transaction, and the offer may have ended by then. Only the last orders are kept.

    Nobody really pays on this server. So without an offer, it sells each product only once a week. Otherwise players
    would have any amount of gold, and nothing would be worth saving for. Offers sell products of their own, which the
    shop doesn't list. Their prices must differ from those of the listed products, because the client recognises sold
    products by their prices."""
    bring_up_to_date(game)  # A new week may have begun.
    offer_type = sent.GameData.OfferTypeId if sent.GameData else None
    if offer_type is None and sent.PaymentData and sent.PaymentData.PriceId in game.state.SoldThisWeek:
        raise Refusal(BOUGHT_THIS_WEEK, "This product was bought this week")
    orders = game.state.Orders
    orders[transaction] = [deepcopy(offer.data) for offer in open_offers(game, offer_type)]
    for forgotten in list(orders)[:-OPEN_ORDERS]:
        del orders[forgotten]
    game.save_soon()


def sold_product(purchase: StorePurchase) -> tuple[str | None, str | None]:
    """Returns the ids of the product and of the transaction."""
    receipt: StorePurchase | Receipt = purchase
    if purchase.PurchaseData is not None:
        receipt = Receipt(from_json(purchase.PurchaseData))
    payload = PurchasePayload(from_json(receipt.DeveloperPayload or "{}"))
    return receipt.ProductId, payload.TransactionId or purchase.TransactionId


def deliver_purchase(game: Game, purchase: StorePurchase) -> None:
    """Gives the player what they have paid for in the store: gold and topazes, and the prize of the offer if the
    product belongs to one. An offer with `RetentionData` has a prize for each day in place of the gold and topazes. The
    player takes these prizes with later requests. The payment also counts for the event with chests for payments and
    for the invitation to the VIP support."""
    product_id, transaction = sold_product(purchase)
    product = next((each for each in game.world.products() if each.ProductId == product_id), None)
    if product is None:
        return
    bring_up_to_date(game)
    add_blue_light_points(game, product.Amount)
    count_payment(game, product.Amount)
    record_payment(game, product, transaction)
    game.state.SoldThisWeek.append(product.Id)
    offer = ordered_offer(game, game.state.Orders.pop(transaction, None), product.Id)
    brings_daily_prizes = offer is not None and offer.RetentionData is not None
    if not brings_daily_prizes:
        gift = no_resources()
        gift[GOLD] = float((product.GoldMoney or 0) + (product.GoldMoneyBonus or 0))
        gift[TOPAZES] = float((product.Topazes or 0) + (product.TopazesBonus or 0))
        add_resources(game, gift)
    if offer is None:
        return
    for part in (offer.Prize.PrimaryPrize, offer.Prize.SecondaryPrize) if offer.Prize else ():
        give_prize(game, part)
    offer.BoughtCount = (offer.BoughtCount or 0) + 1
    if offer.BoughtCount >= (offer.UsageCount or 1):
        offer.StateId = BOUGHT
    offers = game.data.PromotionOfferData.PromotionOffers
    if brings_daily_prizes and offers.find(OfferId=offer.OfferId) is None:
        offers.append(offer)  # The player can claim this offer's prizes even if another offer has replaced it.


def record_payment(game: Game, product: IapProduct, transaction: str | None) -> None:
    """Records a payment. The client shows other offers to players who have never paid."""
    stats = game.data.StatsData
    stats.LastDepositId = (stats.LastDepositId or 0) + 1
    stats.Deposits.append(Deposit(
        DepositId=stats.LastDepositId, Type=IN_DOLLARS, Time=game.now, Amount=product.Amount,
        AddedGoldMoney=product.GoldMoney or 0, BonusGoldMoney=product.GoldMoneyBonus or 0,
        UserLevel=game.data.Account.Level, OrderId=transaction))


def open_offers(game: Game, type_id: int | None) -> list[UserPromotionOffer]:
    offer_data = game.data.PromotionOfferData
    return [offer for offer in (offer_data.PromotionOffers if offer_data else ())
            if offer.TypeId == type_id and (offer.StateId or 0) < CLOSED]


def ordered_offer(game: Game, recorded_offers: list[dict[str, Any]] | int | None,
                  price_id: int) -> UserPromotionOffer | None:
    """Returns the offer to which a sold product belongs, or None if the product was sold without an offer.
    `recorded_offers` has copies of the offers that were open when the player started the payment. Usually the player
    still has this offer, and the function returns the offer itself. It returns the copy if another offer has replaced
    this offer in the meantime, and None if the offer has been closed."""
    if not isinstance(recorded_offers, list):  # An older server recorded only the type of the offers.
        return next((offer for offer in open_offers(game, recorded_offers) if offer.PriceId == price_id), None)
    offer_at_order = next((offer for offer in map(UserPromotionOffer, recorded_offers)
                           if offer.PriceId == price_id), None)
    present_offer = offer_at_order and game.data.PromotionOfferData.PromotionOffers.find(OfferId=offer_at_order.OfferId)
    if present_offer is None:
        return offer_at_order
    return present_offer if (present_offer.StateId or 0) < CLOSED else None
