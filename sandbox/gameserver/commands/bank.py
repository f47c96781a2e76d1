"""Offers that cost nothing, and what the client reports of the player's way through the bank."""

from __future__ import annotations

from typing import Any, Iterator

from ..configuration import amounts
from ..economy import give
from ..errors import UNKNOWN, Refusal
from ..game import Game
from ..item_boxes import item_type, receive
from ..records.configuration import UserPrize
from ..records.offers import (
    GetFreeOfferOutput, MarkOffersInput, PromotionOfferInput,
    TakeRetentionPackPrizeOutput, UnitedPrize, UserPromotionOffer)
from ..times import DAY_MS
from .registry import action, query, user_query

CLOSED, BOUGHT = 8, 9


def find_offer(game: Game, offer_id: int) -> UserPromotionOffer:
    held = game.data.PromotionOfferData
    offer = held.PromotionOffers.find(OfferId=offer_id) if held else None
    if offer is None:
        raise Refusal(UNKNOWN, f"There is no offer {offer_id}")
    return offer


def parts(prize: UnitedPrize) -> Iterator[UserPrize]:
    return (part for part in (prize.PrimaryPrize, prize.SecondaryPrize) if part is not None)


def receive_prize(game: Game, prize: UserPrize) -> None:
    """Resources and items: what the offers here consist of."""
    give(game, amounts(prize.Resources))
    for type_id, count in prize.BlackMarketItems.items():
        receive(game, item_type(game, int(type_id)), count)


@action("PromotionOffer.TakeFreeOffer", PromotionOfferInput)
def take_free_offer(game: Game, sent: PromotionOfferInput) -> GetFreeOfferOutput:
    """From now on it gives a prize each day."""
    offer = find_offer(game, sent.PromotionOfferId)
    if offer.PriceId is not None:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} costs something")
    offer.StateId = BOUGHT
    return GetFreeOfferOutput(Offer=offer)


@action("PromotionOffer.TakeRetentionPackPrize", PromotionOfferInput)
def take_prize_of_today(game: Game, sent: PromotionOfferInput) -> TakeRetentionPackPrizeOutput:
    offer = find_offer(game, sent.PromotionOfferId)
    if offer.RetentionData is None:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} has no prizes for each day")
    taken = offer.RetentionData.PrizeReceivedDates
    now = game.data.NormalizationTime
    today = now - now % DAY_MS
    if offer.StateId != BOUGHT or taken.raw and taken.raw[-1] >= today:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} has no prize today")
    prize = next(parts(offer.Prizes[len(taken.raw)]))
    receive_prize(game, prize)
    taken.append(today)
    if len(taken.raw) == len(offer.Prizes.raw):
        offer.StateId = CLOSED
        offer.RetentionData.Closed = True
    return TakeRetentionPackPrizeOutput(GivenPrize=prize)


@query("MarkOffer", MarkOffersInput)
def mark_offer(game: Game, seen: MarkOffersInput) -> None:
    for mark in seen.MarkOffers:
        offer = find_offer(game, mark.PromotionOfferId)
        if offer.StateId < CLOSED:
            offer.StateId = mark.StateId


@user_query("ReadSubscription", dict)
def read_subscription(game: Game, seen: dict[str, Any]) -> None:
    pass
