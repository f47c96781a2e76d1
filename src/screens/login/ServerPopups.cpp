#include "screens/login/ServerPopups.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/StaticEvent.h"
#include "model/map/UserNote.h"
#include "net/FaultDto.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/errors/ErrorManager.h"
#include "services/settings/GameCluster.h"
#include "services/text/Localizer.h"
#include "session/login/AuthCommands.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(ServerSelectionPopupContext, PopupContextBase,
    FIELD(TitleText), FIELD(DescriptionText), FIELD(IsClustersInfoLoading), FIELD(Servers), METHOD(OnOk),
    METHOD(OnCancel))
VANTREL_TYPE(ServerSwitchingPopupContext, PopupContextBase,
    FIELD(ServerInfo), FIELD(SignedInBy), FIELD(IsGuest), METHOD(Click), METHOD(OnBind), METHOD(ClosePopup))

/// Shows why the player has to select a game world. The player wants to start a new game or to continue a game, or has
/// opened a link to another world. Then loads the list of game worlds, which the code also calls servers or clusters.
void ServerSelectionPopupContext::Set() {
    using enum ServerSelectionState::ViewState;
    const auto view = CurrentState()->View;
    TitleText.SetLocalizedValue(view == NewGame ? "forms-serverSelectionPopup-newGame_title"
                                                : "forms-serverSelectionPopup-continue_title");
    if (view == NewGame)
        DescriptionText.SetLocalizedValue("forms-serverSelectionPopup-newGame_desc");
    else
        DescriptionText.SetLocalizedValue(view == Continue ? "forms-serverSelectionPopup-continue_desc"
                                                           : "forms-serverSelectionPopup-preferred_desc");
    IsClustersInfoLoading.Set(true);
    New<GetClustersInfoCmd>(/*allowErrorPopup=*/false)
        ->IfOk({this, &ServerSelectionPopupContext::Fill})
        ->IfError({this, &ServerSelectionPopupContext::OnFailed})
        ->Execute();
}

/// Lists the game worlds and selects one of them. A new game can start in any world, so all worlds are listed for it.
/// Otherwise lists only the worlds where the player has an account. If the player may enter only one of the listed
/// worlds, selects this one. Otherwise selects `PreferredServerId`, for example the world of a link.
void ServerSelectionPopupContext::Fill() {
    const auto& auth = AppModel::Auth();
    const auto clusters = auth.GetClusters();
    if (!clusters) return;
    const auto& state = *CurrentState();
    const bool isNewGame = state.View == ServerSelectionState::ViewState::NewGame;
    const Action<const Ref<GameCluster>&> select(this, &ServerSelectionPopupContext::Select);
    auto items = List<ServerSelectionItemContext::Params>::New();
    for (const auto& cluster : clusters.OrderBy(&GameCluster::Id)) {
        // A guest account has no e-mail address and no social network. The device stores only one guest account for
        // each world, and a new game replaces it. So show the player which account would be replaced.
        const auto account = isNewGame ? auth.GetGuest(cluster->Id) : auth.GetDeviceUser(cluster->Id);
        if (!isNewGame && !account) continue;
        items.Add({cluster, account, select});
        if (state.PreferredServerId == cluster->Id) _selectedCluster = cluster;
    }
    IsClustersInfoLoading.Set(false);
    Servers->Set(items);
    // Some worlds are only for players of one language, so the list can contain worlds that the player can't enter.
    auto availableServers = List<Ref<GameCluster>>::New();
    for (int32_t i = 0; i < Servers->Count(); ++i)
        if ((*Servers)[i]->ServerAvailableForUser) availableServers.Add((*Servers)[i]->Server());
    Select(availableServers.Count() == 1 ? availableServers[0] : _selectedCluster);
}

/// Shows why the game worlds couldn't be loaded. The popup is useless without them, so it is cancelled when the player
/// closes the message.
void ServerSelectionPopupContext::OnFailed(const Ref<GetClustersInfoCmd>& cmd) {
    const auto& errors = AppModel::Errors();
    GlobalEventHttpCmdError error;
    error.Tag = cmd->Tag();
    error.FaultDto = cmd->FaultDto;
    error.Message = errors.GetMessage(*cmd->FaultDto, ErrorSource::Auth);
    error.NativePopup = errors.NeedNativePopup(*cmd->FaultDto, ErrorSource::Auth);
    error.Buttons = ErrorDialogResult::Ok;
    error.ResultProcessingAction = [self = Ref(this)](ErrorDialogResult) { self->OnCancel(); };
    StaticEvent::DispatchEnqueue(error);
}

void ServerSelectionPopupContext::Select(const Ref<GameCluster>& cluster) {
    _selectedCluster = cluster;
    for (int32_t i = 0; i < Servers->Count(); ++i)
        (*Servers)[i]->IsSelected.Set(cluster && (*Servers)[i]->Server() == cluster);
}

void ServerSelectionPopupContext::OnOk() {
    if (_selectedCluster)
        CurrentState()->OnClusterSelect.SafeInvoke(_selectedCluster);
    else
        AppViewModel::Dialogs()->OpenMessageBox(
            Localizer::SafeLocalize("forms-serverSelectionPopup-selectServerError"));
}

void ServerSelectionPopupContext::OnCancel() {
    const auto state = CurrentState();
    ClosePopup();
    if (state->OnCancel)
        state->OnCancel();
    else
        AppViewModel::Popups()->Open(PopupType::AuthorizationPopup);
}

void ServerSwitchingPopupContext::Set() {
    ServerInfo->Set(CurrentState()->Server, CurrentState()->Note);
    SignedInBy.Set(CurrentState()->SignedInBy);
    const auto account = AppModel::Auth().GetCurrent();
    IsGuest.Set(account && account->IsGuest());
}

void ServerSwitchingPopupContext::OnBind() {
    ClosePopup();
    AppViewModel::Popups()->Open(PopupType::OrvandiSignInPopup);
}

void ServerSwitchingPopupContext::Click() {
    Service<ILoginManager>()->RequestRestart(LoginParams::Cluster(CurrentState()->Server->Id));
    ClosePopup();
}

}
