"""Offers that the player gets after certain events, which the client reports."""

from __future__ import annotations

from ..game import Game
from ..times import DAY_MS
from .promotions import replace_offer

TRIGGER, PAUSE_MS = 1, 3 * DAY_MS


def offer_after(game: Game, event: int) -> None:
    """Gives the player an offer after an event, but only one at a time and not each day. Without other players there
    are no offers."""
    offer_data, now = game.data.PromotionOfferData, game.now
    wanted = game.world["TriggeredOffers"].get(str(event))
    if wanted is None or offer_data is None or game.state.Neighbours is None:
        return
    former = [offer for offer in offer_data.PromotionOffers if offer.TypeId == TRIGGER]
    if any(now - offer.GivenTime < PAUSE_MS for offer in former):
        return
    replace_offer(game, TRIGGER, 1, {"TriggerData": {"t": event}, **wanted}, now)
