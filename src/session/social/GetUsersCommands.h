#pragma once

#include "net/WrapperCmd.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

/// Loads the accounts that friends have in the game. Then loads the public data of the friends in this world and of
/// their alliances, because the list of friends shows it.
class BaseGetUsersCmd : public BaseWrapperCmd {
protected:
    using BaseWrapperCmd::BaseWrapperCmd;

    /// Loads the public data of these players and of their alliances. Then ends the command.
    void LoadNotes(const List<String>& userSocialIds);
    /// Called when everything is loaded. Stores the accounts in the friends' data.
    virtual void StoreAccounts() = 0;

private:
    void OnLoaded();
};

class GetFacebookUsersCmd : public CmdCallbacks<GetFacebookUsersCmd, BaseGetUsersCmd> {
public:
    explicit GetFacebookUsersCmd(const List<int64_t>& fbUsers);
    void Execute() override;

protected:
    void StoreAccounts() override;

private:
    const List<int64_t> _fbUsers;
    Dictionary<int64_t, List<Ref<ClusterUserId>>> _accounts;
};

/// Loads the player's address book from Viber. Then loads the accounts of the contacts who play the game.
class GetViberUsersCmd : public CmdCallbacks<GetViberUsersCmd, BaseGetUsersCmd> {
public:
    GetViberUsersCmd();
    void Execute() override;

protected:
    void StoreAccounts() override;

private:
    void FindAccounts();

    List<Ref<ViberNote>> _notes;
};

}
