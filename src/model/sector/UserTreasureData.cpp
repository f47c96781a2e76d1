#include "model/sector/UserTreasureData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(UserTreasureData, Object, "Assets.Core.Model.Gameplay.Sector.UserTreasureData",
    FIELD(LastBoxId, "i"),
    FIELD(UserBoxesQuantity, "u"),
    FIELD(FriendsBoxesQuantity, "f"),
    FIELD(BoxesValues, "v"),
    FIELD(BoxesByUsers, "p"))

}
