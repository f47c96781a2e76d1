#pragma once

#include <optional>

#include "session/login/BaseAuthExtCmd.h"

namespace vantrel {

/// The other game account to which the player's Apple account is already linked.
class ConnectAppleAccountError : public Object {
    VANTREL_OBJECT(ConnectAppleAccountError)
    int64_t UserId = 0;
    bool BoundToOrvandiId = false;
    bool BoundToFacebookId = false;
    int32_t Code = 0;
};
class AppleAccountReconnectDto : public Object {
    VANTREL_OBJECT(AppleAccountReconnectDto)
    int64_t KnownUserId = 0;
};
class ConnectToAppleInput : public Object {
    VANTREL_OBJECT(ConnectToAppleInput)
    String IdToken;  // a secret; never log it
    Ref<AppleAccountReconnectDto> ReconnectData;
};
class ConnectToAppleOutput : public Object {
    VANTREL_OBJECT(ConnectToAppleOutput)
    String PlayerId;
    Ref<ConnectAppleAccountError> Error;
};
/// Links the player's game account to the player's Apple account. If the Apple account is already linked to another
/// game account, pass the id of that game account as `userId` to move the link.
class ConnectToAppleCmd : public BaseAuthExtCmd<ConnectToAppleCmd, ConnectToAppleInput, ConnectToAppleOutput> {
public:
    explicit ConnectToAppleCmd(const String& idToken, std::optional<int64_t> userId = {});
};

}
