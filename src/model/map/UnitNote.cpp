/*
 * Registers the fields of a unit note under one-letter keys, among them the three ids that
 * identify a unit together.
 */
#include "model/map/UnitNote.h"

#include "base/Register.h"
#include "model/map/MapPos.h"

namespace vantrel {

VANTREL_TYPE(UnitNote, Object, "Assets.Core.Model.Gameplay.Maps.UnitNote",
    FIELD(UnitId, "i"),
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "t"),
    FIELD(From, "f"),
    FIELD(To, "p"),
    FIELD(Departure, "d"),
    FIELD(Arrival, "a"),
    FIELD(Kind, "k"),
    FIELD(Deleted, "x"))

}
