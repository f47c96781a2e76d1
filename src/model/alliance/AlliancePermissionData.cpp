/*
 * Registers the permissions by rank and by user under short keys.
 */
#include "model/alliance/AlliancePermissionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AlliancePermissionData, Object,
    FIELD(PermissionByRank, "p"),
    FIELD(PermissionsByUserId, "l"))

}
