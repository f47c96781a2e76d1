"""The messages in the chat."""

from __future__ import annotations

from enum import IntEnum

from ..game import Game
from ..records.common import MapPos
from ..records.social import AdministrativeMessage, ChatMessage, LocationNote

# The chat room for news of the world, such as conquered towers. The client can also show them in other rooms.
WORLD_ROOM = "n"

# The beginnings of the names of an alliance's chat rooms. The id of the alliance follows.
COMMON_ROOM = -1
ALLIANCE_ROOMS = {COMMON_ROOM: "a", 0: "z.Main", 1: "z.Trusted"}


def add_chat_message(game: Game, room: str, user_id: int, name: str, text: str, time: int | None = None) -> ChatMessage:
    """Adds a message to a chat room. Ids count over all rooms, because the client remembers only one last id. Removes
    the oldest messages that the client wouldn't show."""
    rooms = game.state.Chat
    last = max((message["i"] for messages in rooms.values() for message in messages), default=0)
    message = ChatMessage(Id=last + 1, Time=time or game.clock.now(), UserId=user_id, UserSegmentId=0,
                          UserName=name, Text=text, ClearRoom=False)
    rooms[room] = [*rooms.get(room, []), message.data][-game.world["Chat"]["MaxMessagesPerRoom"]:]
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


def announce(game: Game, event: News, **members: object) -> None:
    message = add_chat_message(game, WORLD_ROOM, 0, "", "")
    message.AdministrativeMessage = AdministrativeMessage(Type=int(event), **members)


def tower_taken(game: Game, note: LocationNote, winner: int | None, loser: int | None) -> None:
    tell_of_tower(game, News.TowerTaken, note, winner, loser)


def tell_of_tower(game: Game, event: News, note: LocationNote, alliance_id: int | None, loser: int | None = None,
                  **members: object) -> None:
    names = {each.Id: each.Name for each in game.alliances}
    announce(game, event, AllianceA=alliance_id, AllianceB=loser, AllianceNameA=names.get(alliance_id),
             AllianceNameB=names.get(loser), TowerId=note.Id, TowerNumber=note.Id,
             TowerPos=MapPos(X=note.MapPos.X, Y=note.MapPos.Y), **members)


def clear_room(game: Game, room: str) -> None:
    """Deletes the messages of a room, here and in the client."""
    if game.state.Chat.get(room):
        message = add_chat_message(game, room, game.user.Id, "", "")
        message.ClearRoom = True
        game.state.Chat[room] = [message.data]
