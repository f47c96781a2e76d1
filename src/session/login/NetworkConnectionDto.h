#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The screen on which the account was linked.
VANTREL_ENUM(FromId, int32_t, LoginScreen = 0, MidSessionScreen = 1)

/// `Orvandi` is the account service of the game's publisher.
VANTREL_ENUM(NetworkId, int32_t, Orvandi = 0, Facebook = 1)

/// Describes how an account is linked to a social network. The client sends it back unchanged with the sign-in.
class NetworkConnectionDto : public Object {
    VANTREL_OBJECT(NetworkConnectionDto)
    int64_t AppId = 0;
    FromId From = FromId::LoginScreen;
    std::optional<int64_t> RunOverSocialUserId;
    vantrel::NetworkId NetworkId = vantrel::NetworkId::Orvandi;
    String FacebookId;
};

}
