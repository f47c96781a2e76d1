#pragma once

#include "base/Action.h"
#include "core/EventNoExcept.h"

namespace vantrel {

class ViberNote;

/// Lets the player sign in to the messenger Viber from a screen, and invite Viber contacts to the game. Shows the
/// necessary messages and questions, and a waiting indicator.
class ViberHelper : public Object {
public:
    /// Raised after the player has signed in to Viber or out of it. Also raised after a failed sign-in.
    const EventNoExcept<> LoggedInEvent{"ViberHelper.LoggedIn"};

    static bool IsAvailable();
    /// Returns true if the player is signed in to Viber with the Viber account that is connected to the game account.
    static bool IsConnected();

    void Login(Action<> onSuccess, Action<> onError = nullptr);
    /// Signs in to Viber and connects the Viber account to the game account.
    void LoginAndConnect();
    void Logout();

    static bool CanInvite(const ViberNote& friendNote);
    /// Calls `invite` if the Viber contact can be invited now. A contact who was invited recently can't be invited
    /// again yet. Then shows how long the player has to wait.
    static void TryInviteFriend(const Ref<const ViberNote>& friendNote, const Action<>& invite);

protected:
    void SetUp() override;

private:
    void Connect();
    void Finish(bool isConnected, const String& message);
};

}
