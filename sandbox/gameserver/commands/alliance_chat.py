"""The chat rooms of the alliance: which ranks may enter them, and which members are banned."""

from __future__ import annotations

from ..alliance.alliances import Permission, require_permission
from ..errors import OBJECT_NOT_FOUND, UNKNOWN, Refusal
from ..game import Game
from ..mail.chat_rooms import ALLIANCE_ROOMS, COMMON_ROOM, clear_room
from ..records.alliance import (
    Alliance, AllianceChatBanInput, AllianceChatBannedMember, AllianceChatData, AllianceChatRoomData,
    AllianceChatRoomInput, AllianceChatUnbanInput)
from ..times import TICKS_PER_MS
from .alliance import alliance_action


def require_chat_data(game: Game, alliance: Alliance) -> AllianceChatData:
    """Returns the chat rooms of the alliance. If it has none yet, returns a new record that isn't stored in the
    alliance. Refuses the request if the player may not change the rooms."""
    require_permission(game, alliance, Permission.Chat)
    return alliance.AllianceData.ChatData or AllianceChatData()


@alliance_action("AllianceManager.SetChatRoom", AllianceChatRoomInput)
def change_room(game: Game, alliance: Alliance, sent: AllianceChatRoomInput) -> None:
    """Creates a chat room, or changes its name and the ranks that may use it. Banned members stay banned."""
    if sent.Room is None:
        raise Refusal(UNKNOWN, "The request has no room")
    chat = require_chat_data(game, alliance)
    room = chat.Rooms.get(sent.RoomId) or AllianceChatRoomData()
    room.Name = sent.Room.Name
    room.AllowedRanks = sent.Room.AllowedRanks
    chat.Rooms[sent.RoomId] = room
    alliance.AllianceData.ChatData = chat


@alliance_action("AllianceManager.RemoveChatRoom", AllianceChatRoomInput)
def remove_room(game: Game, alliance: Alliance, sent: AllianceChatRoomInput) -> None:
    rooms = require_chat_data(game, alliance).Rooms
    if sent.RoomId not in rooms:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such room")
    del rooms[sent.RoomId]
    clear_room(game, f"{ALLIANCE_ROOMS[sent.RoomId]}.{alliance.AllianceId}")


@alliance_action("AllianceManager.ChatBanUser", AllianceChatBanInput)
def ban_member(game: Game, alliance: Alliance, sent: AllianceChatBanInput) -> None:
    """Bans a member from a chat room for some time. Every alliance can use the common room before its record exists, so
    this creates the record of the common room if necessary."""
    chat = require_chat_data(game, alliance)
    room = chat.Rooms.get(sent.RoomId)
    if room is None:
        if sent.RoomId != COMMON_ROOM:
            raise Refusal(OBJECT_NOT_FOUND, "Room must be created.")
        room = chat.Rooms[COMMON_ROOM] = AllianceChatRoomData(Name="Common")
        alliance.AllianceData.ChatData = chat
    room.BannedMembers[sent.UserId] = AllianceChatBannedMember(
        UserId=sent.UserId, BannedUntil=game.now + sent.Time // TICKS_PER_MS)


@alliance_action("AllianceManager.ChatUnbanUser", AllianceChatUnbanInput)
def unban_member(game: Game, alliance: Alliance, sent: AllianceChatUnbanInput) -> None:
    room = require_chat_data(game, alliance).Rooms.get(sent.RoomId)
    if room is not None and sent.UserId in room.BannedMembers:
        del room.BannedMembers[sent.UserId]
