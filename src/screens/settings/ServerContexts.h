#pragma once

#include "screens/controls/UserNoteContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class DeviceUser;
class GameCluster;
class UserGetNotesCmd;

/// An invitation from a friend to join a game world.
class InvitationItemContext : public Context {
    VANTREL_OBJECT(InvitationItemContext)
    StringProperty Invitation;

    void Set(const String& invitation) { Invitation.Set(invitation); }
};

/// Shows a game world and the player's character there.
class ServerInfoContext : public Context {
    VANTREL_OBJECT(ServerInfoContext)
    StringProperty ServerName, ServerPopulation;
    /// The language of the players in this game world.
    StringProperty ServerLocalName;
    BoolProperty IsUserExist;
    Child<UserNoteContext> User;
    Child<ContextList<InvitationItemContext>> Invitations;

    /// Shows the current game world.
    void Set();
    /// `note` contains the public data of the player's character. If it is null, only the game world is shown.
    void Set(const Ref<GameCluster>& cluster, const Ref<const UserNote>& note);
    /// Shows invitations from friends to this game world. If `clusterId` is null, shows all invitations.
    void SetInvitesList(std::optional<int32_t> clusterId);
    /// Opens the list of game worlds.
    void OpenSettings();
};

/// A card for a game world. In the settings, a button on the card switches the game to this world. At the login, a tap
/// on the card selects the world.
class ServerSelectionItemContext : public Context {
    VANTREL_OBJECT(ServerSelectionItemContext)
public:
    struct Params {
        Ref<GameCluster> Server;
        /// The player's account in this game world. Null if none is stored on this device.
        Ref<DeviceUser> Account;
        /// Called with the game world when the player taps the card at the login. Null in the settings.
        Action<const Ref<GameCluster>&> OnSelection = nullptr;
    };
    Child<ServerInfoContext> ServerInfo;
    BoolProperty IsSelected, IsCurrentServer;
    StringProperty ButtonText;
    /// False if the player can't enter the game world, because it is for players of another language. With an account
    /// in this game world or an invitation from a friend, the player can always enter.
    BoolProperty ServerAvailableForUser;
    /// `IsInLoading` is true while the player's character is loading. `IsLoadingFailed` is true if this has failed.
    BoolProperty IsInLoading, IsLoadingFailed;
    /// The ways to sign in to the player's account in this game world, for example "E-mail, Facebook". "" if there is
    /// no account.
    StringProperty SignedInBy;

    void Set(const Params& params);
    const Ref<GameCluster>& Server() const noexcept { return _params.Server; }
    void SwitchToServer();
    void OnClick();

private:
    void LoadCharacter();
    void OnCharacterLoaded(const Ref<UserGetNotesCmd>& cmd);

    Params _params;
    Ref<const UserNote> _character;
};

class ServerSelectionSettingsContext : public RefreshableContext {
    VANTREL_OBJECT(ServerSelectionSettingsContext)
public:
    BoolProperty IsLoading;
    Child<ContextList<ServerSelectionItemContext>> ServersList;

protected:
    void OnEnabled() override;

private:
    void OnClustersLoaded();
};

}
