/*
 * Registers an object type with a name string and no fields.
 */
#include "model/heroes/UserResurrectionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserResurrectionData, Object, "Assets.Core.Model.Gameplay.Heroes.UserResurrectionData")

}
