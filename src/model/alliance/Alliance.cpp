#include "model/alliance/Alliance.h"

#include "base/Register.h"
#include "model/alliance/AllianceGameData.h"

namespace vantrel {

VANTREL_TYPE(Alliance, Object, "Assets.Core.Model.Gameplay.Alliance.Alliance",
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(SegmentId, "s"),
    FIELD(RatingLevelPos, "p"),
    FIELD(RatingValue, "v"),
    FIELD(GameData, "d"))

}
