#include "model/economy/ExternalSlotsData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ExternalSlotsData, Object, "Assets.Core.Model.Gameplay.Economy.ExternalSlotsData")

}
