#pragma once

#include "screens/controls/UserNoteContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class DeviceUser;
class GameCluster;
class UserGetNotesCmd;

/// A friend wants the player in a world.
class InvitationItemContext : public SimpleContext {
    VANTREL_OBJECT(InvitationItemContext)
    StringProperty Invitation;

    void Set(const String& invitation) { Invitation.Set(invitation); }
};

/// A game world, and who the player is there.
class ServerInfoContext : public SimpleContext {
    VANTREL_OBJECT(ServerInfoContext)
    StringProperty ServerName, ServerPopulation;
    /// What its players speak.
    StringProperty ServerLocalName;
    BoolProperty IsUserExist;
    Child<UserNoteContext> User;
    Child<ContextList<InvitationItemContext>> Invitations;

    /// The one that the player is in.
    void Set();
    /// Without a note he isn't known there.
    void Set(const Ref<GameCluster>& cluster, const Ref<const UserNote>& note);
    /// Those from friends; without a world those into all of them.
    void SetInvitesList(std::optional<int32_t> clusterId);
    /// The list of worlds.
    void OpenSettings();
};

/// A world in a list, and who the player is there. He can go there, or choose it.
class ServerSelectionItemContext : public SimpleContext {
    VANTREL_OBJECT(ServerSelectionItemContext)
public:
    struct Params {
        Ref<GameCluster> Server;
        /// The device's account there; may be absent.
        Ref<DeviceUser> Account;
        /// Where the player is to choose one.
        Action<const Ref<GameCluster>&> OnSelection = nullptr;
    };
    Child<ServerInfoContext> ServerInfo;
    BoolProperty IsSelected, IsCurrentServer;
    StringProperty ButtonText;
    /// Some worlds are only for players who speak their language.
    BoolProperty ServerAvailableForUser;
    /// Of who the player is there.
    BoolProperty IsInLoading, IsLoadingFailed;
    /// How he signs in there: "E-mail, Facebook"; "" where he never was.
    StringProperty SignedInBy;

    void Set(const Params& params);
    const Ref<GameCluster>& Server() const noexcept { return _params.Server; }
    void SwithToServer();
    void OnClick();

private:
    void LoadNote();
    void OnNoteLoaded(const Ref<UserGetNotesCmd>& cmd);

    Params _params;
    Ref<const UserNote> _note;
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
