#pragma once

#include "base/Action.h"
#include "base/Object.h"

namespace vantrel {

/// Lets the player sign in to Facebook from a screen. Shows the necessary messages and questions, and a waiting
/// indicator.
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

    /// Returns true if the game may read the player's list of friends on Facebook. Otherwise returns false and asks the
    /// player for this permission. If the game account isn't connected to Facebook, shows a message instead of the
    /// question. `onClosed` is called when the player closes the question or the message.
    bool CheckFacebookPermissions(const Action<>& onClosed);

private:
    /// False while CheckFacebookPermissions() is asking the player, so that it doesn't open a second question.
    bool _mayAskForPermission = true;
};

}
