/*
 * Declares the requests that set or remove a chat room, and those that ban a user in a room or
 * lift the ban. Each command names its input type, and Void as its output. So OnOkPartial()
 * receives no data from the server's answer.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/TimeSpan.h"
#include "model/alliance/AllianceChatData.h"
#include "model/commands/AllianceCmd.h"

/// \file
/// Commands for the rooms of the alliance's chat. The server checks if the player may change them.

namespace vantrel {

class AllianceChatRoomInput : public Object {
    VANTREL_OBJECT(AllianceChatRoomInput)
    AllianceChatRoomId RoomId{};
    Ref<AllianceChatRoomData> Room;
};

class SetAllianceChatRoomCmd : public AllianceCmd<SetAllianceChatRoomCmd, AllianceChatRoomInput, Void> {
public:
    // The ranks are AllianceMemberRankId values as integers, the form that
    // AllianceChatRoomData::Admits() looks up.
    SetAllianceChatRoomCmd(AllianceChatRoomId roomId, const String& name, const List<int32_t>& allowedRanks);

protected:
    void OnOkPartial() override;
};

class RemoveAllianceChatRoomCmd : public AllianceCmd<RemoveAllianceChatRoomCmd, AllianceChatRoomInput, Void> {
public:
    explicit RemoveAllianceChatRoomCmd(AllianceChatRoomId roomId);

protected:
    void OnOkPartial() override;
};

class AllianceChatBanInput : public Object {
    VANTREL_OBJECT(AllianceChatBanInput)
    int64_t UserId = 0;
    // A duration, not an end date. AllianceChatWrapper::AddChatBan() takes the same type and adds
    // it to the current time.
    TimeSpan Time;
    // {} gives 0, which is Main. The common room is -1.
    AllianceChatRoomId RoomId{};
};

class AllianceChatBanUserCmd : public AllianceCmd<AllianceChatBanUserCmd, AllianceChatBanInput, Void> {
public:
    AllianceChatBanUserCmd(int64_t userId, AllianceChatRoomId roomId, TimeSpan bannedTime);

protected:
    void OnOkPartial() override;
};

class AllianceChatUnbanInput : public Object {
    VANTREL_OBJECT(AllianceChatUnbanInput)
    int64_t UserId = 0;
    AllianceChatRoomId RoomId{};
};

class AllianceChatUnbanUserCmd : public AllianceCmd<AllianceChatUnbanUserCmd, AllianceChatUnbanInput, Void> {
public:
    AllianceChatUnbanUserCmd(int64_t userId, AllianceChatRoomId roomId);

protected:
    void OnOkPartial() override;
};

}
