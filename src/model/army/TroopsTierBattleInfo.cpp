/*
 * Registers the types for experience from battles with short field keys. Keys are separate for
 * each type: `t` means different fields.
 */
#include "model/army/TroopsTierBattleInfo.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TroopsExperience, Object,
    FIELD(TypeId, "t"),
    FIELD(Experience, "e"))

VANTREL_TYPE(TroopsTierBattleInfo, Object,
    FIELD(TierId, "i"),
    FIELD(Level, "l"),
    FIELD(Experience, "e"),
    FIELD(TroopsExperience, "u"),
    FIELD(ExperienceTierTotalBefore, "b"),
    FIELD(ExperienceTierTotalAfter, "t"))

}
