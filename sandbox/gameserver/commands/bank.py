"""Free offers of the bank, and what the client reports about the player's visits there."""

from __future__ import annotations

from typing import Any, Iterator

from ..errors import UNKNOWN, Refusal
from ..game import Game
from ..market.campaigns import BOUGHT, CLOSED
from ..quests.rewards import give_prize
from ..records.configuration import UserPrize
from ..records.offers import (
    BluelightBonusInput, GetFreeOfferOutput, MarkOffersInput, PromotionOfferInput, TakeRetentionPackPrizeOutput,
    UnitedPrize, UserPromotionOffer)
from ..times import DAY_MS
from .registry import action, query, user_query


def find_offer(game: Game, offer_id: int) -> UserPromotionOffer:
    offer_data = game.data.PromotionOfferData
    offer = offer_data.PromotionOffers.find(OfferId=offer_id) if offer_data else None
    if offer is None:
        raise Refusal(UNKNOWN, f"There is no offer {offer_id}")
    return offer


def parts(prize: UnitedPrize) -> Iterator[UserPrize]:
    """Returns the one or two parts of an offer's prize."""
    return (part for part in (prize.PrimaryPrize, prize.SecondaryPrize) if part is not None)


@action("PromotionOffer.TakeFreeOffer", PromotionOfferInput)
def take_free_offer(game: Game, sent: PromotionOfferInput) -> GetFreeOfferOutput:
    """Accepts a free offer and gives the player its prize. An offer with `RetentionData` has a prize for each day,
    which the player takes with another request."""
    offer = find_offer(game, sent.PromotionOfferId)
    if offer.PriceId is not None:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} costs something")
    if offer.StateId >= CLOSED:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} is taken")
    offer.StateId = BOUGHT
    if offer.RetentionData is None and offer.Prize:
        for part in parts(offer.Prize):
            give_prize(game, part)
        game.refresh_client()  # The answer doesn't contain what the player got.
    return GetFreeOfferOutput(Offer=offer)


@action("PromotionOffer.TakeRetentionPackPrize", PromotionOfferInput)
def take_prize_of_today(game: Game, sent: PromotionOfferInput) -> TakeRetentionPackPrizeOutput:
    """Gives the player today's prize of an accepted offer that has a prize for each day. The offer ends with the last
    prize."""
    offer = find_offer(game, sent.PromotionOfferId)
    if offer.RetentionData is None:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} has no prizes for each day")
    dates_of_taken_prizes = offer.RetentionData.PrizeReceivedDates
    now = game.now
    today = now - now % DAY_MS
    has_taken_today = dates_of_taken_prizes.raw and dates_of_taken_prizes.raw[-1] >= today
    if offer.StateId != BOUGHT or has_taken_today:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} has no prize today")
    parts_of_prize = list(parts(offer.Prizes[len(dates_of_taken_prizes.raw)]))
    for part in parts_of_prize:
        give_prize(game, part)
    if len(parts_of_prize) > 1:
        game.refresh_client()  # The answer has only the first part of the prize.
    dates_of_taken_prizes.append(today)
    if len(dates_of_taken_prizes.raw) == len(offer.Prizes.raw):
        offer.StateId = CLOSED
        offer.RetentionData.Closed = True
    return TakeRetentionPackPrizeOutput(GivenPrize=parts_of_prize[0])


@action("bluelight.removebonus", BluelightBonusInput)
def note_chest_shown(game: Game, sent: BluelightBonusInput) -> None:
    blue_lights = game.data.BluelightData
    state = blue_lights and blue_lights.BluelightByEventIds.get(sent.Id)
    if state is None:
        raise Refusal(UNKNOWN, f"There is no event {sent.Id}")
    if sent.BonusId in state.ObtainedBonusIds:
        state.ObtainedBonusIds.remove(sent.BonusId)


@query("MarkOffer", MarkOffersInput)
def mark_offer(game: Game, seen: MarkOffersInput) -> None:
    for mark, offer in [(mark, find_offer(game, mark.PromotionOfferId)) for mark in seen.MarkOffers]:
        if offer.StateId < CLOSED:
            offer.StateId = mark.StateId
    game.save_soon()


@user_query("ReadSubscription", dict)
def read_subscription(game: Game, seen: dict[str, Any]) -> None:
    pass
