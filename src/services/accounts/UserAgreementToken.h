#pragma once

#include <optional>

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Shows the game server that the player has agreed to the use of personal data.
class UserAgreementToken : public Object {
    VANTREL_OBJECT(UserAgreementToken)
    String Token;
    // Whom it was given to, and where.
    std::optional<int32_t> ClusterId;
    String UserId;
};

}
