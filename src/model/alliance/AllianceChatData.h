#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

enum class AllianceMemberRankId : int32_t;
VANTREL_ENUM(AllianceChatRoomId, int32_t, Common = -1, Main = 0, Trusted = 1)

class AllianceChatBannedMember : public Object {
    VANTREL_OBJECT(AllianceChatBannedMember)
    int64_t UserId = 0;
    DateTime BannedUntil;

    AllianceChatBannedMember() = default;
    explicit AllianceChatBannedMember(int64_t userId) : UserId(userId) {}
};

class AllianceChatRoomData : public Object {
    VANTREL_OBJECT(AllianceChatRoomData)
    String Name;
    List<int32_t> AllowedRanks;
    Dictionary<int64_t, Ref<AllianceChatBannedMember>> BannedMembers;

    AllianceChatRoomData() = default;
    /// Creates a chat room for members with one of these ranks. The room gets its own copy of `allowedRanks`.
    AllianceChatRoomData(String name, const List<int32_t>& allowedRanks)
        : Name(std::move(name)), AllowedRanks(allowedRanks ? allowedRanks.Clone() : List<int32_t>::New()) {}
    /// Returns true if `AllowedRanks` contains this rank. The common room is open to all members, but its list is
    /// empty. So the result is false for this room.
    bool Admits(AllianceMemberRankId rank) const;
};

class AllianceChatData : public Object {
    VANTREL_OBJECT(AllianceChatData)
    Dictionary<int32_t, Ref<AllianceChatRoomData>> Rooms;
};

}
