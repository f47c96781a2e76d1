#include "screens/settings/ServerContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserGetNotesCmd.h"
#include "screens/forms/AccountStates.h"
#include "services/login/AuthCommands.h"
#include "services/login/AuthManager.h"
#include "services/login/DeviceAuthState.h"
#include "services/settings/GameCluster.h"
#include "services/settings/LanguageHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(ServerInfoContext, SimpleContext, "Assets.Mobile.ViewModel.Settings.ServerInfoContext", FIELD(ServerIcon),
             FIELD(ServerName), FIELD(ServerLocalName), FIELD(ServerPopulation), FIELD(IsUserExist), FIELD(User),
             METHOD(OpenSettings))
VANTREL_TYPE(ServerSelectionItemContext, SimpleContext, "Assets.Mobile.ViewModel.Settings.ServerSelectionItemContext",
             FIELD(ServerInfo), FIELD(IsSelected), FIELD(IsCurrentServer), FIELD(ButtonText),
             FIELD(ServerAvailableForUser), FIELD(IsInLoading), FIELD(IsLoadingFailed), METHOD(SwithToServer),
             METHOD(OnClick))
VANTREL_TYPE(ServerSelectionSettingsContext, RefreshableContext,
             "Assets.Mobile.ViewModel.Settings.ServerSelectionSettingsContext", FIELD(IsLoading), FIELD(ServersList))

void ServerInfoContext::Set() { Set(AppModel::Auth().GetCurrentCluster(), AppModel::UserNotes()[AppModel::UserId()]); }

void ServerInfoContext::Set(const Ref<GameCluster>& cluster, const Ref<const UserNote>& note) {
    if (!cluster || !cluster->Details) return;
    ServerIcon.Set(cluster->Id);
    ServerName.Set(cluster->Details->Name);
    ServerLocalName.Set(cluster->Details->Locale);
    ServerPopulation.Set(ClusterDetails::GetLocalizedPopulation(cluster->Details));
    IsUserExist.Set(note != nullptr);
    User->SetStatic(note, cluster->Id);
}

void ServerInfoContext::OpenSettings() {
    constexpr int32_t Options = 1, Servers = 1;
    AppViewModel::Forms()->Open(FormType::SettingsForm,
                                FormNavigation::ThenSubtab(FormNavigation::OpenTab(Options), Servers));
}

static bool IsForLanguageOfPlayer(const GameCluster& cluster) {
    const auto group = [](Language language) {
        return language == Language::Japanese2 ? Language::Japanese : language;
    };
    const auto own = group(AppModel::GetCurrentLanguage());
    const auto server = group(LanguageHelper::GetLanguage(cluster.Locale.ViewOrEmpty()));
    const auto isApart = [](Language language) {
        return language == Language::Korean || language == Language::Japanese;
    };
    return own == server || (!isApart(own) && !isApart(server));
}

void ServerSelectionItemContext::Set(const Params& params) {
    const bool isSame = params.Server == _params.Server && params.Account == _params.Account;
    _params = params;
    IsCurrentServer.Set(AppModel::Auth().GetCurrentClusterId() == params.Server->Id);
    ButtonText.SetLocalizedValue(IsCurrentServer ? "forms-settings-serverSelection-button-currentServer"
                                                 : "forms-settings-serverSelection-button-switchToServer");
    ServerAvailableForUser.Set(IsCurrentServer || params.Account || IsForLanguageOfPlayer(*params.Server));
    if (isSame) return;
    _note = nullptr;
    ServerInfo->Set(params.Server, nullptr);
    IsLoadingFailed.Set(false);
    if (params.Account && params.Account->Credentials) LoadNote();
}

void ServerSelectionItemContext::LoadNote() {
    const auto id = AuthManager::CreateSocialId(_params.Account->Credentials->Id);
    IsInLoading.Set(true);
    New<UserGetNotesCmd>(List<String>{id}, IsCurrentServer)
        ->SetCluster(_params.Server->Id)
        ->IgnoreSession()
        ->DisableErrorPopup()
        ->IfFinished([self = Ref(this), server = _params.Server](const Ref<UserGetNotesCmd>& cmd) {
            if (self->_params.Server == server) self->OnNoteLoaded(cmd);
        })
        ->Execute();
}

void ServerSelectionItemContext::OnNoteLoaded(const Ref<UserGetNotesCmd>& cmd) {
    const auto notes = cmd->Response()->FaultDto ? nullptr : cmd->Notes();
    _note = notes ? notes.FirstOrDefault() : nullptr;
    IsInLoading.Set(false);
    IsLoadingFailed.Set(!_note);
    ServerInfo->Set(_params.Server, _note);
}

void ServerSelectionItemContext::SwithToServer() {
    if (IsCurrentServer || !ServerAvailableForUser) return;
    const auto state = New<ServerSwitchingState>();
    state->Server = _params.Server;
    state->Note = _note;
    AppViewModel::Popups()->Open(PopupType::ServerSwitchingPopup, state);
}

void ServerSelectionItemContext::OnClick() {
    if (ServerAvailableForUser) _params.OnSelection.SafeInvoke(_params.Server);
}

void ServerSelectionSettingsContext::OnEnabled() {
    IsLoading.Set(true);
    New<GetClustersInfoCmd>(true)->IfFinished({this, &ServerSelectionSettingsContext::OnClustersLoaded})->Execute();
}

void ServerSelectionSettingsContext::OnClustersLoaded() {
    IsLoading.Set(false);
    const auto& auth = AppModel::Auth();
    const auto clusters = auth.GetClusters();
    if (!clusters) return;
    ServersList->Set(clusters.OrderBy(&GameCluster::Id).Select([&](const Ref<GameCluster>& cluster) {
        return ServerSelectionItemContext::Params{cluster, auth.GetDeviceUser(cluster->Id)};
    }));
}

}
