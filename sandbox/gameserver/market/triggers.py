"""Offers for what has just happened to the player: one at a time, and not each day."""

from __future__ import annotations

from ..game import Game
from ..records.offers import UserPromotionOffer
from ..times import DAY_MS

TRIGGER, PAUSE_MS = 1, 3 * DAY_MS


def offer_after(game: Game, event: int) -> None:
    """With nobody else around there is nobody who sells."""
    held, now = game.data.PromotionOfferData, game.data.NormalizationTime
    wanted = game.world["TriggeredOffers"].get(str(event))
    if wanted is None or held is None or game.state.Neighbours is None:
        return
    former = [offer for offer in held.PromotionOffers if offer.TypeId == TRIGGER]
    if any(now - offer.GivenTime < PAUSE_MS for offer in former):
        return
    for offer in former:
        held.PromotionOffers.remove(offer)
    held.PromotionOffers.append(UserPromotionOffer.parse(
        {"OfferId": held.NextOfferId, "TypeId": TRIGGER, "GivenTime": "now", "ValidTill": "now+1d", "StateId": 0,
         "VirtualCurrencyType": 1, "UsageCount": 1, "TriggerData": {"t": event}, **wanted}, now))
    held.NextOfferId += 1
    game.raise_revision()
