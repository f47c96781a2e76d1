"""Gives the player an offer of the bank that ends after some days."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..records.offers import UserPromotionOffer


def replace_offer(game: Game, type_id: int, days: int, content: dict[str, Any], now: int) -> None:
    """Gives the player a new offer, which replaces earlier offers of the same type. `content` has the other members of
    the offer, as the world file writes them."""
    offer_data = game.data.PromotionOfferData
    others = [offer for offer in offer_data.PromotionOffers if offer.TypeId != type_id]
    offer = UserPromotionOffer.parse(
        {"OfferId": offer_data.NextOfferId, "TypeId": type_id, "GivenTime": "now", "ValidTill": f"now+{days}d",
         "StateId": 0,
         "VirtualCurrencyType": 1, "UsageCount": 1, **content}, now)
    offer_data.PromotionOffers = [*others, offer]
    offer_data.NextOfferId += 1
    game.refresh_client()
