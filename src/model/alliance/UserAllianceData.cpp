#include "model/alliance/UserAllianceData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserAllianceData, Object, "Assets.Core.Model.Gameplay.Alliances.UserAllianceData")

}
