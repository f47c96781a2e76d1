#include "model/economy/DefenseCenterData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(DefenseCenterData, Object, "Assets.Core.Model.Gameplay.Economy.DefenseCenterData")

}
