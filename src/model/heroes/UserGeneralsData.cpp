#include "model/heroes/UserGeneralsData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserGeneralsData, Object, "Assets.Core.Model.Gameplay.Heroes.UserGeneralsData")

}
