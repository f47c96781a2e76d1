#include "screens/notifications/ClipboardManager.h"

#include "base/text/Utf16.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "engine/device/Clipboard.h"
#include "screens/notifications/TopNotificationPopupContext.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("ClipboardManager");

/// Copies a text to the clipboard and tells the player so.
void ClipboardManager::CopyToClipboard(const String& text, const String& alertMessage) {
    if (AndroidCallsHelper("android.app.Activity").Exists()) {
        AndroidCallsHelper::CallMethodFromActivity("CopyLink", {Value::Of(text), Value::Of(alertMessage)});
    } else {
        Clipboard::SetText(text);
        AppViewModel::Notifications()->Open(
            PopupType::TopNotificationPopup,
            New<TopNotificationState>(NotificationBanner{.Text = alertMessage, .Picture = "Pictures/Places/Copy"},
                                      nullptr));
    }
    // Logs are sent with crash reports, and the copied text may be a private message.
    Log.InfoFormat("Copied to clipboard: {0} characters", Utf16::Length(text.ViewOrEmpty()));
}

}
