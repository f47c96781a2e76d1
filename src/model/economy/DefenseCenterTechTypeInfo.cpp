/*
 * Registers the short serialized keys for the technology types of the defence centre and for their
 * levels.
 */
#include "model/economy/DefenseCenterTechTypeInfo.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(DefenseCenterTechLevelInfo, Object,
    FIELD(SectorDefenceBonus, "s"))

VANTREL_TYPE(DefenseCenterTechTypeInfo, Object,
    FIELD(BonusDescription, "de"),
    FIELD(UpgradeDescription, "ud"),
    FIELD(LevelInfos, "lc"))

}
