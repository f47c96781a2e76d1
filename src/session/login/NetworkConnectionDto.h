#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Where the connection was made.
VANTREL_ENUM(FromId, int32_t, LoginScreen = 0, MidSessionScreen = 1)

/// `Orvandi` is the maker's own account service.
VANTREL_ENUM(NetworkId, int32_t, Orvandi = 0, Facebook = 1)

/// How an account is connected to a social network. Goes back with the sign-in as it came.
class NetworkConnectionDto : public Object {
    VANTREL_OBJECT(NetworkConnectionDto)
    int64_t AppId = 0;
    FromId From = FromId::LoginScreen;
    std::optional<int64_t> RunOverSocialUserId;
    vantrel::NetworkId NetworkId = vantrel::NetworkId::Orvandi;
    String FacebookId;
};

}
