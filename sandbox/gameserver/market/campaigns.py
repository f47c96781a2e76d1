"""Offers of the bank that change regularly."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..records.offers import UserPromotionOffer
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS
from .promotions import replace_offer

CLOSED, BOUGHT = 8, 9  # states of an offer


@background_event_source
def campaign_begins(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the player gets the next offer of a campaign. A campaign is a series of offers in the
    bank, one after the other. It begins at a certain level, and only in games with other players. Some offers give the
    player a prize each day after the purchase. While such prizes are left, the next offer doesn't come."""
    offer_data = game.data.PromotionOfferData
    if offer_data is None or not game.has_other_players:
        return
    for campaign in game.world["Campaigns"]:
        former_offers = [offer for offer in offer_data.PromotionOffers if offer.TypeId == campaign["TypeId"]]
        if game.data.Account.Level < campaign["FromLevel"] or any(map(has_prizes_left, former_offers)):
            continue
        last_time = max((offer.GivenTime for offer in former_offers), default=None)
        next_time = game.now if last_time is None else last_time + campaign["Days"] * DAY_MS
        yield next_time, lambda game, now, campaign=campaign: give_next_offer(game, campaign, now)


def has_prizes_left(offer: UserPromotionOffer) -> bool:
    """Returns true if the player has bought an offer that still gives a prize each day."""
    return offer.RetentionData is not None and offer.StateId == BOUGHT


def give_next_offer(game: Game, campaign: dict, now: int) -> None:
    """Gives the player the next offer of a campaign. After the last one, the first one comes again."""
    type_id, turns = campaign["TypeId"], game.state.Campaigns
    turn = turns.get(str(type_id), 0)
    turns[str(type_id)] = turn + 1
    replace_offer(game, type_id, campaign["Days"], campaign["Offers"][turn % len(campaign["Offers"])], now)
