#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// The device's side of the support: images to attach, and news of the player's tickets. Main thread only.
class SupportNativeManager {
public:
    // Get the path of the image, and the id of the ticket.
    static const EventNoExcept<const String&>& ImagePathSelected();
    static const EventNoExcept<const String&>& MarkTicketAsUnread();
    static const EventNoExcept<const String&>& TicketNeedsRating();

    static void Init();
    static void ShowImage(const String& path);
    /// Lets the player choose an image; the path comes as an event. Asks for the permission if need be.
    static void ChooseImage(Action<> errorCallback = nullptr);
    /// Downloads an attachment into a folder. The callbacks get its path, or what went wrong.
    static void LoadImage(const String& url, const String& storagePath, Action<const String&> successCallback,
                          Action<const String&> errorCallback);

private:
    static void CallWithRequestPermission(Action<> successCallback, Action<> errorCallback);
};

}
