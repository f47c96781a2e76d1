#include "model/sector/UserCitySkinData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserCitySkinData, Object, "Assets.Core.Model.Gameplay.Sector.UserCitySkinData")

}
