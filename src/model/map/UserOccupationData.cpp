#include "model/map/UserOccupationData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserOccupationData, Object, "Assets.Core.Model.Gameplay.Maps.UserOccupationData")

}
