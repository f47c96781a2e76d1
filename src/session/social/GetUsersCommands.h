#pragma once

#include "net/WrapperCmd.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

/// Finds the accounts that friends have in the game. Then it fetches what a list of friends shows of them: the notes of
/// those in this world and of their alliances.
class BaseGetUsersCmd : public BaseWrapperCmd {
protected:
    using BaseWrapperCmd::BaseWrapperCmd;

    /// The last step.
    void LoadNotes(const List<String>& userSocialIds);
    /// All is there: the friends' own notes get their accounts.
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

/// Fetches the player's address book from the messenger, too.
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
