#include "model/sector/UserTreasureData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserTreasureData, Object, "Assets.Core.Model.Gameplay.Sector.UserTreasureData")

}
