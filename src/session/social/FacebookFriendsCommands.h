#pragma once

#include <atomic>

#include "net/WrapperCmd.h"
#include "session/social/FacebookAccountInfo.h"

namespace vantrel {

// Commands for the player's Facebook friends and their invitations and gifts. Use them only on the main
// thread.

/// Loads the player's friends from Facebook. If the response contains no friends, the game keeps those that it already
/// knows.
class RequestFacebookFriendsCmd : public WrapperCmd<RequestFacebookFriendsCmd, Void, Void> {
public:
    RequestFacebookFriendsCmd() : WrapperCmd("RequestFacebookFriendsCmd") {}
    void Execute() override;
};

/// Reports to the game server which players are the player's friends on Facebook. Also stores the ids of these friends
/// in the player's state.
class SetFriendUserIdsCmd : public WrapperCmd<SetFriendUserIdsCmd, Void, Void> {
public:
    explicit SetFriendUserIdsCmd(const List<String>& userIds) : WrapperCmd("SetFriendUserIds"), _userIds(userIds) {}
    void Execute() override;

private:
    const List<String> _userIds;
};

/// Executes `SetFriendUserIdsCmd` with all Facebook friends who play in the player's current world.
class SendFacebookFriendsCmd : public WrapperCmd<SendFacebookFriendsCmd, Void, Void> {
public:
    SendFacebookFriendsCmd() : WrapperCmd("SendFacebookFriendsCmd") {}
    void Execute() override;
};

/// Updates the friends, their accounts in the game, and the invitations and gifts that the player has received.
/// Succeeds if the friends could be loaded, even if later parts fail.
class UpdateFacebookFriendsCmd : public WrapperCmd<UpdateFacebookFriendsCmd, Void, Void> {
public:
    UpdateFacebookFriendsCmd() : WrapperCmd("UpdateFacebookFriendsCmd") {}
    void Execute() override;

private:
    using Requests = List<Ref<FacebookRequest>>;

    void OnFriendsLoaded();
    void ProcessRequests();
    void ProcessInvites(Requests invites);
    void ProcessInvitesList(const Requests& invites);
    void ProcessGifts(const Requests& gifts);
    void CloseRequests(const List<String>& ids);

    /// Executes a part of this command. This command finishes when all parts have finished.
    template <class TCmd>
    void ExecuteCounted(const Ref<TCmd>& cmd);
    void OnCommandFinished();

    std::atomic<int32_t> _expectedCommands = 0;
};

}
