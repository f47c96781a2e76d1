"""Messages to other players, and the list of players who may not write."""

from __future__ import annotations

from typing import Any

from ..errors import OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..mail.mail_groups import is_report
from ..mail.mailbox import add_mail, delete_messages, mark_read
from ..notes import user_note
from ..players.neighbours import plan_reply
from ..records.envelope import MessagesDto, MessagesInput
from ..records.player import Message
from .registry import COMMANDS, Command, action, query


@action("Messages.Send", Message)
def send_mail(game: Game, message: Message) -> int:
    """Sends a message to another player, who replies within a minute. Returns the id of the message."""
    if user_note(game, message.Body.UserIdTo) is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such player")
    message.Body.UserIdFrom = game.user.Id
    message.Body.Time = game.clock.now()
    message_id = add_mail(game, message)
    plan_reply(game, message.Body.UserIdTo, message.Body.Text)
    return message_id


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


class MessagesCommand(Command):
    """A request that reads mail. Its envelope has only the messages that the player has read or deleted meanwhile."""

    def run(self, game: Game, sent: Any) -> list[dict]:
        """Returns all messages for which `handle` returns true. Each command has its own `handle`, for example
        is_in_conversation(). Before that, marks the messages as read that the player has read since the last request,
        and deletes those that the player has deleted."""
        MessagesDto.check(sent)
        envelope = MessagesDto(sent)
        mark_read(game, envelope.MessagesMarkAsReadIds.raw)
        delete_messages(game, envelope.MessagesRemoveIds.raw)
        game.save_soon()
        return [message.data for message in game.data.MessageData.Messages
                if self.handle(message, MessagesInput(envelope.Value or {}))]


def is_in_conversation(message: Message, asked: MessagesInput) -> bool:
    """Returns true for messages of a conversation, or of all conversations if no player is given."""
    body = message.Body
    return not is_report(message) and asked.UserId in (None, body.UserIdFrom, body.UserIdTo)


def report(message: Message, asked: MessagesInput) -> bool:
    return is_report(message) and message.Header.Id > asked.FromMessageId


COMMANDS["Messages.GetConversations"] = MessagesCommand(is_in_conversation, None)
COMMANDS["Messages.GetConversation"] = MessagesCommand(is_in_conversation, None)
COMMANDS["Messages.GetNewest"] = MessagesCommand(report, None)


@query("Messages.GetLastUnreadDiplomaticRelationsReport")
def last_diplomatic_report(game: Game) -> None:
    """Returns None, because nobody sends the player such reports."""
