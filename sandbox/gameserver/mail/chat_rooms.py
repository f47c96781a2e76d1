"""The messages in the chat."""

from __future__ import annotations

import json
from enum import IntEnum
from typing import Any

from ..game import Game
from ..records.common import MapPos
from ..records.social import AdministrativeMessage, ChatMessage, LocationNote

# News of the world, such as conquered towers, is sent as messages of this hidden chat room. The client can show it
# among the messages of other rooms.
WORLD_ROOM = "n"

# The number of the room that all members of an alliance can read.
COMMON_ROOM = -1
# The chat rooms of an alliance: number of the room -> first part of its name. The last part is the id of the alliance.
# For example, "z.Main.7" is room 0 of the alliance 7.
ALLIANCE_ROOMS = {COMMON_ROOM: "a", 0: "z.Main", 1: "z.Trusted"}


def add_chat_message(game: Game, room: str, user_id: int, name: str, text: str, time: int | None = None) -> ChatMessage:
    """Adds a message to a chat room, and returns it. If the room is full, its oldest messages are deleted. The ids of
    messages rise across all rooms, because the client remembers only one last id."""
    rooms = game.state.Chat
    # "i" is the short name of the message's id in saved games.
    last_id = max((message["i"] for room_messages in rooms.values() for message in room_messages), default=0)
    message = ChatMessage(Id=last_id + 1, Time=time or game.clock.now(), UserId=user_id, UserSegmentId=0,
                          UserName=name, Text=text, ClearRoom=False)
    limit = game.world["Chat"]["MaxMessagesPerRoom"]
    rooms[room] = [*rooms.get(room, []), message.data][-limit:]
    game.save_soon()
    return message


class News(IntEnum):
    WarBegun = 2
    WarEnded = 4
    TowerTaken = 10
    TowerRaised = 11
    AchievementReached = 20
    WeekRated = 30
    MinesFound = 31


def announce(game: Game, event: News, time: int | None = None, **members: Any) -> None:
    """Adds news to the chat room for news of the world. `time` is when the event happened. The default is now.
    `members` are the details of the event. The client makes the text from them."""
    message = add_chat_message(game, WORLD_ROOM, 0, "", "", time or game.now)
    message.AdministrativeMessage = AdministrativeMessage(Type=int(event), **members)


def announce_taken_tower(game: Game, note: LocationNote, winner: int | None, loser: int | None) -> None:
    """Tells all players in the chat that the alliance `winner` has taken a tower from the alliance `loser`."""
    announce_tower_event(game, News.TowerTaken, note, winner, loser)


def announce_tower_event(game: Game, event: News, note: LocationNote, alliance_id: int | None,
                         loser: int | None = None, **members: Any) -> None:
    """Tells all players in the chat what happened to a tower. `alliance_id` is the alliance that took or upgraded it,
    `loser` the alliance that lost it, if any."""
    names = {each.Id: each.Name for each in game.alliances}
    announce(game, event, AllianceA=alliance_id, AllianceB=loser, AllianceNameA=names.get(alliance_id),
             AllianceNameB=names.get(loser), TowerId=note.Id, TowerNumber=note.Id,
             TowerPos=MapPos(X=note.MapPos.X, Y=note.MapPos.Y), **members)


def reload_location(game: Game, note: LocationNote) -> None:
    """Tells the client to load the owner's data of a location again, because they have changed. The notice is a message
    in a hidden chat room, whose name ends with the player's id."""
    notice = {"t": 1, "i": note.Id, "d": game.now}  # the type of the notice, the location, and the time
    add_chat_message(game, f"u.{game.user.Id}", 0, "", json.dumps(notice))


def clear_room(game: Game, room: str) -> None:
    """Deletes all messages of a chat room. A last message with `ClearRoom` tells the client to delete its copies
    too."""
    if game.state.Chat.get(room):
        message = add_chat_message(game, room, game.user.Id, "", "")
        message.ClearRoom = True
        game.state.Chat[room] = [message.data]
