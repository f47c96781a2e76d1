#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_FLAGS(AlliancePermissionType, int32_t, None = 0, Diplomatic = 1, Statistics = 2, Antigen = 4, AllianceBoard = 8,
              ChatModerator = 16, AllianceCity = 32, AttackHelpRequests = 64, CooperativeAttackInitiation = 128,
              RemoveMembers = 512, SetPermissions = 1024, All = 1791)

/// The permissions of the alliance's members. If `PermissionByRank` is null, the configuration's permissions apply.
class AlliancePermissionData : public Object {
    VANTREL_OBJECT(AlliancePermissionData)
    Dictionary<int32_t, int32_t> PermissionByRank;
    Dictionary<int64_t, int32_t> PermissionsByUserId;  // additional permissions of single members
};

}
