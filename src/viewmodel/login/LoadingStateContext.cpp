/*
 * Turns the stage events of the login into a status text and a segment of the loading bar. Each
 * event is looked up in a fixed table, which gives the text and both ends of the segment. The
 * handler captures this object, so the subscription made in `OnEnabled` must end in `OnDisabled`.
 * The version text takes no part in this.
 */
#include "viewmodel/login/LoadingStateContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/settings/BuildSettings.h"
#include "engine/device/Clipboard.h"
#include "services/settings/SettingsManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/resources/IBundleManager.h"

namespace vantrel {

VANTREL_TYPE(LoadingStateContext, Context,
    FIELD(ProgressStatus), FIELD(ProgressValue), FIELD(EndValue), FIELD(ProgressText),
    METHOD(OnCopyForSupport))

namespace {

struct Stage {
    GlobalEventGameLoadingProgress Id;
    const char* Text;
    float From;
    float To;
};

using enum GlobalEventGameLoadingProgress;
// Positions are fractions of the whole bar. Where `From` equals `To`, the bar stands still and
// only the text matters. `SignIn` and `Redirecting` share one segment, so changing between them
// keeps the bar's range.
constexpr Stage Stages[] = {
    {CheckCredentials, "globalApp-gameLoadingStatus-checkCredentials", 0.1f, 0.1f},
    {Authenticating, "globalApp-gameLoadingStatus-authentication", 0.1f, 0.2f},
    {Authenticated, "globalApp-gameLoadingStatus-authenticationOk", 0.2f, 0.2f},
    {BundlesLoading, "globalApp-gameLoadingStatus-bundlesLoading", 0.2f, 0.6f},
    {SignIn, "globalApp-gameLoadingStatus-signIn", 0.6f, 0.85f},
    {Redirecting, "globalApp-gameLoadingStatus-redirection", 0.6f, 0.85f},
    {ModelStarting, "globalApp-gameLoadingStatus-dataLoading", 0.85f, 0.9f},
    {ModelStarted, "globalApp-gameLoadingStatus-singInOk", 0.9f, 0.9f},
    {DelayedBundlesLoading, "globalApp-gameLoadingStatus-singInOk", 0.9f, 0.95f},
    {MainSceneLoading, "globalApp-gameLoadingStatus-mainSceneLoading", 0.95f, 0.98f},
    {SectorSceneLoading, "globalApp-gameLoadingStatus-mainSceneLoading", 0.98f, 0.98f},
};
// Stands in for a stage that the table lacks. Its `Id` is never read, and its zeros put the bar
// back at the start.
constexpr Stage Other = {CheckCredentials, "globalApp-gameLoadingStatus-loading", 0, 0};

}

void LoadingStateContext::OnEnabled() {
    ProgressStatus.SetLocalizedValue("globalApp-gameLoadingStatus-initialize");
    ProgressText.SetFormat("v.{0}", BuildSettingsConfig::BundleVersion());
    _subscriber.SubscribeSync<GlobalEventGameLoadingProgress>(
        "GameLoadingStatusNotifier", [this](const GlobalEventGameLoadingProgress& stage) { HandleStatus(stage); });
}

/// Shows the name of the current stage of the login. During this stage, the loading bar moves from `ProgressValue` to
/// `EndValue`.
void LoadingStateContext::HandleStatus(GlobalEventGameLoadingProgress id) {
    const auto* found = std::find_if(std::begin(Stages), std::end(Stages), [id](const Stage& s) { return s.Id == id; });
    const auto& stage = found == std::end(Stages) ? Other : *found;
    ProgressStatus.SetLocalizedValue(stage.Text);
    ProgressValue.Set(stage.From);
    // During a download, the bar moves only as far as the content is loaded. The progress of other stages is unknown,
    // so the bar moves towards their end.
    const bool loadsBundles = id == BundlesLoading || id == DelayedBundlesLoading;
    const float progress = loadsBundles ? AppViewModel::Bundles()->Progress() : 1;
    // If half of `BundlesLoading` is done, this gives 0.2 + (0.6 - 0.2) * 0.5 = 0.4. It is
    // computed once per event, so the end moves during a download only when the stage is sent
    // again.
    EndValue.Set(stage.From + (stage.To - stage.From) * progress);
}

void LoadingStateContext::OnCopyForSupport() {
    Clipboard::SetText(AppModel::Settings().ToUserInfoString());
    // Replaces the version until the context is enabled again.
    ProgressText.SetLocalizedValue("common-copiedToClipboard");
}

}
