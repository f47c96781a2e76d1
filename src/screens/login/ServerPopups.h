#pragma once

#include "screens/forms/AccountStates.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/login/ServerSelectionState.h"

namespace vantrel {

class GetClustersInfoCmd;

/// Has the player choose the world that he goes on in, or begins anew.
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

/// Asks whether the player wants to go to another world.
class ServerSwitchingPopupContext : public PopupContext<ServerSwitchingState> {
    VANTREL_OBJECT(ServerSwitchingPopupContext)
public:
    Child<ServerInfoContext> ServerInfo;
    StringProperty SignedInBy;
    /// Only this device knows who he is here.
    BoolProperty IsGuest;

    void Click();
    /// To the ways to an account that other devices know, too.
    void OnBind();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
