#include "model/economy/UserResourcesConversionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserResourcesConversionData, Object, "Assets.Core.Model.Gameplay.Economy.UserResourcesConversionData")

}
