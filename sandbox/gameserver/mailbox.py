"""The player's mail, which lives in the player's state, with its counters."""

from __future__ import annotations

from .game import Game
from .records.enums import AdviserTypeId, MessageTypeId
from .records.player import GroupCounter, Message, MessageHeader, UserMessageData


def mark_read(game: Game, ids: list[int]) -> None:
    mail = game.data.MessageData
    for message in _messages(mail, ids):
        if not message.Header.IsRead:
            message.Header.IsRead = True
            _count(mail, message, 0, -1)


def delete_messages(game: Game, ids: list[int]) -> None:
    mail = game.data.MessageData
    for message in _messages(mail, ids):
        mail.Messages.remove(message)
        _count(mail, message, -1, 0 if message.Header.IsRead else -1)


def add_message(game: Game, message: Message) -> int:
    """Gives the message the next id and puts it into the player's mail."""
    mail = game.data.MessageData
    number = mail.NextMesssageId or 1
    mail.NextMesssageId = number + 1
    read = message.Body.UserIdFrom == game.user.Id
    message.Header = MessageHeader(Id=number, Revision=game.data.Revision, IsRead=read)
    mail.Messages.append(message)
    _count(mail, message, 1, 0 if read else 1)
    return number


def _messages(mail: UserMessageData | None, ids: list[int]) -> list[Message]:
    if not ids or mail is None:
        return []
    wanted = set(ids)
    return [message for message in mail.Messages if message.Header.Id in wanted]


REPORTS = {MessageTypeId.BattleResult: AdviserTypeId.Vantrel, MessageTypeId.ReinforcmentArrived: AdviserTypeId.Vantrel,
           MessageTypeId.ResourcesArrived: AdviserTypeId.Trade}


def is_report(message: Message) -> bool:
    return message.Body.TypeId in REPORTS or message.Body.UserIdFrom is None


def _count(mail: UserMessageData, message: Message, count: int, unread: int) -> None:
    """Reports are counted where the client sorts them, everything else that somebody sent as a letter."""
    other = AdviserTypeId.Personal if message.Body.UserIdFrom else AdviserTypeId.Scientific
    group = REPORTS.get(message.Body.TypeId, other)
    counter = mail.MessagesCountByGroup.find(GroupId=group)
    if counter is None:
        counter = GroupCounter(GroupId=group, Count=0, UnreadCount=0)
        mail.MessagesCountByGroup.append(counter)
    counter.Count += count
    counter.UnreadCount += unread
