#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_FLAGS(ViberPermissions, int32_t, None = 0, GetFriendsList = 1, SendMessage = 2, GetProfile = 4, All = 7)

/// Lets the player log in to the messenger Viber. Login() opens Viber's application, which asks the player whether the
/// game may use the account. Then Viber opens the game with a link that contains an access token. Use this class only
/// on the main thread.
class ViberPlugin : public Object {
public:
    /// Receives the token, or null if the player has cancelled the login.
    using LoginCallback = Action<const String&>;

    bool IsInstalled() const;
    /// Call this when the player returns from Viber to the game during a login. Returns true if Viber has brought the
    /// player back, because it has finished the login. Returns false if the player has left Viber before that.
    bool IsResumedFromActivity() const;
    void Login(ViberPermissions scope, LoginCallback callback);
    /// Processes the link with which Viber answers a login. Null means that the player has cancelled the login. Ignores
    /// the link if the player hasn't started a login. Otherwise a stranger could send the player a link with the
    /// stranger's token, and the game would then use the stranger's account.
    void OnLoginFinished(const String& url);
    /// Call this when the game continues after a pause. Ends the login if the player has cancelled it in Viber.
    void OnResumed();

    /// Returns the parameters of a URL. A name can have several values.
    static Dictionary<String, List<String>> ParseQueryString(const String& url);

private:
    bool _connectCalled = false;
    LoginCallback _loginCallback;
};

}
