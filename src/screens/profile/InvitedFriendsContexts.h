#pragma once

#include "screens/controls/UserNoteContext.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SocialInvitation;

/// A row for a friend, with a menu of actions, for example for sending a message.
class InvitedFriendItemContext : public Context {
    VANTREL_OBJECT(InvitedFriendItemContext)
public:
    struct Parameters {
        /// The friend's public data in the game. Null if the friend doesn't play in the current game world.
        Ref<const vantrel::UserNote> Note;
        /// The friend's name in the social network.
        String Name;
        /// The title above the row. Set only for the first row of a group.
        String GroupTitle = "";
        String WhenInvited = "";
    };
    Child<UserNoteContext> UserNote;
    StringProperty Name, GroupItemTitle, WhenInvited;
    BoolProperty IsMenuOpened, ShowInvitationButton, ShowSendResourcesButton;

    static Ref<const vantrel::UserNote> KeyOf(const Parameters& parameters) { return parameters.Note; }
    void Set(const UserReadGuard& user, const Parameters& parameters);
    void OnToggleMenu() { IsMenuOpened.Set(!IsMenuOpened); }
    void OnSendMessage();
    void OnInviteToAlliance();
    void OnSendUnits();
    void OnSendResources();

private:
    void HideInvitation() { ShowInvitationButton.Set(false); }
};

/// The tab with the player's friends. It has subtabs for friends on Facebook, friends on Viber, and invited friends.
class InvitedFriendsTabContext : public RefreshableContext {
    VANTREL_OBJECT(InvitedFriendsTabContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, FbFriends = 0, ViberFriends = 1, InvitedFriends = 2)

    /// The selected subtab, a value of `Tab`.
    IntProperty TabIndex{static_cast<int32_t>(Tab::InvitedFriends)};
    BoolProperty ViberAvailable;
    /// True while the subtab for Facebook waits for the list of friends.
    BoolProperty ShowWaitingView;
    Child<ContextList<InvitedFriendItemContext>> Friends;
    /// The player's current game world. Hidden if there is only one.
    Child<ServerInfoContext> ServerInfo;
    BoolProperty HasServers;

    void OnFbFriends() { TabIndex.Set(0); }
    void OnViberFriends() { TabIndex.Set(1); }
    void OnInvitedFriends() { TabIndex.Set(2); }

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    using Items = List<InvitedFriendItemContext::Parameters>;
    static void AddInvited(Items& items, const List<Ref<SocialInvitation>>& invitations, const String& title);
};

}
