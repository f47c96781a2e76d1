#include "screens/settings/ServerContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/NoteCommands.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "services/login/AuthCommands.h"
#include "services/login/AuthManager.h"
#include "services/login/DeviceAuthState.h"
#include "services/login/LoginParams.h"
#include "services/settings/GameCluster.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(ServerInfoContext, SimpleContext, "Assets.Mobile.ViewModel.Settings.ServerInfoContext", FIELD(ServerIcon),
             FIELD(ServerName), FIELD(ServerLocalName), FIELD(ServerPopulation), FIELD(IsUserExist), FIELD(User),
             METHOD(OpenSettings))
VANTREL_TYPE(ServerSelectionItemContext, SimpleContext, "Assets.Mobile.ViewModel.Settings.ServerSelectionItemContext",
             FIELD(ServerInfo), FIELD(IsCurrentServer), FIELD(ButtonText), FIELD(ServerAvailableForUser),
             METHOD(SwithToServer))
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
    _clusterId = params.Server->Id;
    ServerInfo->Set(params.Server, params.Note);
    IsCurrentServer.Set(AppModel::Auth().GetCurrentClusterId() == _clusterId);
    ButtonText.SetLocalizedValue(IsCurrentServer ? "forms-settings-serverSelection-button-currentServer"
                                                 : "forms-settings-serverSelection-button-switchToServer");
    ServerAvailableForUser.Set(IsCurrentServer || AppModel::Auth().GetDeviceUser(_clusterId) ||
                               IsForLanguageOfPlayer(*params.Server));
}

void ServerSelectionItemContext::SwithToServer() {
    if (IsCurrentServer || !ServerAvailableForUser) return;
    AppViewModel::Dialogs()->OpenMessageBox(
        Localizer::Instance()->Localize("forms-settings-serverSelection-confirmation", ServerInfo->ServerName.Value()),
        DialogResult::Ok | DialogResult::Cancel, [id = _clusterId](DialogResult answer) {
            if (answer == DialogResult::Ok)
                AppViewModelOf<ILoginManager>::Impl()->RequestRestart(LoginParams::Cluster(id));
        });
}

void ServerSelectionSettingsContext::OnEnabled() {
    IsLoading.Set(true);
    New<GetClustersInfoCmd>(true)->IfFinished({this, &ServerSelectionSettingsContext::OnClustersLoaded})->Execute();
}

void ServerSelectionSettingsContext::OnClustersLoaded() {
    IsLoading.Set(false);
    Fill(nullptr);
    if (const auto ids = AppModel::Auth().GetUserIdsByClusters())
        New<UserGetNotesFromClustersCmd>(ids)
            ->DisableErrorPopup()
            ->IfOk({this, &ServerSelectionSettingsContext::OnNotesLoaded})
            ->Execute();
}

void ServerSelectionSettingsContext::OnNotesLoaded(const Ref<UserGetNotesFromClustersCmd>& cmd) {
    Fill(cmd->ResultDto);
}

void ServerSelectionSettingsContext::Fill(const Dictionary<int32_t, List<Ref<UserNote>>>& notesByCluster) {
    const auto clusters = AppModel::Auth().GetClusters();
    if (!clusters) return;
    const auto current = AppModel::Auth().GetCurrentClusterId();
    ServersList->Set(clusters.OrderBy(&GameCluster::Id).Select([&](const Ref<GameCluster>& cluster) {
        if (cluster->Id == current)
            return ServerSelectionItemContext::Params{cluster, AppModel::UserNotes()[AppModel::UserId()]};
        const auto notes = notesByCluster ? notesByCluster.GetValueOrDefault(cluster->Id) : nullptr;
        return ServerSelectionItemContext::Params{cluster, notes ? notes.FirstOrDefault() : nullptr};
    }));
}

}
