"""The chat. New messages come with the automatic refresh."""

from __future__ import annotations

from ..game import Game
from ..mail.chat_rooms import add_chat_message
from ..mail.support import answer_in_support_chat, support_room, support_room_data
from ..players.neighbours import plan_chat_answer
from ..records.answers import BanRoomInfo, ChatGetBanInfoOutput
from ..records.envelope import ChatSendMessageInput, ChatSendMessageOutput, RoomIds
from ..records.social import ChatRefreshRequest, ChatRefreshResponse, ChatRoomUpdate
from .registry import query

SESSION = 1  # The server keeps its messages, so there is only one session.
LONGEST_MESSAGE = 1024


def refresh_chat(game: Game, sent: ChatRefreshRequest | None) -> ChatRefreshResponse | None:
    """Returns the messages that the client doesn't know yet, in the rooms that the request names. Returns None if there
    is no request. The room of the support chat also has data about the support agent."""
    if sent is None:
        return None
    known_id = 0  # A client that has just started doesn't know the session yet, so it gets all messages.
    if sent.SessionId == SESSION:
        known_id = sent.KnownMessageId or 0
    updates, last_id = [], known_id
    for room in sent.RoomIds:
        messages = [message for message in game.state.Chat.get(room, []) if message["i"] > known_id]  # "i" is the id.
        if messages:
            # News of an absence isn't always saved in the order in which it happened. "t" is the time.
            in_order = sorted(messages, key=lambda message: message["t"])
            updates.append(ChatRoomUpdate({"r": room, "m": in_order}))  # short names for the room and its messages
            if room == support_room(game):
                updates[-1].RoomData = support_room_data(game)
            last_id = max(last_id, messages[-1]["i"])
    return ChatRefreshResponse(SessionId=SESSION, KnownMessageId=last_id, RoomUpdates=updates)


@query("ChatSendMessage", ChatSendMessageInput)
def send_chat_message(game: Game, sent: ChatSendMessageInput) -> ChatSendMessageOutput:
    """Adds the player's message to a chat room. The support answers at once, and in other rooms another player may
    answer some seconds later."""
    text = (sent.Message or "").strip()
    if not text or len(text) > LONGEST_MESSAGE:
        return ChatSendMessageOutput(Status=False, BanReason="Empty or too long")
    add_chat_message(game, sent.RoomId, game.user.Id, game.data.Sector.Name, text)
    game.save_deed()
    if sent.RoomId == support_room(game):
        answer_in_support_chat(game)
    else:
        plan_chat_answer(game, sent.RoomId, text)
    return ChatSendMessageOutput(Status=True)


@query("GetBanInfo", RoomIds)
def get_ban_info(game: Game, sent: RoomIds) -> ChatGetBanInfoOutput:
    return ChatGetBanInfoOutput(RoomsInfo={room: BanRoomInfo(UserBanned=False) for room in sent.RoomIds})
