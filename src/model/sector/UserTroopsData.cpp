/*
 * Registers UserTroopsData under its model name, with no serialized fields.
 */
#include "model/sector/UserTroopsData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserTroopsData, Object, "Assets.Core.Model.Gameplay.Sector.UserTroopsData")

}
