"""What players do in the bank, which the client only reports."""

from __future__ import annotations

from typing import Any

from ..game import Game
from .registry import query, user_query


@query("MarkOffer", dict)
def mark_offer(game: Game, seen: dict[str, Any]) -> None:
    pass


@user_query("ReadSubscription", dict)
def read_subscription(game: Game, seen: dict[str, Any]) -> None:
    pass
