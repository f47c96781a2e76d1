#include "screens/settings/ServerContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserGetNotesCmd.h"
#include "screens/forms/AccountStates.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/ViberHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/settings/GameCluster.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "session/login/AuthCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookManager.h"
#include "session/social/FriendNotes.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(InvitationItemContext, Context, FIELD(Invitation))
VANTREL_TYPE(ServerInfoContext, Context,
    FIELD(ServerName), FIELD(ServerLocalName), FIELD(ServerPopulation), FIELD(IsUserExist), FIELD(User),
    FIELD(Invitations), METHOD(OpenSettings))
VANTREL_TYPE(ServerSelectionItemContext, Context,
    FIELD(ServerInfo), FIELD(IsSelected), FIELD(IsCurrentServer), FIELD(ButtonText), FIELD(ServerAvailableForUser),
    FIELD(IsInLoading), FIELD(IsLoadingFailed), FIELD(SignedInBy), METHOD(SwitchToServer), METHOD(OnClick))
VANTREL_TYPE(ServerSelectionSettingsContext, RefreshableContext, FIELD(IsLoading), FIELD(ServersList))

void ServerInfoContext::Set() { Set(AppModel::Auth().GetCurrentCluster(), AppModel::UserNotes()[AppModel::UserId()]); }

void ServerInfoContext::Set(const Ref<GameCluster>& cluster, const Ref<const UserNote>& note) {
    if (!cluster || !cluster->Details) return;
    ServerName.Set(cluster->Details->Name);
    ServerLocalName.Set(
        LanguageHelper::LocalizedName(LanguageHelper::GetLanguage(cluster->Details->Locale.ViewOrEmpty()))
            .ViewOrEmpty());
    ServerPopulation.Set(ClusterDetails::GetLocalizedPopulation(cluster->Details));
    IsUserExist.Set(note != nullptr);
    User->SetStatic(note, cluster->Id);
}

/// Returns the name of the friend who has sent the invitation, or "" if it is unknown.
static String GetInviterName(const ViralityInvite& invite) {
    const auto& social = AppModel::Social();
    const auto friends = invite.FromFacebookId ? social.Facebook->Friends() : nullptr;
    Ref<const FriendNote> inviter;
    if (friends)
        inviter = friends.FirstOrDefault([&](const auto& each) { return each->Id == *invite.FromFacebookId; });
    else if (!String::IsNullOrEmpty(invite.FromViberId))
        inviter = (*social.Viber->Notes)[invite.FromViberId];
    return inviter && !inviter->Name.IsNull() ? inviter->Name : String("");
}

void ServerInfoContext::SetInvitesList(std::optional<int32_t> clusterId) {
    auto texts = List<String>::New();
    const auto clusters = AppModel::Auth().GetClusters();
    const auto add = [&](const List<ViralityInvite>& invites) {
        if (!invites || !clusters) return;
        for (const auto& invite : invites) {
            if (clusterId && invite.ToCluster != *clusterId) continue;
            const auto cluster =
                clusters.FirstOrDefault([&](const auto& each) { return each->Id == invite.ToCluster; });
            const auto name = GetInviterName(invite);
            if (cluster && cluster->Details && name != "")
                texts.Add(Localized("forms-settings-serverSelection-currentServerControl-invitation-details",
                                    cluster->Details->Name, cluster->Details->Locale, name));
        }
    };
    if (FacebookHelper::IsConnected()) add(AppModel::Social().Facebook->Invites);
    if (ViberHelper::IsConnected()) add(AppModel::Social().Viber->Invites);
    Invitations->Set(texts);
}

void ServerInfoContext::OpenSettings() {
    constexpr int32_t Options = 1, Servers = 1;
    AppViewModel::Forms()->Open(FormType::SettingsForm,
                                FormNavigation::ThenSubtab(FormNavigation::OpenTab(Options), Servers));
}

static bool IsForLanguageOfPlayer(const GameCluster& cluster) {
    const auto own = LanguageHelper::Spoken(AppModel::GetCurrentLanguage());
    const auto server = LanguageHelper::Spoken(LanguageHelper::GetLanguage(cluster.Locale.ViewOrEmpty()));
    const auto isApart = [](Language language) {
        return language == Language::Korean || language == Language::Japanese;
    };
    return own == server || (!isApart(own) && !isApart(server));
}

