#include "screens/notifications/ClipboardManager.h"

#include "base/text/Utf16.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "engine/device/Clipboard.h"
#include "screens/notifications/TopNotificationPopupContext.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

static constinit Logger Log("ClipboardManager");

/// Copies a text to the clipboard and shows `alertMessage`. On Android, the activity's method `CopyLink` does both.
void ClipboardManager::CopyToClipboard(const String& text, const String& alertMessage) {
    const bool isAndroid = AndroidCallsHelper("android.app.Activity").Exists();
    if (isAndroid) {
        AndroidCallsHelper::CallMethodFromActivity("CopyLink", {Value::Of(text), Value::Of(alertMessage)});
    } else {
        Clipboard::SetText(text);
        const NotificationBanner banner{.Text = alertMessage, .Picture = "Pictures/Places/Copy"};
        AppViewModel::Notifications()->Open(New<TopNotificationState>(banner, nullptr));
    }
    // Log only the length. Logs are sent with crash reports, and the copied text may be a private message.
    Log.InfoFormat("Copied to clipboard: {0} characters", Utf16::Length(text.ViewOrEmpty()));
}

}
