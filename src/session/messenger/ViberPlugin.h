#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_FLAGS(ViberPermissions, int32_t, None = 0, GetFriendsList = 1, SendMessage = 2, GetProfile = 4, All = 7)

/// Lets the player bind the account of the messenger: its application asks him, and comes back with a link into the
/// game that carries the token. Main thread only.
class ViberPlugin : public Object {
public:
    /// Gets the token; an absent one when the player gave up.
    using LoginCallback = Action<const String&>;

    bool IsInstalled() const;
    /// Whether the game was resumed by the messenger itself.
    bool IsResumedFromActivity() const;
    void Login(ViberPermissions scope, LoginCallback callback);
    /// A link of the messenger's kind, or none. Taken only while an authorisation that the player started is open,
    /// which one token ends: anybody can make such a link, with a token of his own.
    void OnLoginFinished(const String& url);
    /// The application runs again after a pause.
    void OnResumed();

    /// The parameters of an address, by name.
    static Dictionary<String, List<String>> ParseQueryString(const String& url);

private:
    bool _connectCalled = false;
    LoginCallback _loginCallback;
};

}
