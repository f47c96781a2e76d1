"""Offers for what has just happened to the player: one at a time, and not each day."""

from __future__ import annotations

from ..game import Game
from ..times import DAY_MS
from .promotions import replace_offer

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
    replace_offer(game, TRIGGER, 1, {"TriggerData": {"t": event}, **wanted}, now)
