#pragma once

#include <optional>

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Proves to the game server that the player has agreed to the use of personal data.
class UserAgreementToken : public Object {
    VANTREL_OBJECT(UserAgreementToken)
    String Token;
    // The player and the world that the token was issued for.
    std::optional<int32_t> ClusterId;
    String UserId;
};

}
