#pragma once

#include "base/Object.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// Lets the player recommend the game: with the device's share dialog, by message or e-mail, on the store page or in
/// social networks. Use this class only on the main thread. If the device's plugin fails, the functions throw.
class ViralityWrapper : public Object {
public:
    ViralityWrapper();

    /// Passes the name of the application with which the link was shared.
    const EventNoExcept<const String&> ShareLinkCompleted{"ViralityWrapper.ShareLinkCompleted"};

    void OpenNativeSmsClient(const String& message);
    void OpenNativeMailClient(const String& subject, const String& message);
    /// Returns true if the device has a share dialog.
    static bool CanShare();
    void ShareLink(const String& text, const String& link);
    void OpenRateMyApp(const Action<const String&>& openUrl);
    /// Opens `url` in a social network's application. If this fails, opens `browserUrl` in the browser. Returns false
    /// if `browserUrl` is empty too.
    bool TryOpenNativeApp(const String& url, const String& browserUrl);
};

}