/// Returns how the player signs in to the account, for example "E-mail, Facebook". Returns "" if `account` is null.
static String GetSignIns(const DeviceUser* account) {
    if (!account) return "";
    const auto text = [](const char* key) { return Localized(key); };
    auto names = List<String>::New();
    if (account->GlobalCredentials) names.Add(text("forms-settings-serverSelection-byEmail"));
    if (account->FacebookCredentials) names.Add("Facebook");
    if (account->AppleCredentials) names.Add("Apple");
    if (account->ViberCredentials && ViberHelper::IsAvailable()) names.Add("Viber");  // the server can turn it off
    return names.Count() > 0 ? String::Join(", ", names) : text("forms-settings-serverSelection-asGuest");
}

/// Shows a game world, which the code also calls server or cluster. If the player has an account there, also loads the
/// player's character.
void ServerSelectionItemContext::Set(const Params& params) {
    const bool isSame = params.Server == _params.Server && params.Account == _params.Account;
    _params = params;
    IsCurrentServer.Set(AppModel::Auth().GetCurrentClusterId() == params.Server->Id);
    ButtonText.SetLocalizedValue(IsCurrentServer ? "forms-settings-serverSelection-button-currentServer"
                                                 : "forms-settings-serverSelection-button-switchToServer");
    ServerInfo->SetInvitesList(params.Server->Id);
    SignedInBy.Set(GetSignIns(params.Account.Get()));
    // Korean and Japanese game worlds are only for players with this language, and these players can't choose other
    // worlds. An account in the game world or an invitation from a friend lifts this limit.
    ServerAvailableForUser.Set(IsCurrentServer || params.Account || ServerInfo->Invitations->Count() > 0 ||
                               IsForLanguageOfPlayer(*params.Server));
    const bool isLoaded = isSame && !IsLoadingFailed;
    if (isLoaded) return;
    _character = nullptr;
    ServerInfo->Set(params.Server, nullptr);
    IsLoadingFailed.Set(false);
    if (params.Account && params.Account->Credentials) LoadCharacter();
}

/// Loads the public data of the player's character in this game world. Ignores the answer if the card shows another
/// game world by then.
void ServerSelectionItemContext::LoadCharacter() {
    const auto id = AuthManager::CreateSocialId(_params.Account->Credentials->Id);
    IsInLoading.Set(true);
    // The cache `AppModel::UserNotes()` contains only players of the current game world. So add the answer to the cache
    // only if this card shows the current game world.
    New<UserGetNotesCmd>(List<String>{id}, /*updateNotes=*/IsCurrentServer)
        ->SetCluster(_params.Server->Id)
        ->IgnoreSession()
        ->DisableErrorPopup()
        ->IfFinished([self = Ref(this), server = _params.Server](const Ref<UserGetNotesCmd>& cmd) {
            if (self->_params.Server == server) self->OnCharacterLoaded(cmd);
        })
        ->Execute();
}

void ServerSelectionItemContext::OnCharacterLoaded(const Ref<UserGetNotesCmd>& cmd) {
    const auto characters = cmd->Response()->FaultDto ? nullptr : cmd->Notes();
    _character = characters ? characters.FirstOrDefault() : nullptr;
    IsInLoading.Set(false);
    IsLoadingFailed.Set(!_character);
    ServerInfo->Set(_params.Server, _character);
}

void ServerSelectionItemContext::SwitchToServer() {
    if (IsCurrentServer || !ServerAvailableForUser) return;
    const auto state = New<ServerSwitchingState>();
    state->Server = _params.Server;
    state->Note = _character;
    state->SignedInBy = SignedInBy;
    AppViewModel::Popups()->Open(state);
}

void ServerSelectionItemContext::OnClick() {
    if (ServerAvailableForUser) _params.OnSelection.SafeInvoke(_params.Server);
}

void ServerSelectionSettingsContext::OnEnabled() {
    IsLoading.Set(true);
    New<GetClustersInfoCmd>(/*allowErrorPopup=*/true)
        ->IfFinished({this, &ServerSelectionSettingsContext::OnClustersLoaded})
        ->Execute();
}

/// Lists the game worlds (clusters) with the player's accounts on this device.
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
