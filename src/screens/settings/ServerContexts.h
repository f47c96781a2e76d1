#pragma once

#include "screens/controls/UserNoteContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class GameCluster;
class UserGetNotesFromClustersCmd;

/// A game world, and who the player is there.
class ServerInfoContext : public SimpleContext {
    VANTREL_OBJECT(ServerInfoContext)
    IntProperty ServerIcon;
    StringProperty ServerName, ServerLocalName, ServerPopulation;
    BoolProperty IsUserExist;
    Child<UserNoteContext> User;

    /// The one that the player is in.
    void Set();
    /// Without a note he isn't known there.
    void Set(const Ref<GameCluster>& cluster, const Ref<const UserNote>& note);
    /// The list of worlds.
    void OpenSettings();
};

/// A world in a list. The player can go there.
class ServerSelectionItemContext : public SimpleContext {
    VANTREL_OBJECT(ServerSelectionItemContext)
public:
    struct Params {
        Ref<GameCluster> Server;
        Ref<const UserNote> Note;
    };
    Child<ServerInfoContext> ServerInfo;
    BoolProperty IsCurrentServer;
    StringProperty ButtonText;
    /// Some worlds are only for players who speak their language.
    BoolProperty ServerAvailableForUser;

    void Set(const Params& params);
    void SwithToServer();

private:
    int32_t _clusterId = 0;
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
    void OnNotesLoaded(const Ref<UserGetNotesFromClustersCmd>& cmd);
    void Fill(const Dictionary<int32_t, List<Ref<UserNote>>>& notesByCluster);
};

}
