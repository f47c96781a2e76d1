#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;

/// Reasons why the player can't invite another player to the alliance.
VANTREL_ENUM(LockInviteReasons, int32_t,
    UserHasInvitation = 0, UserLevelNotValid = 1, NotInAlliance = 2, CantInvite = 3, AllianceIsFull = 4,
    UserIsZazuza = 5, None = 6)

class AllianceHelper {
public:
    static LockInviteReasons CheckCanInviteToAlliance(const UserReadGuard& user, int64_t targetId, int32_t targetLevel);
    /// Returns true if the alliance has no free places. The limit doesn't include members with the lowest rank,
    /// `Trainee`.
    static bool IsFull(const UserReadGuard& user);
    /// Returns how many players want to join the alliance, or 0 if the player's rank doesn't allow accepting them.
    static int32_t GetJoinRequestsCount(const UserReadGuard& user);
    /// Returns the text that explains why the invitation isn't possible, or "" if no explanation is needed.
    static String LockInviteDescription(LockInviteReasons reason);
};

}
