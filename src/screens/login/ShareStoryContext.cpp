#include "screens/login/ShareStoryContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/settings/FeatureSettings.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/Localizer.h"
#include "session/social/FacebookCommands.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

static constinit Logger Log("ShareStoryContext");

VANTREL_TYPE(ShareStoryContext, Context, FIELD(CanShare), METHOD(Share))

static void UnblockInput() { AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked); }

void ShareStoryContext::Set(const Ref<OgShareAction>& action) {
    _action = action;
    CanShare.Set(action && AppModel::Social().Facebook->IsLoggedIn() && Features()->FbSharingEnabled);
}

/// Publishes the story about the player's success on Facebook. If the game has no permission to publish, asks the
/// player for it first. The screen is blocked until Facebook has responded.
void ShareStoryContext::Share() {
    if (!CanShare) return;
    _action->Callback = &UnblockInput;  // called when Facebook has responded
    const auto share = _action->GetShareAction();
    const auto requiredPermissions = _action->RequiredPermissions();
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    const auto isGranted = [](const String& permission) {
        return AppModel::Social().Facebook->HasPermission(permission);
    };
    if (requiredPermissions.All(isGranted)) return share();
    New<FacebookShareLoginCmd>(requiredPermissions)
        ->IfOk(share)
        ->IfError([](const Ref<FacebookShareLoginCmd>& cmd) {
            UnblockInput();
            const bool hasPlayerCancelled = String::IsNullOrEmpty(cmd->ResultDto);
            if (hasPlayerCancelled) return;
            ShowMessage("fbShare-permissions-haveNotRequiredPermissions");
            Log.ErrorFormat("Receiving permission completed with error: {0}", cmd->ResultDto);
        })
        ->Execute();
}

/// Called when Facebook has responded. Shows a message that says whether the story was published. Shows nothing if the
/// player has cancelled.
void ShareStoryContext::OnShared(const FbGraphResult& result) {
    if (!result.Error.IsNull()) {
        Log.ErrorFormat("Sharing error: {0}", result.Error);
        ShowMessage("fbShare-unSuccessShare-text");
    } else if (!result.Cancelled) {
        AppModel::Analytics().LogEvent("facebookSharing", result.Action, nullptr, 0);
        ShowMessage("fbShare-successShare-text");
    }
}

}
