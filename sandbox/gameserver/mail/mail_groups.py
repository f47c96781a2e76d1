"""The groups into which the client sorts mail, and the number of messages in each."""

from __future__ import annotations

from ..records.enums import AdviserTypeId
from ..records.player import GroupCounter, Message, UserMessageData

REPORTS = {AdviserTypeId.Vantrel: (range(20, 23), (220,)), AdviserTypeId.Trade: ((30, 160),),
           AdviserTypeId.Diplomatic: (range(50, 66), range(67, 70), range(90, 97), (500,)),
           AdviserTypeId.Scientific: (range(40, 43), (70, 161, 195, 215, 232, 234, 240), range(140, 144),
                                      range(400, 411))}
GROUP_BY_TYPE = {kind: group for group, ranges in REPORTS.items() for kinds in ranges for kind in kinds}


def message_group(message: Message) -> int:
    """Returns the group into which the client sorts a message. Messages of unknown types are personal messages."""
    battle = message.Body.BattleResult
    if battle and battle.MonsterResult:
        return AdviserTypeId.GeneralsMonster
    return GROUP_BY_TYPE.get(message.Body.TypeId, AdviserTypeId.Personal)


def is_report(message: Message) -> bool:
    return message_group(message) != AdviserTypeId.Personal or message.Body.UserIdFrom is None


def count_all(mail: UserMessageData) -> None:
    """Counts the messages in each group again, all and unread ones."""
    mail.MessagesCountByGroup = []
    for message in mail.Messages:
        change_counters(mail, message, count=1, unread=0 if message.Header.IsRead else 1)


def change_counters(mail: UserMessageData, message: Message, count: int, unread: int) -> None:
    """Adds `count` to the number of messages in this message's group, and `unread` to the number of unread messages
    there. `count` and `unread` can be negative."""
    group = message_group(message)
    counter = mail.MessagesCountByGroup.find(GroupId=group)
    if counter is None:
        counter = GroupCounter(GroupId=group, Count=0, UnreadCount=0)
        mail.MessagesCountByGroup.append(counter)
    counter.Count += count
    counter.UnreadCount += unread
