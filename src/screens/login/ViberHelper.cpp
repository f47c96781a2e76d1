#include "screens/login/ViberHelper.h"

#include "core/AppModel.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/login/AccountRebinding.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/text/Localizer.h"
#include "session/messenger/ViberCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

static ViberManager& Viber() { return *AppModel::Social().Viber; }

void ViberHelper::SetUp() {
    // `ViberManager` restores the last sign-in when the game starts. Afterwards, the screens must update themselves.
    Viber().PerformAfterInit([event = LoggedInEvent] { event.Dispatch(); });
}

/// Returns the id of the Viber account that is connected to the game account. Null if there is none.
static String BoundId() {
    const auto user = AppModel::Auth().GetCurrent();
    return user && user->ViberCredentials ? user->ViberCredentials->UserId : String();
}

bool ViberHelper::IsAvailable() { return Viber().IsAvailableFeature(); }
bool ViberHelper::IsConnected() {
    const auto& account = Viber().AccountInfo();
    return account && !BoundId().IsNull() && BoundId() == account->Id;
}

static void ShowNotInstalled(const Action<>& onClosed = nullptr) {
    AppViewModel::Dialogs()->OpenMessageBox(Localizer::SafeLocalize("viber-error-notInstalled"), onClosed);
}

/// Signs in to Viber. If this fails, shows the error and calls `onError` after the player has closed the message.
void ViberHelper::Login(Action<> onSuccess, Action<> onError) {
    if (!Viber().IsInstalled()) return ShowNotInstalled(onError);
    Viber().Login(
        [=, self = Ref(this)](bool isOk, const String& message) {
            self->LoggedInEvent.Dispatch();  // raised after a failure too, so that the screens update themselves
            if (isOk) return onSuccess.SafeInvoke();
            if (String::IsNullOrEmpty(message)) return onError.SafeInvoke();
            AppViewModel::Dialogs()->OpenMessageBox(message, onError);
        },
        /*needLoadFriends=*/false);
}

/// Shows an error if the game account is already connected to another Viber account.
void ViberHelper::LoginAndConnect() {
    if (!Viber().IsInstalled()) return ShowNotInstalled();
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    Viber().Login(
        [self = Ref(this)](bool isOk, const String& message) {
            if (!isOk) return self->Finish(/*isConnected=*/false, message);
            const auto connectedId = BoundId();
            if (connectedId.IsNull()) return self->Connect();
            const bool isAlreadyConnected = connectedId == Viber().AccountInfo()->Id;
            if (isAlreadyConnected) return self->Finish(/*isConnected=*/true, nullptr);
            self->Finish(/*isConnected=*/false,
                         Localizer::SafeLocalize("forms-settings-profile-accountBoundToOtherViber"));
        },
        /*needLoadFriends=*/true);
}

/// Connects the Viber account to the game account. If the Viber account already belongs to another game account, asks
/// the player which of the two game accounts to keep.
void ViberHelper::Connect() {
    New<ConnectToViberCmd>(/*knownSocialId=*/nullptr, /*allowShowProfile=*/true)
        ->IfOk([self = Ref(this)](const Ref<ConnectToViberCmd>& cmd) {
            // Despite its name, `Error` is the other game account that the Viber account belongs to.
            const auto other = cmd->ResultDto ? cmd->ResultDto->Error : nullptr;
            if (!other)
                return self->Finish(/*isConnected=*/true,
                                    Localizer::SafeLocalize("forms-settings-profile-viberConnected"));
            AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
            self->LoggedInEvent.Dispatch();
            AccountRebinding{.Type = AccountType::Viber,
                             .UserId = other->UserId,
                             .HasGlobal = other->BoundToGlobalId,
                             .HasFacebook = other->BoundToFacebookId,
                             .HasViber = true}
                .Ask();
        })
        ->IfError([self = Ref(this)] { self->Finish(/*isConnected=*/false, nullptr); })
        ->Execute();
}

void ViberHelper::Finish(bool isConnected, const String& message) {
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
    LoggedInEvent.Dispatch();
    if (isConnected) Viber().ProcessInvites();
    if (!String::IsNullOrEmpty(message)) AppViewModel::Dialogs()->OpenMessageBox(message);
}

void ViberHelper::Logout() {
    Viber().Logout();
    LoggedInEvent.Dispatch();
}

bool ViberHelper::CanInvite(const ViberNote& friendNote) {
    const auto& next = friendNote.NextInvitationAvailable;
    return next == DateTime() || next < AppModel::ReadUser().Normalization().Time();
}

void ViberHelper::TryInviteFriend(const Ref<const ViberNote>& friendNote, const Action<>& invite) {
    if (CanInvite(*friendNote)) return invite();
    AppViewModel::Alerts()->Open(PopupType::ViberInvitationAlertPopup, New<ViberNote>(*friendNote));
}

}
