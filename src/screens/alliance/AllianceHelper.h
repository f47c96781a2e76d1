#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;

/// Why the player can't invite somebody into his alliance.
VANTREL_ENUM(LockInviteReasons, int32_t,
    UserHasInvitation = 0, UsersLavelNotValid = 1, NotInAlliance = 2, CantInvite = 3, AllianceIsFull = 4,
    UserIsZazuza = 5, None = 6)

class AllianceHelper {
public:
    static LockInviteReasons CheckCanInviteToAlliance(const UserReadGuard& user, int64_t targetId, int32_t targetLevel);
    /// Those on trial take no place.
    static bool IsFull(const UserReadGuard& user);
    /// "" where nothing needs to be said.
    static String LockInviteDescription(LockInviteReasons reason);
};

}
