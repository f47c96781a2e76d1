#include "model/sector/UserCharacterData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserCharacterData, Object, "Assets.Core.Model.Gameplay.Sector.UserCharacterData",
    FIELD(TypeId, "r"))

}
