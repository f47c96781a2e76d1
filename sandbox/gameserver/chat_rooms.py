"""What is said in the chat."""

from __future__ import annotations

from .game import Game
from .records.social import ChatMessage

# Of an alliance. Its id follows these names.
COMMON_ROOM = -1
ALLIANCE_ROOMS = {COMMON_ROOM: "a", 0: "z.Main", 1: "z.Trusted"}


def add_message(game: Game, room: str, user_id: int, name: str, text: str) -> ChatMessage:
    """Ids grow over all rooms, since the client remembers one for all of them."""
    rooms = game.state["chat"]
    last = max((message["i"] for messages in rooms.values() for message in messages), default=0)
    message = ChatMessage(Id=last + 1, Time=game.clock.now(), UserId=user_id, UserSegmentId=0,
                          UserName=name, Text=text, ClearRoom=False)
    rooms.setdefault(room, []).append(message.data)
    game.changed()
    return message


def clear(game: Game, room: str) -> None:
    """What was said there is gone, also where it has been read."""
    if game.state["chat"].get(room):
        message = add_message(game, room, game.user.Id, "", "")
        message.ClearRoom = True
        game.state["chat"][room] = [message.data]
