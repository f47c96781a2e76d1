#include "screens/login/FacebookHelper.h"

#include "core/AppModel.h"
#include "model/analytics/AdvertisingManager.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "screens/login/AccountRebinding.h"
#include "services/text/Localizer.h"
#include "session/social/FacebookCommands.h"
#include "session/social/FacebookFriendsCommands.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

bool FacebookHelper::CanUse() { return AppModel::Social().Facebook->IsInitialized(); }
bool FacebookHelper::IsConnected() { return AppModel::Social().Facebook->IsConnected(); }
void FacebookHelper::Logout() { New<FacebookLogoutCmd>()->Execute(); }

void FacebookHelper::Login(Action<> onSuccess, Action<> onError) {
    using Permissions = FacebookPermissionStrings;
    New<FacebookLoginCmd>(List<String>{Permissions::Info, Permissions::Friends, Permissions::Email})
        ->IfOk([onSuccess] {
            AppModel::Advertising().Report(EAdvertisingEvent::FacebookLogin);
            onSuccess.SafeInvoke();
        })
        ->IfError([onError](const Ref<FacebookLoginCmd>& cmd) {
            // An empty result means that the player has cancelled.
            if (String::IsNullOrEmpty(cmd->ResultDto)) return onError.SafeInvoke();
            AppViewModel::Dialogs()->OpenMessageBox(cmd->ResultDto, onError);
        })
        ->Execute();
}

/// Called after an attempt to connect a Facebook account to the game account. Unblocks the screen and shows `message`
/// if it isn't empty. If the accounts are connected, also updates the player's Facebook data.
static void FinishConnecting(bool isConnected, const String& message) {
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
    if (!String::IsNullOrEmpty(message)) AppViewModel::Dialogs()->OpenMessageBox(message);
    if (!isConnected) return;
    New<UpdateFacebookAccountCmd>()->Execute();
    AppModel::Advertising().Report(EAdvertisingEvent::FacebookLogin);
}

/// Called if the Facebook account couldn't be connected to the game account. If the Facebook account already belongs to
/// another game account (`NeedsToRebound`), asks the player which of the two game accounts to keep. Otherwise shows the
/// reason, if it is known.
static void OnConnectingFailed(const LoginAndConnectFacebookCmd& cmd) {
    using Result = LoginAndConnectFacebookCmd::ResultType;
    String message;
    if (cmd.Result == Result::AlreadyBoundToAnotherId)  // the game account already has another Facebook account
        message = Localizer::SafeLocalize("forms-settings-profile-accountBoundToOtherFacebook");
    else if (cmd.Result == Result::CancelledRequest)
        message = cmd.Message;
    FinishConnecting(/*isConnected=*/false, message);
    const auto& other = cmd.OtherAccount;
    if (cmd.Result == Result::NeedsToRebound && other)
        AccountRebinding{.Type = AccountType::Facebook,
                         .UserId = other->UserId,
                         .HasGlobal = other->BoundToGlobalId,
                         .HasFacebook = true,
                         .HasViber = other->BoundToViber}
            .Ask();
}

/// If the Facebook account already belongs to another game account, asks the player which game account to keep.
void FacebookHelper::LoginAndConnect() {
    using Result = LoginAndConnectFacebookCmd::ResultType;
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    New<LoginAndConnectFacebookCmd>()
        ->IfOk([](const Ref<LoginAndConnectFacebookCmd>& cmd) {
            const bool isNew = cmd->Result != Result::AlreadyBoundToThisId;
            FinishConnecting(/*isConnected=*/true,
                             isNew ? Localizer::SafeLocalize("forms-settings-profile-facebookConnected") : String());
        })
        ->IfError([](const Ref<LoginAndConnectFacebookCmd>& cmd) { OnConnectingFailed(*cmd); })
        ->Execute();
}

/// Opens Facebook's question whether the game may read the player's list of friends. If the player agrees, loads the
/// list and closes the form that has asked for it.
static void AskForFriends() {
    New<RequestFacebookAdditionalPermissionsCmd>(List<String>{FacebookPermissionStrings::Friends})
        ->IfOk([] {
            if (!AppModel::Social().Facebook->HasPermission(FacebookPermissionStrings::Friends)) return;
            New<UpdateFacebookFriendsCmd>()->Execute();
            AppViewModel::Forms()->Close();
        })
        ->IfError([] {
            AppViewModel::Dialogs()->OpenMessageBox(Localizer::SafeLocalize("common-facebook-permissionNotGranted"));
        })
        ->Execute();
}

/// Doesn't ask if the question is already open.
bool FacebookHelper::CheckFacebookPermissions(const Action<>& onClosed) {
    if (!IsConnected()) {
        AppViewModel::Dialogs()->OpenMessageBox(Localizer::SafeLocalize("common-facebook-notLoggedIn"), onClosed);
        return false;
    }
    if (AppModel::Social().Facebook->HasPermission(FacebookPermissionStrings::Friends)) return true;
    if (!_mayAskForPermission) return false;
    _mayAskForPermission = false;
    const auto finish = [self = Ref(this), onClosed] {
        onClosed.SafeInvoke();
        self->_mayAskForPermission = true;
    };
    const auto askForFriends = [finish] {
        finish();
        AskForFriends();
    };
    Ask(Localizer::SafeLocalize("common-facebook-notEnoughPermissions"), askForFriends, /*onNo=*/finish,
        /*onClosed=*/finish);
    return false;
}

}
