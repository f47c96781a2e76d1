#include "extras/records/TroopsLosses.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(TroopsLosses, Object,
    FIELD(LossesDate, "d"),
    FIELD(ExpirationDate, "e"),
    FIELD(Losses, "l"))

VANTREL_TYPE(TroopsKit, Object,
    FIELD(Id, "i"),
    FIELD(Level, "l"),
    FIELD(Price, "p"),
    FIELD(Troops, "t"),
    FIELD(Attacking, "a"))

}
