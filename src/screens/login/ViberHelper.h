#pragma once

#include "base/Action.h"
#include "core/EventNoExcept.h"

namespace vantrel {

class ViberNote;

/// Connects screens with the messenger. Shows messages, questions and a waiting indicator.
class ViberHelper : public Object {
public:
    /// Raised after the player has signed in or out.
    const EventNoExcept<> LoggedInEvent{"ViberHelper.LoggedIn"};

    static bool IsAvailable();
    /// Returns true if the game account is connected to the signed-in messenger account.
    static bool IsConnected();

    void Login(Action<> onSuccess, Action<> onError = nullptr);
    /// Signs in to the messenger and connects the messenger account to the game account.
    void LoginAndConnect();
    void Logout();

    static bool CanInvite(const ViberNote& friendNote);
    /// Calls `invite` if the friend can be invited now. Otherwise shows how long the player has to wait.
    static void TryInviteFriend(const Ref<const ViberNote>& friendNote, const Action<>& invite);

protected:
    void SetUp() override;

private:
    void Connect();
    void Finish(bool isConnected, const String& message);
};

}
