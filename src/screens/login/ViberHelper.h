#pragma once

#include "base/Action.h"
#include "core/EventNoExcept.h"

namespace vantrel {

class ViberNote;

/// The messenger as screens use it: with its messages, questions and waiting.
class ViberHelper : public Object {
public:
    /// The player was logged in or out.
    const EventNoExcept<> LoggedInEvent{"ViberHelper.LoggedIn"};

    static bool IsAvailable();
    /// Whether the game's account is bound to the one that is logged in.
    static bool IsConnected();

    void Login(Action<> onSuccess, Action<> onError = nullptr);
    /// And binds the game's account.
    void LoginAndConnect();
    void Logout();

    static bool CanInvite(const ViberNote& friendNote);
    /// Or tells how long the player has to wait.
    static void TryInviteFriend(const Ref<const ViberNote>& friendNote, const Action<>& invite);

protected:
    void SetUp() override;

private:
    void Connect();
    void Finish(bool isOk, const String& message);
};

}
