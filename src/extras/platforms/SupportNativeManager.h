#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// Connects the support screens with the device: selects images for attachments and receives news about the player's
/// tickets. Use this class only on the main thread.
class SupportNativeManager {
public:
    // `ImagePathSelected` passes the path of the image. The other events pass the id of the ticket.
    static const EventNoExcept<const String&>& ImagePathSelected();
    static const EventNoExcept<const String&>& MarkTicketAsUnread();
    static const EventNoExcept<const String&>& TicketNeedsRating();

    static void Init();
    static void ShowImage(const String& path);
    /// Lets the player select an image. The event `ImagePathSelected` passes its path. Asks for permission if
    /// necessary.
    static void ChooseImage(Action<> errorCallback = nullptr);
    /// Downloads an attachment to a folder. The callbacks receive the path of the file or an error message.
    static void LoadImage(const String& url, const String& storagePath, Action<const String&> successCallback,
                          Action<const String&> errorCallback);

private:
    static void CallWithRequestPermission(Action<> successCallback, Action<> errorCallback);
};

}
