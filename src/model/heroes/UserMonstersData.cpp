#include "model/heroes/UserMonstersData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserMonstersData, Object, "Assets.Core.Model.Gameplay.Heroes.UserMonstersData")

}
