"""Offers that the player gets after certain events, which the client reports."""

from __future__ import annotations

from ..game import Game
from ..times import DAY_MS
from .promotions import replace_offer

TRIGGER = 1  # the type of offers that follow an event
PAUSE_MS = 3 * DAY_MS  # the shortest time between two such offers


def offer_after(game: Game, event: int) -> None:
    """Gives the player an offer after an event that the client reports, if the world file has an offer for this event.
    The player gets no such offer if the last one came less than PAUSE_MS ago. Without other players there are no
    offers."""
    offer_data, now = game.data.PromotionOfferData, game.now
    content = game.world["TriggeredOffers"].get(str(event))
    if content is None or offer_data is None or not game.has_other_players:
        return
    former_offers = [offer for offer in offer_data.PromotionOffers if offer.TypeId == TRIGGER]
    if any(now - offer.GivenTime < PAUSE_MS for offer in former_offers):
        return
    replace_offer(game, TRIGGER, days=1, content={"TriggerData": {"t": event}, **content}, now=now)
