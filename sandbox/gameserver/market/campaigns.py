"""What the bank offers by itself: packages that end, and packs with a prize for each day, each kind in turn."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..records.offers import UserPromotionOffer
from ..timed_events import Work, aside
from ..times import DAY_MS
from .promotions import replace_offer

CLOSED, BOUGHT = 8, 9


@aside
def campaign_begins(game: Game) -> Iterator[Work]:
    """With nobody else around there is nobody who sells. What is over stays until the next one comes, for which the
    client then asks."""
    held = game.data.PromotionOfferData
    if held is None or game.state.Neighbours is None:
        return
    for campaign in game.world["Campaigns"]:
        given = [offer for offer in held.PromotionOffers if offer.TypeId == campaign["TypeId"]]
        if game.data.Account.Level < campaign["FromLevel"] or any(map(has_prizes_left, given)):
            continue
        last = max((offer.GivenTime for offer in given), default=None)
        due = game.data.NormalizationTime if last is None else last + campaign["Days"] * DAY_MS
        yield due, lambda game, now, campaign=campaign: offer_next(game, campaign, now)


def has_prizes_left(offer: UserPromotionOffer) -> bool:
    """The player has taken the pack, and comes for a prize each day."""
    return offer.RetentionData is not None and offer.StateId == BOUGHT


def offer_next(game: Game, campaign: dict, now: int) -> None:
    """Gives the player the next offer of a campaign. After the last one, the first one comes again."""
    type_id, turns = campaign["TypeId"], game.state.Campaigns
    turn = turns.get(str(type_id), 0)
    turns[str(type_id)] = turn + 1
    replace_offer(game, type_id, campaign["Days"], campaign["Offers"][turn % len(campaign["Offers"])], now)
