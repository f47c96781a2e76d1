"""What the player reads about alliances: his own, and others that would have him."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..mail.mailbox import add_mail
from ..records.enums import MessageTypeId
from ..records.player import Message, MessageBody


def send_alliance_news(game: Game, alliance_id: int, kind: MessageTypeId, time: int, **members: Any) -> None:
    """With `UserIdFrom` left out it comes from the alliance's leader."""
    leader = next((note.OwnerUserId for note in game.alliances if note.Id == alliance_id), None)
    add_mail(game, Message(Body=MessageBody(
        TypeId=kind, Time=time, AllianceId=alliance_id, UserIdTo=game.user.Id, **{"UserIdFrom": leader} | members)))
    game.raise_revision()
