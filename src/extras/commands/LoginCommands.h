#pragma once

#include <optional>

#include "base/DateTime.h"
#include "model/messages/UserGetNotesCmd.h"
#include "services/game/GameCmd.h"
#include "session/login/BaseAuthExtCmd.h"

/// \file
/// Requests about accounts and servers that no screen sends.

namespace vantrel {

class SetRemoteConfigCmd : public GameCmd<SetRemoteConfigCmd, String, Void> {
public:
    explicit SetRemoteConfigCmd(const String& config) : GameCmd("SetRemoteConfig", config) {}
};

class Get404Cmd : public BaseAuthExtCmd<Get404Cmd, Void, Void> {
public:
    explicit Get404Cmd(bool allowErrorPopup) : BaseAuthExtCmd("Get404", allowErrorPopup) {}
};

/// Reports to a segment (a server of the game world) that the player is online.
class TouchCmd : public GameCmd<TouchCmd, Void, Void> {
public:
    explicit TouchCmd(const String& segmentServerAddress) : GameCmd("Touch") { SetAddress(segmentServerAddress); }
};

/// Asks a game server when any of the accounts `userSocialIds` was last online.
class GetTouchCmd : public GameCmd<GetTouchCmd, List<String>, std::optional<DateTime>> {
public:
    GetTouchCmd(const List<String>& userSocialIds, const String& segmentServerAddress);
};

/// Requests the public data of an account, to find out on which segment (server) the account plays.
class GetUserActualServerCmd : public GameCmd<GetUserActualServerCmd, UserGetNotesInput, UserGetNotesOutput> {
public:
    GetUserActualServerCmd(const String& userSocialId, const String& segmentServerAddress);
};

}
