#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Where the player has linked the account to a social network: on the login screen, or later in the game.
VANTREL_ENUM(FromId, int32_t, LoginScreen = 0, MidSessionScreen = 1)

/// `Orvandi` is the account service of the game's publisher.
VANTREL_ENUM(NetworkId, int32_t, Orvandi = 0, Facebook = 1)

/// Describes how an account is linked to a social network. The authentication service sends this object to the client.
/// The client passes it on to the game server, unchanged, when it signs in there.
class NetworkConnectionDto : public Object {
    VANTREL_OBJECT(NetworkConnectionDto)
    int64_t AppId = 0;
    FromId From = FromId::LoginScreen;
    std::optional<int64_t> RunOverSocialUserId;
    vantrel::NetworkId NetworkId = vantrel::NetworkId::Orvandi;
    String FacebookId;
};

}
