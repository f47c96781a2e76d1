"""The resources of an alliance for its city, and the history of their changes."""

from __future__ import annotations

from ..fields import Record
from ..game import Game
from ..records.alliance import Alliance
from ..records.cities import AllianceResources, AllianceResourcesHistory, AllianceResourcesHistoryItem
from ..records.configuration import UserPrize

LONGEST_HISTORY = 100  # the number of changes that are kept


def win_resources(game: Game, prize: UserPrize | None, **reason: Record) -> None:
    """Gives the player's alliance the resources of a prize if the alliance has a city."""
    if prize is not None and prize.AllianceResources and game.alliance.AllianceData.AllianceCityData.AllianceCityId:
        change_resources(game, game.alliance, prize.AllianceResources, **reason)


def change_resources(game: Game, alliance: Alliance, change: AllianceResources, **reason: Record) -> None:
    """Changes the resources of an alliance and adds the change to its history. `reason` says why the resources change.
    It is one keyword argument, such as `ResourcesBuy=...`, and becomes the field of this name in the history's
    entry."""
    data = alliance.AllianceData.AllianceCityData
    data.Resources.Cash += change.Cash
    data.Resources.TechPoints += change.TechPoints
    if data.ResourcesHistory is None:
        data.ResourcesHistory = AllianceResourcesHistory()
    history = data.ResourcesHistory
    history.LastTransactionId += 1
    entry = AllianceResourcesHistoryItem(
        TransactionId=history.LastTransactionId, Resources=change, Time=game.now, **reason)
    history.Items = [*history.Items, entry][-LONGEST_HISTORY:]
    alliance.AllianceData.Revision += 1
