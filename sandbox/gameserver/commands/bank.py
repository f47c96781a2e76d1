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
    return (part for part in (prize.PrimaryPrize, prize.SecondaryPrize) if part is not None)


@action("PromotionOffer.TakeFreeOffer", PromotionOfferInput)
def take_free_offer(game: Game, sent: PromotionOfferInput) -> GetFreeOfferOutput:
    """Gives the player the prize of a free offer. Some offers give a part of it each day."""
    offer = find_offer(game, sent.PromotionOfferId)
    if offer.PriceId is not None:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} costs something")
    if offer.StateId >= CLOSED:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} is taken")
    offer.StateId = BOUGHT
    if offer.RetentionData is None and offer.Prize:
        for part in parts(offer.Prize):
            give_prize(game, part)
        game.refresh_client()  # The answer doesn't have the change.
    return GetFreeOfferOutput(Offer=offer)


@action("PromotionOffer.TakeRetentionPackPrize", PromotionOfferInput)
def take_prize_of_today(game: Game, sent: PromotionOfferInput) -> TakeRetentionPackPrizeOutput:
    """Gives the player today's prize of a bought offer that has a prize for each day."""
    offer = find_offer(game, sent.PromotionOfferId)
    if offer.RetentionData is None:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} has no prizes for each day")
    taken = offer.RetentionData.PrizeReceivedDates
    now = game.now
    today = now - now % DAY_MS
    if offer.StateId != BOUGHT or taken.raw and taken.raw[-1] >= today:
        raise Refusal(UNKNOWN, f"Offer {offer.OfferId} has no prize today")
    given = list(parts(offer.Prizes[len(taken.raw)]))
    for part in given:
        give_prize(game, part)
    if len(given) > 1:
        game.refresh_client()  # The answer has only the first part of the prize.
    taken.append(today)
    if len(taken.raw) == len(offer.Prizes.raw):
        offer.StateId = CLOSED
        offer.RetentionData.Closed = True
    return TakeRetentionPackPrizeOutput(GivenPrize=given[0])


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


@user_query("ReadSubscription", dict)
def read_subscription(game: Game, seen: dict[str, Any]) -> None:
    pass
