#pragma once

#include "base/Action.h"
#include "base/Object.h"

namespace vantrel {

/// The social network as screens use it: with its messages, questions and waiting.
class FacebookHelper : public Object {
public:
    /// Whether the device has it.
    static bool CanUse();
    /// Whether the game's account is bound to the one that is logged in.
    static bool IsConnected();

    /// `onError` comes when the player has read what went wrong.
    static void Login(Action<> onSuccess, Action<> onError = nullptr);
    /// And binds the game's account.
    static void LoginAndConnect();
    static void Logout();

    /// Whether the game may know the player's friends. If not he is told, or asked for it, and `onClosed` comes then.
    bool CheckFacebookPermissions(const Action<>& onClosed);

private:
    /// Asked once until the player has answered.
    bool _needShowPermissionsAlert = true;
};

}
