#include "model/player/ConstructionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ConstructionData, Object, "Assets.Core.Model.Gameplay.Users.ConstructionData")

}
