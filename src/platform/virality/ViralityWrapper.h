#pragma once

#include "base/Object.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// Lets the player spread the game: by the device's share sheet, messages and mails, its store page, its pages in
/// social networks. Main thread only; failures of the device's side reach the caller.
class ViralityWrapper : public Object {
public:
    ViralityWrapper();

    /// Gets the name of the application that a link was shared to.
    const EventNoExcept<const String&> ShareLinkCompleted{"ViralityWrapper.ShareLinkCompleted"};

    void OpenNativeSmsClient(const String& message);
    void OpenNativeMailClient(const String& subject, const String& message);
    /// Whether the device has a share sheet.
    static bool CanShare();
    void ShareLink(const String& text, const String& link);
    void OpenRateMyApp(const Action<const String&>& openUrl);
    /// In the network's own application, else in the browser. False when neither address is given or works.
    bool TryOpenNativeApp(const String& url, const String& browserUrl);
};

}
