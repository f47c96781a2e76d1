#pragma once

#include "screens/forms/AccountStates.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/login/ServerSelectionState.h"

namespace vantrel {

class GetClustersInfoCmd;

/// A popup where the player selects a game world, either to continue there or to start a new game.
class ServerSelectionPopupContext : public PopupContext<ServerSelectionState> {
    VANTREL_OBJECT(ServerSelectionPopupContext)
public:
    StringProperty TitleText, DescriptionText;
    BoolProperty IsClustersInfoLoading;
    Child<ContextList<ServerSelectionItemContext>> Servers;

    void OnOk();
    void OnCancel();

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    void Fill();
    void OnFailed(const Ref<GetClustersInfoCmd>& cmd);
    void Select(const Ref<GameCluster>& cluster);

    Ref<GameCluster> _selectedCluster;
};

/// Asks the player whether to switch to another game world.
class ServerSwitchingPopupContext : public PopupContext<ServerSwitchingState> {
    VANTREL_OBJECT(ServerSwitchingPopupContext)
public:
    Child<ServerInfoContext> ServerInfo;
    StringProperty SignedInBy;
    /// True if the current account isn't connected to an Orvandi ID or a social network. Other devices can't use such
    /// an account.
    BoolProperty IsGuest;

    void Click();
    /// Opens the settings where the player can connect the account, so that other devices can use it, too.
    void OnBind();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
