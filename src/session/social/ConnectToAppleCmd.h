#pragma once

#include <optional>

#include "session/login/BaseAuthExtCmd.h"

namespace vantrel {

/// Another account of the game has the one of the device's maker.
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
    String IdToken;  // a secret
    Ref<AppleAccountReconnectDto> ReconnectData;
};
class ConnectToAppleOutput : public Object {
    VANTREL_OBJECT(ConnectToAppleOutput)
    String PlayerId;
    Ref<ConnectAppleAccountError> Error;
};
/// Binds the account that the player signed in to on the device. `userId` names the one that has it, and it moves.
class ConnectToAppleCmd : public BaseAuthExtCmd<ConnectToAppleCmd, ConnectToAppleInput, ConnectToAppleOutput> {
public:
    explicit ConnectToAppleCmd(const String& idToken, std::optional<int64_t> userId = {});
};

}
