#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceChatRoomData;
enum class AllianceChatRoomId : int32_t;

class AllianceChatWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    using ById = Dictionary<int32_t, Ref<AllianceChatRoomData>>;  // by `AllianceChatRoomId`

    const UserEvent<> OnRoomsChanged{"AllianceChatWrapper.OnRoomsChanged"};

    // Absent without any.
    /// As the alliance's state has them; the next one: as the player's own.
    ById Rooms() const;
    ById RoomsFromUser() const;
};

/// Follows what the server has agreed to.
class AllianceChatWrapper : public AllianceChatWrapperReadOnly {
public:
    using AllianceChatWrapperReadOnly::AllianceChatWrapperReadOnly;

    /// Who is banned from the room stays so.
    void SetRoom(AllianceChatRoomId roomId, const Ref<AllianceChatRoomData>& room);
    void RemoveRoom(AllianceChatRoomId roomId);
    /// Throws when there is no such room; the common one is made then.
    void AddChatBan(int64_t userId, AllianceChatRoomId roomId, TimeSpan bannedTime);
    void RemoveChatBan(int64_t userId, AllianceChatRoomId roomId);

private:
    ById& GetOrMakeRooms();
};

}
