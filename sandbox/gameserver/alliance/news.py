"""Messages to the player about alliances."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..mail.mailbox import notify_player
from ..notes import alliance_note
from ..records.enums import MessageTypeId


def send_alliance_news(game: Game, alliance_id: int, kind: MessageTypeId, time: int, **members: Any) -> None:
    """Puts a message about an alliance into the player's mail. The sender is the leader of the alliance, unless
    `members` has another `UserIdFrom`."""
    alliance = alliance_note(game, alliance_id)
    leader = alliance.OwnerUserId if alliance else None
    notify_player(game, kind, time, AllianceId=alliance_id, **{"UserIdFrom": leader} | members)
    game.refresh_client()
