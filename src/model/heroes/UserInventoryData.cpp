#include "model/heroes/UserInventoryData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserInventoryData, Object, "Assets.Core.Model.Gameplay.Heroes.UserInventoryData")

}
