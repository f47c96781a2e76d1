/*
 * Fills the flags for a screen's two recommending buttons when the context is enabled, and handles
 * the taps on them. Feature settings take part in both flags, and the screen's `_form` is passed
 * as a number to the window check and to analytics.
 */
#include "screens/profile/ViralitySharingContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/config/BuildingTypeId.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "platform/virality/ViralityWrapper.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/login/FacebookHelper.h"
#include "screens/notifications/ClipboardManager.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(ViralitySharingContext, Context,
    FIELD(IsSharingEnabled), FIELD(IsFacebookInviteEnabled), METHOD(OnShareClick), METHOD(OnFacebookInviteClick))

void ViralitySharingContext::OnEnabled() {
    const auto features = Features();
    IsSharingEnabled.Set(!String::IsNullOrEmpty(features->Share->Link()) &&
                         features->Share->IsWindowEnabled(static_cast<int32_t>(_form)));
    IsFacebookInviteEnabled.Set(FacebookHelper::CanUse() && features->FacebookInvitationsEnabled);
}

/// Shares a link to the game. If the device can't share, copies the link to the clipboard.
void ViralitySharingContext::OnShareClick() {
    const auto link = Features()->Share->Link();
    // The link is read anew at the tap, so the check from `OnEnabled` is repeated here: an empty
    // link is neither shared, copied nor logged.
    if (String::IsNullOrEmpty(link)) return;
    const auto text = Localized("common-virality-shareText");
    if (ViralityWrapper::CanShare())
        Service<ViralityWrapper>()->ShareLink(text, link);
    else
        ClipboardManager::CopyToClipboard(Format("{0} {1}", text, link), Localized("common-copiedToClipboard"));
    // Runs after either branch, so copying to the clipboard is logged as sharing too.
    AppModel::Analytics().LogViralitySharing(static_cast<int32_t>(_form), /*buttonClicked=*/true, nullptr,
                                             std::nullopt);
}

// Sends no invitation itself, but requests the logistics centre's form with the tab `ViralityInfo`
// selected.
void ViralitySharingContext::OnFacebookInviteClick() {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdLogisticsCenter,
                                       New<ViralityState>(ViralityTab::ViralityInfo));
}

}
