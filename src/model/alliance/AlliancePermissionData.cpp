#include "model/alliance/AlliancePermissionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AlliancePermissionData, Object, "Assets.Core.Model.Gameplay.Alliance.AlliancePermissionData",
    FIELD(PermissionByRank, "p"),
    FIELD(PermissionsByUserId, "l"))

}
