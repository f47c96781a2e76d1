#include "session/social/FacebookCommands.h"

#include "base/Register.h"
#include "platform/social/FacebookTrackingManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/UserSocialData.h"
#include "services/game/GameCmd.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"
#include "session/login/SignInCommands.h"
#include "session/social/FacebookAccountInfo.h"
#include "session/social/FacebookAnswer.h"
#include "session/social/FacebookFriendsCommands.h"

namespace vantrel {

VANTREL_TYPE(ConnectFbAccountError, Object,
    FIELD(UserId, "i"),
    FIELD(BoundToGlobalId, "e"),
    FIELD(BoundToViber, "v"),
    FIELD(Code, "c"))
VANTREL_TYPE(FbAccountReconnectDto, Object,
    FIELD(KnownUserId, "k"))
VANTREL_TYPE(ConnectFacebookInput, Object,
    FIELD(ReconnectData, "r"),
    FIELD(AllowShowProfile, "p"))
VANTREL_TYPE(ConnectFacebookOutput, Object,
    FIELD(Error, "e"))

static constinit Logger Log("FacebookManager");

bool CheckAnswer(const char* action, const String& error, const String& answer) {
    if (!String::IsNullOrEmpty(error)) {
        Log.WarnFormat("Action [{0}] error: [{1}]", action, error);
        return false;
    }
    Log.InfoFormat(String::IsNullOrEmpty(answer) ? "Action [{0}] finished with empty response"
                                                 : "Action [{0}] successful",
                   action);
    return true;
}

/// Initialises the Facebook SDK. The SDK remembers earlier logins, so the player may be logged in at once. Fails if the
/// SDK was already initialised.
void InitFacebookCmd::Execute() {
    if (!Begin(!FacebookPlugin()->Sdk().IsInitialized())) return;
    Log.Info("Call init");
    const auto onInit = [held = Ref(this)] {
        const bool isLoggedIn = FacebookPlugin()->Sdk().IsLoggedIn();
        Facebook().SetLoginState(isLoggedIn);
        Log.InfoFormat("Successfully inited [LoggedIn={0}]", isLoggedIn);
        Facebook().SetIsInitialized();
        held->End(/*isOk=*/true);
    };
    if (!TryCall(Log, "Failed to init", ResultDto, [&](auto& plugin) { plugin.Init(onInit); })) End(/*isOk=*/false);
}

void ActivateFacebookCmd::Execute() {
    Facebook().PerformAfterInit([held = Ref(this)] {
        held->Begin();
        Log.Info("Call activate app");
        held->End(TryCall(Log, "Failed to activate app", held->ResultDto,
                          [](auto& plugin) { plugin.Sdk().ActivateApp(); }));
    });
}

/// Opens Facebook's login. There the player also decides whether the game gets the requested permissions, such as
/// reading the list of friends.
void FacebookLoginCmd::Execute() {
    if (!Begin(FacebookPlugin()->Sdk().IsInitialized())) return;
    Log.InfoFormat("Call login with scope: [{0}]", String::Join(",", _permissions));
    const auto onAnswer = [held = Ref(this)](const FbLoginResult& result) {
        held->ResultDto = result.Error;
        const auto& sdk = FacebookPlugin()->Sdk();
        bool isOk = false;
        if (!result.Error.IsNull()) {
            Log.WarnFormat("Login failed: [Error={0}]", result.Error);
        } else if (!sdk.IsLoggedIn()) {
            Log.Info("Isn't logged in");
        } else if (result.Cancelled) {
            // The player has cancelled this login, but is still logged in from before. So don't change the login state.
            Log.Info("Login canceled by user");
            return held->End(/*isOk=*/false);
        } else {
            Log.InfoFormat("Login success: [UserId={0}]", sdk.UserId());
            isOk = true;
        }
        Facebook().SetLoginState(isOk);
        held->End(isOk);
    };
    if (!TryCall(Log, "Failed to login", ResultDto,
                 [&](auto& plugin) { plugin.Sdk().LogIn(_permissions, _publishPermissions, onAnswer); }))
        End(/*isOk=*/false);
}

void FacebookLogoutCmd::Execute() {
    if (!Begin(FacebookPlugin()->Sdk().IsLoggedIn())) return;
    Log.Info("Call logout");
    const bool isOk = TryCall(Log, "Failed to logout", ResultDto, [](auto& plugin) { plugin.Sdk().LogOut(); });
    Facebook().Clear();
    Facebook().SetLoginState(false);
    End(isOk);
}

/// Asks the player for permission to publish posts. Facebook combines this question with a login. If the login
/// succeeds, the game assumes that the player has given the permission.
void FacebookShareLoginCmd::Execute() {
    Begin();
    New<FacebookLoginCmd>(_permissions, /*publishPermissions=*/true)
        ->IfOk([held = Ref(this)] {
            if (const auto permissions = Facebook().Permissions()) permissions->Append(held->_permissions);
            held->End(/*isOk=*/true);
        })
        ->IfError([held = Ref(this)](const Ref<FacebookLoginCmd>& cmd) {
            held->ResultDto = cmd->ResultDto;
            held->End(/*isOk=*/false);
        })
        ->Execute();
}

/// Links the player's game account to the player's Facebook account. A Facebook account can only be linked to one game
/// account. To move the link from another game account, pass the id of that account as `knownSocialId`. Otherwise pass
/// null.
ConnectFacebookCmd::ConnectFacebookCmd(const String& knownSocialId, bool allowShowProfile)
    : BaseAuthExtCmd("ConnnectToFacebookEx", /*allowErrorPopup=*/true), _credentials(Facebook().CreateCredentials()) {
    Input = New<ConnectFacebookInput>();
    Input->AllowShowProfile = allowShowProfile;
    if (const auto known = AuthManager::TryGetSocialId(knownSocialId)) {
        Input->ReconnectData = New<FbAccountReconnectDto>();
        Input->ReconnectData->KnownUserId = *known;
    }
}

/// Adds the player's Facebook credentials to the request. Other commands get the credentials from `FacebookManager`,
/// which returns null while the accounts are being linked for the first time. So this command has stored the
/// credentials when it was created.
void ConnectFacebookCmd::OnSending(AuthRequestDto& dto) { dto.CurrentLoggedFbUser = _credentials; }

void ConnectFacebookCmd::OnOk() {
    if (ResultDto && ResultDto->Error) return;
    FacebookTrackingManager::LogCompleteRegistration("fb");
    ChangeSocialData([this](UserSocialData& data) {
        if (_credentials) data.FacebookId = _credentials->UserId;
        if (Input->ReconnectData) data.IncognitoMode = !Input->AllowShowProfile;
    });
}

/// Lets the player log in to Facebook. Then links the Facebook account to the player's account in the game.
void LoginAndConnectFacebookCmd::Execute() {
    Begin();
    New<FacebookLoginCmd>(List<String>{FacebookPermissionStrings::Info, FacebookPermissionStrings::Friends,
                                       FacebookPermissionStrings::Email})
        ->IfOk([held = Ref(this)] { held->OnLoggedIn(); })
        ->IfError([held = Ref(this)](const Ref<FacebookLoginCmd>& cmd) {
            held->Message = cmd->ResultDto;
            held->FinishWith(ResultType::CancelledRequest, /*isLoggedIn=*/false, /*isOk=*/false);
        })
        ->Execute();
}

/// Called after the login to Facebook. If the player's account in the game isn't linked (`Bound`) to Facebook yet,
/// links it now. If it is linked to another Facebook account, fails with a message for the player. The player then
/// counts as logged out of Facebook, so later requests don't contain the credentials of the wrong Facebook account.
void LoginAndConnectFacebookCmd::OnLoggedIn() {
    const auto user = AppModel::Auth().GetCurrent();
    const auto linkedFacebookId = user && user->FacebookCredentials ? user->FacebookCredentials->UserId : String();
    if (String::IsNullOrEmpty(linkedFacebookId)) return Connect();
    if (linkedFacebookId == Facebook().UserId())
        return FinishWith(ResultType::AlreadyBoundToThisId, /*isLoggedIn=*/true, /*isOk=*/true);
    Message = Localizer::SafeLocalize("forms-settings-profile-accountBoundToOtherFacebook");
    FinishWith(ResultType::AlreadyBoundToAnotherId, /*isLoggedIn=*/false, /*isOk=*/false);
}

/// Links the Facebook account to the player's account in the game. If the Facebook account is already linked to another
/// account of the game, the result is `NeedsToRebound`. A screen can then ask the player whether to move the link.
void LoginAndConnectFacebookCmd::Connect() {
    // After SetLoginState(false), other requests don't contain the Facebook credentials until the accounts are linked.
    // But `ConnectFacebookCmd` needs the credentials. It stores them when it is created, so create it first.
    const auto cmd = New<ConnectFacebookCmd>(/*knownSocialId=*/nullptr, /*allowShowProfile=*/true);
    Facebook().SetLoginState(false);
    cmd->IfOk([held = Ref(this)](const Ref<ConnectFacebookCmd>& cmd) {
           if (cmd->ResultDto) held->OtherAccount = cmd->ResultDto->Error;
           const bool isLinked = !held->OtherAccount;
           held->FinishWith(isLinked ? ResultType::SuccessBound : ResultType::NeedsToRebound, /*isLoggedIn=*/true,
                            /*isOk=*/isLinked);
       })
        ->IfError(
            [held = Ref(this)] { held->FinishWith(ResultType::ConnectionError, /*isLoggedIn=*/false, /*isOk=*/false); })
        ->Execute();
}

void LoginAndConnectFacebookCmd::FinishWith(ResultType result, bool isLoggedIn, bool isOk) {
    Facebook().SetLoginState(isLoggedIn);
    Result = result;
    End(isOk);
}

/// Loads the player's profile from Facebook. Fails if the player isn't logged in.
void LoadFacebookAccountInfoCmd::Execute() {
    if (!Begin(FacebookPlugin()->Sdk().IsLoggedIn())) return;
    Log.Info("Call LoadUserInfo");
    const auto onAnswer = [held = Ref(this)](const FbGraphResult& result) {
        Ref<FacebookAccountInfo> info;
        TryRead<FacebookAccountInfo>(result, "LoadAccountInfo", info);
        if (info) Facebook().UpdateAccount(info);
        held->End(static_cast<bool>(info));
    };
    if (!TryCall(Log, "Failed to load FB account info", ResultDto,
                 [&](auto& plugin) { plugin.GetAccountInfo(onAnswer); }))
        End(/*isOk=*/false);
}

/// Loads the permissions that the player has given to the game. If Facebook returns an error or no list, the game keeps
/// the permissions that it already knows, and the command still succeeds.
void LoadFacebookPermissionsCmd::Execute() {
    if (!Begin(FacebookPlugin()->Sdk().IsInitialized())) return;
    Log.Info("Call LoadPermissions");
    const auto onAnswer = [held = Ref(this)](const FbGraphResult& result) {
        Ref<FacebookPermissions> permissions;
        TryRead<FacebookPermissions>(result, "LoadPermissions", permissions);
        Facebook().SetPermissions(permissions);
        held->ResultDto = result.Error.ViewOrEmpty();  // an empty text if there is no error
        held->End(/*isOk=*/true);
    };
    if (!TryCall(Log, "Failed to load permissions", ResultDto, [&](auto& plugin) { plugin.GetPermissions(onAnswer); }))
        End(/*isOk=*/false);
}

/// Asks the player for further permissions. Facebook combines this question with a login. Afterwards, loads the
/// permissions, because the player may refuse some. Fails at once if there are no permissions to ask for, or if the
/// Facebook SDK isn't ready.
void RequestFacebookAdditionalPermissionsCmd::Execute() {
    if (!Begin(_permissions && FacebookPlugin()->Sdk().IsInitialized())) return;
    Log.InfoFormat("Request additional permission: [{0}]", String::Join(",", _permissions));
    const auto onAnswer = [held = Ref(this)](const FbLoginResult& result) {
        held->ResultDto = result.Error;
        if (!result.Error.IsNull()) {
            Log.WarnFormat("Request permission finished with error: [{0}]", result.Error);
            return held->End(/*isOk=*/false);
        }
        Log.Info("Request permission finished without errors");
        held->EndWith(New<LoadFacebookPermissionsCmd>());  // this command then has the same result
    };
    if (!TryCall(Log, "Failed to request additional permission", ResultDto,
                 [&](auto& plugin) { plugin.Sdk().LogIn(_permissions, /*publish=*/false, onAnswer); }))
        End(/*isOk=*/false);
}

namespace {

class SetFacebookBusinessIdsCmd : public GameCmd<SetFacebookBusinessIdsCmd, String, Void> {
public:
    explicit SetFacebookBusinessIdsCmd(const String& businessIdsSerialized)
        : GameCmd("SetUserFacebookBusinessIds", businessIdsSerialized) {}
};

}

/// Facebook gives a player a different id in each application of a publisher. Loads all these ids and sends them to the
/// game server. Fails if the player isn't signed in to the game when Facebook responds.
void RequestFacebookBusinessIdsCmd::Execute() {
    Begin();
    const auto onAnswer = [held = Ref(this)](const FbGraphResult& result) {
        if (!CheckAnswer("RequestBusinessIds", result.Error, result.RawResult) || !AppModel::IsActive()) {
            held->ResultDto = result.Error;
            return held->End(/*isOk=*/false);
        }
        held->EndWith(New<SetFacebookBusinessIdsCmd>(result.RawResult));
    };
    if (!TryCall(Log, "Failed to RequestBusinessIds", ResultDto,
                 [&](auto& plugin) { plugin.GetAccountInfo(onAnswer, {"ids_for_business"}); }))
        End(/*isOk=*/false);
}

void UpdateFacebookAccountCmd::Execute() {
    Begin();
    New<LoadFacebookAccountInfoCmd>()
        ->IfOk([held = Ref(this)] { held->OnLoaded(); })
        ->IfError([held = Ref(this)] { held->End(/*isOk=*/false); })
        ->Execute();
}

/// Called when the Facebook profile is loaded. Starts the update of the friends, and doesn't wait for it. Then copies
/// the profile to the player's data in the game, and sends this data to the game server. Fails if the player's account
/// isn't linked to Facebook.
void UpdateFacebookAccountCmd::OnLoaded() {
    New<UpdateFacebookFriendsCmd>()->Execute();
    const auto& info = Facebook().AccountInfo();
    if (!Facebook().IsConnected() || !info) return End(/*isOk=*/false);
    ChangeSocialData([&](UserSocialData& data) {
        data.FullName = info->Name;
        data.PhotoUrl = info->Picture && info->Picture->Data ? info->Picture->Data->Url : String();
        data.Sex = info->Gender;
        data.ProfileUrl = info->LinkToProfile;
        data.FacebookEmail = info->Email;
    });
    Facebook().OnInfoUpdate.Enqueue();
    const auto user = AppModel::Settings().SocialUser();
    if (!AppModel::IsActive() || !user) return End(/*isOk=*/true);  // the next login sends the data
    EndWith(New<UpdateSocialDataCmd>(user->Data));
}

}
