#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceChatRoomData;
enum class AllianceChatRoomId : int32_t;

/// The alliance's chat rooms in the client's data. Change them only after the server has accepted the change.
class AllianceChatWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    using ById = Dictionary<int32_t, Ref<AllianceChatRoomData>>;  // by `AllianceChatRoomId`

    const UserEvent<> OnRoomsChanged{"AllianceChatWrapper.OnRoomsChanged"};

    // The alliance's chat rooms are in two places. Rooms() returns those from the alliance's data, or null if the
    // alliance isn't loaded yet. RoomsFromUser() returns those from the player's own data. They are known right after
    // the sign-in, even before the alliance is loaded.
    ById Rooms() const;
    ById RoomsFromUser() const;

    /// Creates or changes a room. The list of banned members stays unchanged.
    void SetRoom(AllianceChatRoomId roomId, const Ref<AllianceChatRoomData>& room);
    void RemoveRoom(AllianceChatRoomId roomId);
    /// Forbids a member to write in this chat room for the given time. Creates the common room if it is missing, but
    /// throws for any other missing room. A ban that the member already has is replaced.
    void AddChatBan(int64_t userId, AllianceChatRoomId roomId, TimeSpan bannedTime);
    void RemoveChatBan(int64_t userId, AllianceChatRoomId roomId);

private:
    ById& GetOrMakeRooms();
};

}
