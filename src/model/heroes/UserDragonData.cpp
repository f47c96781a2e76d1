#include "model/heroes/UserDragonData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserDragonData, Object, "Assets.Core.Model.Gameplay.Heroes.UserDragonData")

}
