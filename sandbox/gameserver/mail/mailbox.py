"""The player's mail and its counters."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..records.enums import AdviserTypeId, MessageTypeId
from ..records.player import Message, MessageBody, MessageHeader, UserMessageData
from ..times import WEEK_MS
from .mail_groups import change_counters, message_group

KEPT_MS = 4 * WEEK_MS
PASSING = (MessageTypeId.ResourcesArrived, MessageTypeId.DynamicMineResourcesArrived, MessageTypeId.ReinforcmentArrived,
           MessageTypeId.TechnologyResearched, MessageTypeId.RaidLocationAdded)
# For each group of messages: the member of the configuration that limits their number.
LIMITS: dict[int, str] = {
    AdviserTypeId.Personal: "UserMessagesLimit", AdviserTypeId.Vantrel: "VantrelMessagesLimit",
    AdviserTypeId.Trade: "TradingMessagesLimit", AdviserTypeId.Diplomatic: "DiplomaticMessagesLimit",
    AdviserTypeId.Scientific: "ScientificMessagesLimit", AdviserTypeId.GeneralsMonster: "VantrelMessagesLimit"}


def mark_read(game: Game, ids: list[int]) -> None:
    mail = game.data.MessageData
    for message in _messages(mail, ids):
        if not message.Header.IsRead:
            message.Header.IsRead = True
            change_counters(mail, message, 0, -1)


def delete_messages(game: Game, ids: list[int]) -> None:
    """Deletes the messages with these ids."""
    mail = game.data.MessageData
    if not ids or mail is None:
        return
    deleted, kept = set(ids), []
    for message in mail.Messages:
        if message.Header.Id in deleted:
            change_counters(mail, message, -1, 0 if message.Header.IsRead else -1)
        else:
            kept.append(message)
    mail.Messages = kept


def add_mail(game: Game, message: Message) -> int:
    """Gives the message the next id and puts it into the player's mail, which may delete older messages of its
    group."""
    mail = game.data.MessageData
    make_room(game, message_group(message))
    number = mail.NextMesssageId or 1
    mail.NextMesssageId = number + 1
    read = message.Body.UserIdFrom == game.user.Id
    message.Header = MessageHeader(Id=number, Revision=game.data.Revision, IsRead=read)
    mail.Messages.append(message)
    change_counters(mail, message, 1, 0 if read else 1)
    return number


def make_room(game: Game, group: int) -> None:
    """Deletes the oldest messages of a group until one more fits into its limit. Read messages are deleted first."""
    mail = game.data.MessageData
    most = getattr(game.configuration.data, LIMITS[group])
    counter = mail.MessagesCountByGroup.find(GroupId=group)
    if not most or counter is None or counter.Count < most:
        return
    headers = sorted((message.Header for message in mail.Messages if message_group(message) == group),
                     key=lambda header: (not header.IsRead, header.Id))
    delete_messages(game, [header.Id for header in headers[:len(headers) - most + 1]])


def forget_reports(game: Game) -> bool:
    """Deletes old reports that the player has read and that aren't worth keeping. Returns true if there were any."""
    before = game.now - KEPT_MS
    old = [message.Header.Id for message in game.data.MessageData.Messages
           if message.Header.IsRead and message.Body.TypeId in PASSING and message.Body.Time < before]
    delete_messages(game, old)
    return bool(old)


def notify_player(game: Game, kind: MessageTypeId, time: int, **members: Any) -> None:
    """Puts a message into the player's mail. `members` are further members of its body."""
    add_mail(game, Message(Body=MessageBody(TypeId=kind, Time=time, **{"UserIdTo": game.user.Id} | members)))


def report_later(game: Game, body: MessageBody) -> None:
    """Adds a report after the present request. The client computes everything else about the event itself."""
    game.state.Reports.append(body.data)


def send_reports(game: Game) -> bool:
    bodies = game.state.Reports
    game.state.Reports = []
    for body in bodies:
        add_mail(game, Message(Body=MessageBody(body)))
    return bool(bodies)


def _messages(mail: UserMessageData | None, ids: list[int]) -> list[Message]:
    if not ids or mail is None:
        return []
    wanted = set(ids)
    return [message for message in mail.Messages if message.Header.Id in wanted]
