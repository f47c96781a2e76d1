"""Writing to other players, and refusing what some of them write."""

from __future__ import annotations

from ..errors import OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..mailbox import add_message
from ..records.player import Message
from .registry import action


@action("Messages.Send", Message)
def send(game: Game, message: Message) -> int:
    if not any(note["i"] == message.Body.UserIdTo for note in game.state["userNotes"]):
        raise Refusal(OBJECT_NOT_FOUND, "There is no such player")
    message.Body.UserIdFrom = game.user.Id
    message.Body.Time = game.clock.now()
    return add_message(game, message)


@action("Messages.BlackListAdd", int)
def black_list_add(game: Game, user_id: int) -> int:
    black_list = game.data.MessageData.BlackList
    if user_id not in black_list:
        black_list.append(user_id)
    return user_id


@action("Messages.BlackListRemove", int)
def black_list_remove(game: Game, user_id: int) -> int:
    black_list = game.data.MessageData.BlackList
    if user_id in black_list:
        black_list.remove(user_id)
    return user_id
