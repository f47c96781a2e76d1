#include "model/map/UserWorldData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserWorldData, Object, "Assets.Core.Model.Gameplay.Maps.UserWorldData")

}
