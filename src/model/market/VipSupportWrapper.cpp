/*
 * Reads and changes the player's VIP support state, and reads details about the agent and the
 * conversation from the chat room. Getters for the player's state fall back to false, null or 0 if
 * there is no data. The id of the last read message is stored twice: in the data, for display, and
 * in `_unsentId`, until a request takes it.
 */
#include "model/market/VipSupportWrapper.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/commands/RequestField.h"
#include "model/market/UserVipSupportData.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(VipSupportWrapper)

const Ref<UserVipSupportData>& VipSupportWrapper::VipSupportData() const { return GameData().VipSupportData; }

bool VipSupportWrapper::ConfirmedCode() const { return HasData() && VipSupportData()->ConfirmedCode; }
bool VipSupportWrapper::HasUserJoined() const { return HasData() && VipSupportData()->JoinedProgram; }
std::optional<bool> VipSupportWrapper::HasVipSectorNamePanel() const {
    return HasData() ? VipSupportData()->HasVipPanelSectorName : std::nullopt;
}
std::optional<int64_t> VipSupportWrapper::LastVipChatMessageId() const {
    return HasData() ? VipSupportData()->LastVipChatMessageId : std::nullopt;
}

/// Returns the number of messages from the support that the player hasn't read. If the player has never opened the
/// chat, counts all messages since the player became a member of the VIP support.
int32_t VipSupportWrapper::GetUnreadMessagesCount() const {
    const auto room = HasData() ? AppModel::Chat().GetVipRoom() : nullptr;
    if (!room) return 0;
    const auto& lastReadId = VipSupportData()->LastVipChatMessageId;
    const auto& joinDate = VipSupportData()->JoinDate;
    return room->Messages.Count([&](const auto& message) {
        // Once an id is stored, the join date no longer matters. With the last read id 10,
        // messages 9, 10 and 12 give 1. Without an id and a join date, the count is 0.
        if (lastReadId) return message->Id > *lastReadId;
        return joinDate && message->Time > *joinDate;
    });
}

/// Returns the value that the VIP chat room has for this key, or null if the room or the value doesn't exist.
static String DataOf(const char* key) {
    const auto room = AppModel::Chat().GetVipRoom();
    return room && room->RoomData ? room->RoomData.GetValueOrDefault(key) : String();
}

template <class T>
static std::optional<T> NumberOf(const char* key) {
    T number;
    // A missing value and a text that isn't a number both give null, so callers can't tell them
    // apart.
    return TryParse(DataOf(key).ViewOrEmpty(), number) ? std::optional(number) : std::nullopt;
}

String VipSupportWrapper::AgentUrl() { return DataOf("agent_url"); }
String VipSupportWrapper::AgentName() { return DataOf("agent_name"); }
// True also if the room or the value is missing, unlike the two flags below, which are then false.
bool VipSupportWrapper::HasAgents() { return DataOf("no_agents") != "true"; }
bool VipSupportWrapper::IsDialogActive() { return DataOf("is_dialog_active") == "true"; }
bool VipSupportWrapper::IsVipRatingVisible() { return DataOf("display_vip_rating") == "true"; }
std::optional<int64_t> VipSupportWrapper::DialogId() { return NumberOf<int64_t>("vip_rating_dialog_id"); }
std::optional<int64_t> VipSupportWrapper::StartReadMessageId() { return NumberOf<int64_t>("start_read_message_id"); }
std::optional<int64_t> VipSupportWrapper::EndReadMessageId() { return NumberOf<int64_t>("end_read_message_id"); }
// 0 means that the agent isn't known, as VipSupportSetRatingCmd expects.
int32_t VipSupportWrapper::AgentId() { return NumberOf<int32_t>("vip_rating_agent_id").value_or(0); }

void VipSupportWrapper::SetConfirmedCode(bool isConfirmed) {
    if (HasData()) VipSupportData()->ConfirmedCode = isConfirmed;
}

void VipSupportWrapper::SetLastVipChatMessageId(int64_t id) {
    const auto& data = GameData().VipSupportData;
    // Sets both copies together. Without data, `_unsentId` stays unchanged too, so nothing is
    // reported.
    if (data) data->LastVipChatMessageId = _unsentId = id;
}

// Purge takes the id and clears it, so that it isn't sent twice. Undo puts it back only if no
// other id has been stored since: if 40 fails after the player has read up to 45, 45 stays. Apply
// writes a waiting id into the new state, which could otherwise show read messages as unread.
VANTREL_REQUEST_FIELD(LastVipChatMessageId,
    .Purge = [](UserEditGuard& user) { return user.VipSupport().GetLastVipChatMessageIdIfDirty(); },
    .Undo = [](UserEditGuard& user, const auto& id) { user.VipSupport().UndoGetLastVipChatMessageIdIfDirty(id); },
    .Apply = [](UserEditGuard& user) { user.VipSupport().ApplyLastVipChatMessageId(); })

}
