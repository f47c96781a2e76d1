#include "session/messenger/ViberManager.h"

#include <optional>

#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "model/settings/FeatureSettings.h"
#include "services/accounts/AccountStore.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"
#include "session/messenger/ViberCommands.h"
#include "session/messenger/ViberConfig.h"
#include "session/messenger/ViberPlugin.h"
#include "session/social/GetUsersCommands.h"

namespace vantrel {

namespace {

constinit Logger Log("ViberManager");

constexpr char IsViberUserKey[] = "ViberManager.IsViberUseyKey";
constexpr char IsAvailableFeatureKey[] = "ViberManager.IsAvailableFeatureKey";
constexpr char UserKey[] = "ViberManager.UserDatKey";

bool GetFlag(const char* key) { return AppModel::Settings().Local.GetInt(key) == 1; }

void SetFlag(const char* key, bool value) {
    auto& local = AppModel::Settings().Local;
    local.SetInt(key, value);
    local.Save();
}

}

ViberManager::ViberManager() noexcept = default;
ViberManager::~ViberManager() = default;

bool ViberManager::IsViberEnabled() { return ViberConfig::Instance()->IsEnabled; }
bool ViberManager::IsInstalled() const { return IsViberEnabled() && Service<ViberPlugin>()->IsInstalled(); }
bool ViberManager::IsAvailableFeature() const { return IsViberEnabled() && GetFlag(IsAvailableFeatureKey); }
bool ViberManager::IsViberUser() const { return GetFlag(IsViberUserKey); }

void ViberManager::SetConfig(bool isViberUser, bool enabled) {
    SetFlag(IsViberUserKey, isViberUser);
    SetFlag(IsAvailableFeatureKey, enabled);
}

void ViberManager::SetConfig() {
    const auto features = Features();
    SetFlag(IsAvailableFeatureKey, features && features->ViberLoginEnabled);
}

/// Uses the token that is stored on the device. If Viber doesn't accept it any more, nobody is logged in.
void ViberManager::Init() {
    std::optional<String> token;
    Guarded(Log, "The account can't be read", [&] {
        token = IsViberEnabled() ? AccountStore::GetText(UserKey) : String();
    });
    if (!token) return OnInitialized();  // the account may be readable next time, so don't delete it
    if (String::IsNullOrEmpty(*token)) {
        ClearUser();
        return OnInitialized();
    }
    LoadProfile(*token, [held = Ref(this)](bool isOk) {
        if (!isOk) held->ClearUser();
        held->OnInitialized();
    });
}

void ViberManager::OnInitialized() {
    _isInitialized = true;
    Log.Info("Successfully inited");
    std::exchange(_initCallbacks, nullptr).SafeInvoke();
}

void ViberManager::PerformAfterInit(const Action<>& action) {
    if (_isInitialized)
        action.SafeInvoke();
    else
        _initCallbacks += action;
}

/// Lets the player log in to Viber. Then loads the player's profile and, if `needLoadFriends` is true, the address
/// book. `callback` receives the success and a message for the player, which can be null.
void ViberManager::Login(const LoginCallback& callback, bool needLoadFriends) {
    if (!IsInstalled()) return callback.SafeInvoke(false, Localizer::SafeLocalize("viber-error-noAvailable"));
    Service<ViberPlugin>()->Login(ViberPermissions::All, [=, held = Ref(this)](const String& token) {
        const auto fail = [callback] { callback.SafeInvoke(false, Localizer::SafeLocalize("viber-error-loginError")); };
        // The token comes from a link of Viber, which can contain the word "null" instead.
        const bool hasToken = !String::IsNullOrEmpty(token) && token != "null";
        if (!hasToken) {
            Log.Error("ViberPlugin.Login. Token is null");
            return fail();
        }
        held->LoadProfile(token, [=](bool isOk) {
            if (!isOk) return fail();
            // If this fails, the player must log in again after the next start of the game.
            Guarded(Log, "Failed to store the login", [&] { AccountStore::SetText(UserKey, token); });
            if (!needLoadFriends) return callback.SafeInvoke(true, nullptr);
            New<GetViberUsersCmd>()
                ->IfOk([callback] { callback.SafeInvoke(true, nullptr); })
                ->IfError([callback] { callback.SafeInvoke(false, nullptr); })
                ->Execute();
        });
    });
}

/// Loads the profile of the player that the token belongs to, and marks this player as logged in. Calls `done` with
/// false if this fails.
void ViberManager::LoadProfile(const String& token, const Action<bool>& done) {
    New<GetViberProfileCmd>(token)
        ->IfOk([=, held = Ref(this)](const Ref<GetViberProfileCmd>& cmd) {
            const auto profile = cmd->Response()->Output();
            if (String::IsNullOrEmpty(profile->Id)) {
                Log.Error("Empty viber id");
                return done(false);
            }
            auto info = New<ViberAccountInfo>();
            info->Id = profile->Id;
            info->Name = profile->Name;
            info->PhotoId = profile->Photo;
            held->SetUser(token, info);
            done(true);
        })
        ->IfError([done] { done(false); })
        ->Execute();
}

/// Stores which player is logged in to Viber. `info` is null after the logout.
void ViberManager::SetUser(const String& token, const Ref<ViberAccountInfo>& info) {
    _accessToken = token;
    _accountInfo = info;
    // Other threads need the credentials too, so store them in an object of their own, which is replaced atomically.
    Ref<ViberCredentials> credentials;
    if (info) {
        credentials = New<ViberCredentials>();
        credentials->UserId = info->Id;
        credentials->AccessToken = token;
    }
    _credentials.Store(credentials);
}

void ViberManager::ClearUser() {
    SetUser(nullptr, nullptr);
    if (AppModel::Settings().Local.IsExist(UserKey)) AccountStore::Delete(UserKey);
}

void ViberManager::Logout() {
    if (!IsLoggedIn()) return;
    ClearUser();
    Log.Info("Viber logout");
}

void ViberManager::LoadFriends() {
    if (!IsLoggedIn()) return;
    New<GetViberUsersCmd>()->IfOk([held = Ref(this)] { held->ProcessInvites(); })->Execute();
}

/// Loads the invitations that the player has received through Viber. `Invites` is empty until they have arrived.
void ViberManager::ProcessInvites() {
    if (!IsLoggedIn()) return;
    Invites = List<ViralityInvite>::New();
    New<GetViberInvitationsCmd>(_accountInfo->Id)
        ->IfOk([held = Ref(this)](const Ref<GetViberInvitationsCmd>& cmd) {
            const auto output = cmd->Response()->Output();
            if (!output || !output->Invitations) return;
            held->Invites = output->Invitations.Select([](const auto& invitation) {
                return ViralityInvite{.ToCluster = invitation->ClusterId, .FromViberId = invitation->InviterViberId};
            });
        })
        ->Execute();
}

}
