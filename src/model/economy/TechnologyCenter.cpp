#include "model/economy/TechnologyCenter.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TechnologyCenter, Object, "Assets.Core.Model.Gameplay.Economy.TechnologyCenter")

}
