#pragma once

#include <atomic>

#include "net/WrapperCmd.h"
#include "session/social/FacebookAccountInfo.h"

namespace vantrel {

// The player's friends in the network, and what they have sent him. For the main thread.

/// Asks the network for them. An answer without friends leaves those that are known.
class RequestFacebookFriendsCmd : public WrapperCmd<RequestFacebookFriendsCmd, Void, Void> {
public:
    RequestFacebookFriendsCmd() : WrapperCmd("RequestFacebookFriendsCmd") {}
    void Execute() override;
};

/// Tells the game server who of these accounts are friends, and remembers their ids in the player's state.
class SetFriendUserIdsCmd : public WrapperCmd<SetFriendUserIdsCmd, Void, Void> {
public:
    explicit SetFriendUserIdsCmd(const List<String>& userIds) : WrapperCmd("SetFriendUserIds"), _userIds(userIds) {}
    void Execute() override;

private:
    const List<String> _userIds;
};

/// The same for all friends who play in this world.
class SendFacebookFriendsCmd : public WrapperCmd<SendFacebookFriendsCmd, Void, Void> {
public:
    SendFacebookFriendsCmd() : WrapperCmd("SendFacebookFriendsCmd") {}
    void Execute() override;
};

/// Brings all that in line with the network: the friends, their accounts in the game, and the invitations and gifts
/// that wait for the player. Once it has the friends it is OK, whatever becomes of the rest.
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

    /// This command ends when all that are counted have.
    template <class TCmd>
    void ExecuteCounted(const Ref<TCmd>& cmd);
    void OnCommandFinished();

    std::atomic<int32_t> _expectedCommands = 0;
};

}
