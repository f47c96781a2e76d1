#include "model/map/UserCyborgData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserCyborgData, Object, "Assets.Core.Model.Gameplay.Maps.UserCyborgData")

}
