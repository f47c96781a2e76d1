#include "model/alliance/AllianceChatCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/messages/ChatManager.h"

namespace vantrel {

VANTREL_TYPE(AllianceChatRoomInput, Object,
    FIELD(RoomId, "r"),
    FIELD(Room, "s"))

VANTREL_TYPE(AllianceChatBanInput, Object,
    FIELD(UserId, "u"),
    FIELD(Time, "t"),
    FIELD(RoomId, "r"))

VANTREL_TYPE(AllianceChatUnbanInput, Object,
    FIELD(UserId, "u"),
    FIELD(RoomId, "r"))

/// Creates the command that creates a chat room of the alliance, or changes a known room. Only members whose rank is in
/// `allowedRanks` can use the room.
SetAllianceChatRoomCmd::SetAllianceChatRoomCmd(AllianceChatRoomId roomId, const String& name,
                                               const List<int32_t>& allowedRanks)
    : AllianceCmd("AllianceManager.SetChatRoom", MakeInput<AllianceChatRoomInput>([&](auto& input) {
                      input.RoomId = roomId;
                      input.Room = New<AllianceChatRoomData>(name, allowedRanks);
                  })) {}

/// Stores the new name of the room, and the ranks of the members who can use it.
void SetAllianceChatRoomCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) { user.Alliance().Chat().SetRoom(input.RoomId, input.Room); });
}

RemoveAllianceChatRoomCmd::RemoveAllianceChatRoomCmd(AllianceChatRoomId roomId)
    : AllianceCmd("AllianceManager.RemoveChatRoom",
                  MakeInput<AllianceChatRoomInput>([&](auto& input) { input.RoomId = roomId; })) {}

/// Removes the room after the server has deleted it. The alliance's data contains the name and the ranks of the room,
/// and `ChatManager` contains its messages. So remove it from both.
void RemoveAllianceChatRoomCmd::OnOkPartial() {
    const auto roomId = Request()->Value->RoomId;
    std::optional<int64_t> allianceId;
    EditAlliance([&](UserEditGuard& user) {
        allianceId = user.Alliance().UserAllianceId();
        user.Alliance().Chat().RemoveRoom(roomId);
    });
    // `allianceId` is empty if the player has left the alliance meanwhile. Then the chat doesn't have the room any
    // more.
    if (allianceId) AppModel::Chat().RemoveRoom(ChatManager::GetCustomAllianceRoomId(*allianceId, roomId));
}

AllianceChatBanUserCmd::AllianceChatBanUserCmd(int64_t userId, AllianceChatRoomId roomId, TimeSpan bannedTime)
    : AllianceCmd("AllianceManager.ChatBanUser", MakeInput<AllianceChatBanInput>([&](auto& input) {
                      input.UserId = userId;
                      input.Time = bannedTime;
                      input.RoomId = roomId;
                  })) {}

/// The server has forbidden the member to write in the chat room. Stores this in the client's data.
void AllianceChatBanUserCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().Chat().AddChatBan(input.UserId, input.RoomId, input.Time);
    });
}

AllianceChatUnbanUserCmd::AllianceChatUnbanUserCmd(int64_t userId, AllianceChatRoomId roomId)
    : AllianceCmd("AllianceManager.ChatUnbanUser", MakeInput<AllianceChatUnbanInput>([&](auto& input) {
                      input.UserId = userId;
                      input.RoomId = roomId;
                  })) {}

/// The server has allowed the member to write in the chat room again. Stores this in the client's data.
void AllianceChatUnbanUserCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) { user.Alliance().Chat().RemoveChatBan(input.UserId, input.RoomId); });
}

}
