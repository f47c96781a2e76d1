/*
 * Registers the fields of the chat's data types under short keys, and checks ranks against a
 * room's list.
 */
#include "model/alliance/AllianceChatData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceChatBannedMember, Object,
    FIELD(UserId, "i"),
    FIELD(BannedUntil, "k"))

VANTREL_TYPE(AllianceChatRoomData, Object,
    FIELD(Name, "n"),
    FIELD(AllowedRanks, "k"),
    FIELD(BannedMembers, "b"))

VANTREL_TYPE(AllianceChatData, Object,
    FIELD(Rooms, "r"))

bool AllianceChatRoomData::Admits(AllianceMemberRankId rank) const {
    // A null list admits no rank.
    return AllowedRanks && AllowedRanks.Contains(static_cast<int32_t>(rank));
}

}
