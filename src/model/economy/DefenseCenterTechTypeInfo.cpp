#include "model/economy/DefenseCenterTechTypeInfo.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(DefenseCenterTechLevelInfo, Object, "Assets.Core.Model.Gameplay.DefenseCenterTechLevelInfo",
    FIELD(SectorDefenceBonus, "s"))

VANTREL_TYPE(DefenseCenterTechTypeInfo, Object, "Assets.Core.Model.Gameplay.DefenseCenterTechTypeInfo",
    FIELD(BonusDescription, "de"),
    FIELD(UpgradeDescription, "ud"),
    FIELD(LevelInfos, "lc"))

}
