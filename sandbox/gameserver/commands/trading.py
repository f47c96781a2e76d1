"""The player's trade offers. Nobody accepts them on this server."""

from __future__ import annotations

from ..configuration import amounts
from ..errors import INVALID_OFFER, Refusal
from ..game import Game
from ..records.player import TradingOffer
from ..sector.economy import add_resources, charge_player
from .registry import action


@action("TradingOffers.AddOffer", TradingOffer)
def add_offer(game: Game, sent: TradingOffer) -> int:
    """Offers resources to other players in exchange for others. The player pays the offered resources now, and gets
    them back if the offer is removed. Returns the id of the offer."""
    if not sent.OfferInfo or not sent.OfferInfo.Resources:
        raise Refusal(INVALID_OFFER, "This server trades resources only")
    offers = game.data.TradingCenter.Offers
    offered = amounts(sent.OfferInfo.Resources)
    wanted = amounts(sent.SearchInfo and sent.SearchInfo.Resources)
    if min(offered) < 0 or min(wanted) < 0:
        raise Refusal(INVALID_OFFER, "Nobody can offer less than nothing")
    charge_player(game, offered)
    sent.Id = max((offer.Id for offer in offers), default=0) + 1
    sent.TimeRaw = game.clock.now()
    sent.Speed = game.data.ConstructionData.CaravanSpeed
    # The buyer's profit: how many units of any resources they get for each unit that they pay. The client computes it
    # in the same way.
    sent.ProfitRatio = round(sum(offered) / sum(wanted), 1) if any(wanted) else 1.0
    offers.append(sent)
    return sent.Id


@action("TradingOffers.RemoveOffer", int)
def remove_offer(game: Game, wanted: int) -> None:
    offers = game.data.TradingCenter.Offers
    offer = offers.find(Id=wanted)
    if offer is None:
        raise Refusal(INVALID_OFFER, "There is no such offer")
    offers.remove(offer)
    add_resources(game, amounts(offer.OfferInfo.Resources))
