#pragma once

#include "base/Action.h"
#include "base/Object.h"

namespace vantrel {

/// Connects screens with the social network. Shows messages, questions and a waiting indicator.
class FacebookHelper : public Object {
public:
    /// Returns true if the device supports the network.
    static bool CanUse();
    /// Returns true if the game account is connected to the signed-in account of the network.
    static bool IsConnected();

    /// `onError` is called after the player has closed the error message.
    static void Login(Action<> onSuccess, Action<> onError = nullptr);
    /// Signs in and then connects the game account.
    static void LoginAndConnect();
    static void Logout();

    /// Returns true if the game may read the player's list of friends. Otherwise asks for the permission and calls
    /// `onClosed` afterwards.
    bool CheckFacebookPermissions(const Action<>& onClosed);

private:
    /// False while the question about the permission is open, so that it isn't asked twice.
    bool _needShowPermissionsAlert = true;
};

}
