#pragma once

#include "screens/forms/AccountStates.h"

namespace vantrel {

/// An account of a network turns out to belong to another account of the game: the player chooses which of the two he
/// goes on with.
struct AccountRebinding {
    AccountType Type;
    // The other account of the game, and what else it is bound to.
    int64_t UserId;
    bool HasGlobal;
    bool HasFacebook;
    bool HasViber;

    void Ask() const;
};

}
