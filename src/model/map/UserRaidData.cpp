#include "model/map/UserRaidData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserRaidData, Object, "Assets.Core.Model.Gameplay.Maps.UserRaidData")

}
