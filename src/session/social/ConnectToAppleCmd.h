#pragma once

#include <optional>

#include "session/login/BaseAuthExtCmd.h"

namespace vantrel {

/// The device account is already linked to another account of the game.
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
/// Links the player's account in the game to the device account with which the player is signed in. If the device
/// account is already linked to another account of the game, pass the id of the other game account as `userId` to move
/// the link.
class ConnectToAppleCmd : public BaseAuthExtCmd<ConnectToAppleCmd, ConnectToAppleInput, ConnectToAppleOutput> {
public:
    explicit ConnectToAppleCmd(const String& idToken, std::optional<int64_t> userId = {});
};

}
