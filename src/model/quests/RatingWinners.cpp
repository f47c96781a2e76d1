/*
 * Registers rating rows and weekly winners for serialization. Position is hidden and has no key,
 * because the client computes it.
 */
#include "model/quests/RatingWinners.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(RatingItem, Object,
    FIELD(EntityId, "u"),
    FIELD(ObjId, "o"),
    FIELD(Points, "p"),
    FIELD(Time, "t"),
    HIDDEN(Position))

VANTREL_TYPE(RatingWinners, Object,
    FIELD(RatingDate, "d"),
    FIELD(Tops, "t"))

}
