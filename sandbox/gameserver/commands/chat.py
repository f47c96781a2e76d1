"""The chat. New messages come with the automatic refresh."""

from __future__ import annotations

from ..game import Game
from ..mail.chat_rooms import add_chat_message
from ..mail.support import answer_player, room_of, support_room_data
from ..players.neighbours import hear
from ..records.answers import BanRoomInfo, ChatGetBanInfoOutput
from ..records.envelope import ChatSendMessageInput, ChatSendMessageOutput, RoomIds
from ..records.social import ChatRefreshRequest, ChatRefreshResponse, ChatRoomUpdate
from .registry import query

SESSION = 1
LONGEST_MESSAGE = 1024


def refresh_chat(game: Game, sent: ChatRefreshRequest | None) -> ChatRefreshResponse | None:
    """Returns the messages in the wanted rooms that the client doesn't know yet."""
    if sent is None:
        return None
    last_known_id = sent.KnownMessageId if sent.SessionId == SESSION else 0
    updates, last = [], last_known_id or 0
    for room in sent.RoomIds:
        messages = [message for message in game.state.Chat.get(room, [])
                    if message["i"] > (last_known_id or 0)]
        if messages:
            updates.append(ChatRoomUpdate({"r": room, "m": messages}))
            if room == room_of(game):
                updates[-1].RoomData = support_room_data(game)
            last = max(last, messages[-1]["i"])
    return ChatRefreshResponse(SessionId=SESSION, KnownMessageId=last, RoomUpdates=updates)


@query("ChatSendMessage", ChatSendMessageInput)
def send_chat_message(game: Game, sent: ChatSendMessageInput) -> ChatSendMessageOutput:
    """Adds the player's message to a chat room. Other players may answer it."""
    text = (sent.Message or "").strip()
    if not text or len(text) > LONGEST_MESSAGE:
        return ChatSendMessageOutput(Status=False, BanReason="Empty or too long")
    add_chat_message(game, sent.RoomId, game.user.Id, game.data.Sector.Name, text)
    if sent.RoomId == room_of(game):
        answer_player(game)
    else:
        hear(game, sent.RoomId)
    return ChatSendMessageOutput(Status=True)


@query("GetBanInfo", RoomIds)
def get_ban_info(game: Game, sent: RoomIds) -> ChatGetBanInfoOutput:
    return ChatGetBanInfoOutput(RoomsInfo={room: BanRoomInfo(UserBanned=False) for room in sent.RoomIds})
