#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_FLAGS(AlliancePermissionType, int32_t, None = 0, Diplomatic = 1, Statistics = 2, Antigen = 4, AllianceBoard = 8,
              ChatModerator = 16, AllianceCity = 32, AttackHelpRequests = 64, CooperativeAttackInitiation = 128,
              RemoveMembers = 512, SetPermissions = 1024, All = 1791)

/// What members may do. Without rights by rank the configuration's count.
class AlliancePermissionData : public Object {
    VANTREL_OBJECT(AlliancePermissionData)
    Dictionary<int32_t, int32_t> PermissionByRank;
    Dictionary<int64_t, int32_t> PermissionsByUserId;  // given to them alone
};

}
