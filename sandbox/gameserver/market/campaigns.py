"""What the bank offers by itself: packages that end, and packs with a prize for each day, each kind in turn."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..records.offers import UserPromotionOffer
from ..timed_events import Work, aside
from ..times import DAY_MS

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
    """In place of the former one."""
    held, type_id, turns = game.data.PromotionOfferData, campaign["TypeId"], game.state.Campaigns
    turn = turns.get(str(type_id), 0)
    turns[str(type_id)] = turn + 1
    for former in [offer for offer in held.PromotionOffers if offer.TypeId == type_id]:
        held.PromotionOffers.remove(former)
    content = campaign["Offers"][turn % len(campaign["Offers"])]
    offer = UserPromotionOffer.parse(
        {"OfferId": held.NextOfferId, "TypeId": type_id, "GivenTime": "now", "ValidTill": f"now+{campaign['Days']}d",
         "StateId": 0, "VirtualCurrencyType": 1, "UsageCount": 1, **content}, now)
    held.PromotionOffers.append(offer)
    held.NextOfferId += 1
    game.raise_revision()
