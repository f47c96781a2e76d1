#include "model/sector/OpenedBoxInfo.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(OpenedBoxInfo, Object, "Assets.Core.Model.Gameplay.Sector.OpenedBoxInfo",
    FIELD(LastBoxId, "i"),
    FIELD(UserId, "u"),
    FIELD(Box, "b"),
    HIDDEN(UserRefreshes))

}
