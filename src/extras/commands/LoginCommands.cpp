/*
 * Builds requests to one particular game server, whose address the caller passes in, about
 * accounts given by their social ids.
 */
#include "extras/commands/LoginCommands.h"

#include "base/Exception.h"

namespace vantrel {

/// Asks a game server when any of the accounts `userSocialIds` was last online.
GetTouchCmd::GetTouchCmd(const List<String>& userSocialIds, const String& segmentServerAddress)
    : GameCmd("GetTouch", userSocialIds) {
    // An empty list passes this check, because only a null list is rejected.
    if (userSocialIds.IsNull() || String::IsNullOrEmpty(segmentServerAddress))
        throw NullReferenceException("You must specify both userSocialIds and segmentServerAddress.");
    SetAddress(segmentServerAddress);
}

// The request takes a list of ids, so the single id becomes a list of one.
static Ref<UserGetNotesInput> OfAccount(const String& userSocialId) {
    auto input = New<UserGetNotesInput>();
    input->UserSocialIds = {userSocialId};
    return input;
}

GetUserActualServerCmd::GetUserActualServerCmd(const String& userSocialId, const String& segmentServerAddress)
    : GameCmd("GetUserNotes", OfAccount(userSocialId)) {
    SetAddress(segmentServerAddress);
}

}
