#include "model/army/TroopsTierBattleInfo.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TroopsExperience, Object, "Assets.Core.Model.Gameplay.Sector.TroopsExperience",
    FIELD(TypeId, "t"),
    FIELD(Experience, "e"))

VANTREL_TYPE(TroopsTierBattleInfo, Object, "Assets.Core.Model.Gameplay.Sector.TroopsTierBattleInfo",
    FIELD(TierId, "i"),
    FIELD(Level, "l"),
    FIELD(Experience, "e"),
    FIELD(TroopsExperience, "u"),
    FIELD(ExperienceTierTotalBefore, "b"),
    FIELD(ExperienceTierTotalAfter, "t"))

}
