/*
 * Reads and edits the client's copy of the chat rooms. The two getters read different sources, and
 * return null if the data is absent. The edits change only the alliance's data, which they reach
 * through GetOrMakeRooms(), and then queue OnRoomsChanged.
 */
#include "model/alliance/AllianceChatWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/player/UserGameData.h"
#include "net/ClientLogicException.h"

namespace vantrel {

AllianceChatWrapper::ById AllianceChatWrapper::Rooms() const {
    const auto data = Alliance() ? Alliance()->GameData->ChatData : nullptr;
    return data ? data->Rooms : nullptr;
}

AllianceChatWrapper::ById AllianceChatWrapper::RoomsFromUser() const {
    const auto& data = GameData().AllianceData;
    return data ? data->AllianceChatRooms : nullptr;
}

// Needs a loaded alliance. Returns a reference to the stored dictionary, so a room added through
// it becomes part of the alliance's data.
AllianceChatWrapper::ById& AllianceChatWrapper::GetOrMakeRooms() {
    auto& data = Alliance()->GameData->ChatData;
    if (!data) data = New<AllianceChatData>();
    if (!data->Rooms) data->Rooms = ById::New();
    return data->Rooms;
}

void AllianceChatWrapper::SetRoom(AllianceChatRoomId roomId, const Ref<AllianceChatRoomData>& room) {
    auto& knownRoom = GetOrMakeRooms().GetOrAdd(static_cast<int32_t>(roomId));
    // Copy the fields instead of replacing the object, because the known object also holds
    // BannedMembers.
    if (knownRoom) {
        knownRoom->Name = room->Name;
        knownRoom->AllowedRanks = room->AllowedRanks;
    } else {
        knownRoom = room;
    }
    OnRoomsChanged.Enqueue();
}

// The bans are stored in the room object, so they go with it.
void AllianceChatWrapper::RemoveRoom(AllianceChatRoomId roomId) {
    GetOrMakeRooms().Remove(static_cast<int32_t>(roomId));
    OnRoomsChanged.Enqueue();
}

void AllianceChatWrapper::AddChatBan(int64_t userId, AllianceChatRoomId roomId, TimeSpan bannedTime) {
    auto& rooms = GetOrMakeRooms();
    // GetOrAdd() would leave a null entry behind when the exception below is thrown.
    auto room = rooms.GetValueOrDefault(static_cast<int32_t>(roomId));
    if (!room) {
        if (roomId != AllianceChatRoomId::Common) throw ClientLogicException("Room must be created.");
        // Members don't create the common room, so its data can be missing. All members can use this room, so its list
        // of ranks stays empty.
        const List<int32_t> noRanks;
        room = New<AllianceChatRoomData>("Common", noRanks);
        rooms.Add(static_cast<int32_t>(roomId), room);
    }
    if (!room->BannedMembers) room->BannedMembers = Dictionary<int64_t, Ref<AllianceChatBannedMember>>::New();
    auto& member = room->BannedMembers.GetOrAdd(userId);
    if (!member) member = New<AllianceChatBannedMember>(userId);
    // The time counts from now, not from the old end. A ban of 1 hour given at 10:30 ends at
    // 11:30, even if the old one lasted until 12:00.
    member->BannedUntil = GameData().NormalizationTime + bannedTime;
    OnRoomsChanged.Enqueue();
}

void AllianceChatWrapper::RemoveChatBan(int64_t userId, AllianceChatRoomId roomId) {
    const auto room = GetOrMakeRooms().GetValueOrDefault(static_cast<int32_t>(roomId));
    // There is no ban to lift, so no event is queued.
    if (!room || !room->BannedMembers) return;
    room->BannedMembers.Remove(userId);
    OnRoomsChanged.Enqueue();
}

}
