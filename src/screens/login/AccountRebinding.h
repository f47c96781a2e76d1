#pragma once

#include "screens/forms/AccountStates.h"

namespace vantrel {

/// Used if an account of a social network already belongs to another game account. The player chooses which of the two
/// game accounts to keep using.
struct AccountRebinding {
    AccountType Type;
    // The other game account, and how the player can sign in to it: with an e-mail address (`HasGlobal`), with
    // Facebook, and with Viber.
    int64_t UserId;
    bool HasGlobal;
    bool HasFacebook;
    bool HasViber;

    void Ask() const;
};

}
