#pragma once

#include "base/Action.h"
#include "base/Object.h"

namespace vantrel {

/// Connects screens with Facebook. Shows messages, questions and a waiting indicator.
class FacebookHelper : public Object {
public:
    /// Returns true if the device supports Facebook.
    static bool CanUse();
    /// Returns true if the game account is connected to the signed-in Facebook account.
    static bool IsConnected();

    /// Signs in to Facebook. If this fails, shows the error and calls `onError` after the player has closed the
    /// message.
    static void Login(Action<> onSuccess, Action<> onError = nullptr);
    /// Signs in to Facebook and connects the Facebook account to the game account.
    static void LoginAndConnect();
    static void Logout();

    /// Returns true if the game may read the player's list of friends. Otherwise asks the player for this permission,
    /// or says that the player isn't connected to Facebook. Calls `onClosed` when the question or the message has
    /// closed.
    bool CheckFacebookPermissions(const Action<>& onClosed);

private:
    /// False while the question about the permission is open, so that it isn't asked twice.
    bool _mayAskForPermission = true;
};

}
