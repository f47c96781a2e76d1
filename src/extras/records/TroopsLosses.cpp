#include "extras/records/TroopsLosses.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(TroopsLosses, Object, "Assets.Core.Model.Gameplay.Sector.TroopsLosses",
    FIELD(LossesDate, "d"),
    FIELD(ExpirationDate, "e"),
    FIELD(Losses, "l"))

VANTREL_TYPE(TroopsKit, Object, "Assets.Core.Model.Gameplay.Sector.TroopsKit",
    FIELD(Id, "i"),
    FIELD(Level, "l"),
    FIELD(Price, "p"),
    FIELD(Troops, "t"),
    FIELD(Attacking, "a"))

}
