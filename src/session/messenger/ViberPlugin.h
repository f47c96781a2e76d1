#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_FLAGS(ViberPermissions, int32_t, None = 0, GetFriendsList = 1, SendMessage = 2, GetProfile = 4, All = 7)

/// Lets the player log in to Viber. Viber's application asks for permission. Then it opens the game with a link that
/// contains the access token. Use this class only on the main thread.
class ViberPlugin : public Object {
public:
    /// Receives the token, or null if the player has cancelled the login.
    using LoginCallback = Action<const String&>;

    bool IsInstalled() const;
    /// Returns true if Viber has resumed the game.
    bool IsResumedFromActivity() const;
    void Login(ViberPermissions scope, LoginCallback callback);
    /// Processes a link of Viber. Null means that the login was cancelled. Links are accepted only while a login that
    /// the player has started is waiting for a token. This is necessary because anybody can create such a link with
    /// their own token.
    void OnLoginFinished(const String& url);
    /// Call this when the application continues after a pause.
    void OnResumed();

    /// Returns the parameters of a URL. A name can have several values.
    static Dictionary<String, List<String>> ParseQueryString(const String& url);

private:
    bool _connectCalled = false;
    LoginCallback _loginCallback;
};

}
