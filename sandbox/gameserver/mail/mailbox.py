"""The player's mail and its counters."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..records.enums import AdviserTypeId, MessageTypeId
from ..records.player import Message, MessageBody, MessageHeader, UserMessageData
from ..times import WEEK_MS
from .mail_groups import change_counters, message_group

KEPT_MS = 4 * WEEK_MS  # how long read reports of the types in SHORT_LIVED_REPORTS are kept
# Reports of minor events. They are deleted after some weeks if the player has read them.
SHORT_LIVED_REPORTS = (
    MessageTypeId.ResourcesArrived, MessageTypeId.DynamicMineResourcesArrived, MessageTypeId.ReinforcementArrived,
    MessageTypeId.TechnologyResearched, MessageTypeId.RaidLocationAdded)
# Group of messages -> field of the configuration that limits their number.
LIMITS: dict[int, str] = {
    AdviserTypeId.Personal: "UserMessagesLimit", AdviserTypeId.Vantrel: "VantrelMessagesLimit",
    AdviserTypeId.Trade: "TradingMessagesLimit", AdviserTypeId.Diplomatic: "DiplomaticMessagesLimit",
    AdviserTypeId.Scientific: "ScientificMessagesLimit", AdviserTypeId.GeneralsMonster: "VantrelMessagesLimit"}


def mark_read(game: Game, ids: list[int]) -> None:
    """Marks the messages with these ids as read."""
    mail = game.data.MessageData
    for message in _messages(mail, ids):
        if not message.Header.IsRead:
            message.Header.IsRead = True
            change_counters(mail, message, count=0, unread=-1)


def delete_messages(game: Game, ids: list[int]) -> None:
    """Deletes the messages with these ids."""
    mail = game.data.MessageData
    if not ids or mail is None:
        return
    deleted_ids, kept = set(ids), []
    for message in mail.Messages:
        if message.Header.Id in deleted_ids:
            change_counters(mail, message, count=-1, unread=0 if message.Header.IsRead else -1)
        else:
            kept.append(message)
    mail.Messages = kept


def add_mail(game: Game, message: Message) -> int:
    """Puts a message into the player's mail, and returns its new id. If the message's group is full, older messages are
    deleted first."""
    mail = game.data.MessageData
    make_room(game, message_group(message))
    message_id = mail.NextMessageId or 1
    mail.NextMessageId = message_id + 1
    # Messages that the player has sent count as read. So do reports about reinforcements, because there are many of
    # them in the same list as the reports about attacks.
    is_read = (message.Body.UserIdFrom == game.user.Id
               or message.Body.TypeId == MessageTypeId.ReinforcementArrived)
    message.Header = MessageHeader(Id=message_id, Revision=game.data.Revision, IsRead=is_read)
    mail.Messages.append(message)
    change_counters(mail, message, count=1, unread=0 if is_read else 1)
    return message_id


def make_room(game: Game, group: int) -> None:
    """Deletes the oldest messages of a group until one more fits into the group's limit. A limit of 0 means that there
    is no limit."""
    mail = game.data.MessageData
    limit = getattr(game.configuration.data, LIMITS[group])
    counter = mail.MessagesCountByGroup.find(GroupId=group)
    if not limit or counter is None or counter.Count < limit:
        return
    message_ids = sorted(message.Header.Id for message in mail.Messages if message_group(message) == group)
    too_many = len(message_ids) - limit + 1  # one more, to make room for the new message
    delete_messages(game, message_ids[:too_many])


def forget_reports(game: Game) -> bool:
    """Deletes reports of minor events that the player has read and that are older than four weeks. Returns true if
    there were any."""
    before = game.now - KEPT_MS
    old = [message.Header.Id for message in game.data.MessageData.Messages
           if message.Header.IsRead and message.Body.TypeId in SHORT_LIVED_REPORTS and message.Body.Time < before]
    delete_messages(game, old)
    return bool(old)


def notify_player(game: Game, kind: MessageTypeId, time: int, **members: Any) -> None:
    """Puts a message into the player's mail. `members` are further fields of its body."""
    add_mail(game, Message(Body=MessageBody(TypeId=kind, Time=time, **{"UserIdTo": game.user.Id} | members)))


def report_later(game: Game, body: MessageBody) -> None:
    """Remembers a report, and puts it into the player's mail after the present request. The client itself computes
    everything else that the event changes."""
    game.state.Reports.append(body.data)


def send_reports(game: Game) -> bool:
    """Puts the reports that `report_later` has remembered into the player's mail. Returns true if there were any."""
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
