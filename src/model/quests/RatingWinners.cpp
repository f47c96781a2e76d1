#include "model/quests/RatingWinners.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(RatingItem, Object, "Assets.Core.Model.Gameplay.Ratings.RatingItem",
    FIELD(EntityId, "u"),
    FIELD(ObjId, "o"),
    FIELD(Points, "p"),
    FIELD(Time, "t"),
    HIDDEN(Position))

VANTREL_TYPE(RatingWinners, Object, "Assets.Core.Model.Gameplay.Ratings.RatingWinners",
    FIELD(RatingDate, "d"),
    FIELD(Tops, "t"))

}
