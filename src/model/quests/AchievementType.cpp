#include "model/quests/AchievementType.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(AchievementTypeLevelInfo, Object, "Assets.Core.Model.Gameplay.Quests.AchievementTypeLevelInfo",
    FIELD(Value, "v"),
    FIELD(TroopsPrize, "t"),
    FIELD(Resources, "r"),
    FIELD(SkillPoints, "e"),
    FIELD(GoldMoneyPrize, "p"),
    FIELD(ConstructionBlockPrize, "c"),
    FIELD(BlackMarketItemsPrize, "b"),
    FIELD(VipPoints, "z"),
    FIELD(RobberyCounter, "x"))

VANTREL_TYPE(AchievementType, Object, "Assets.Core.Model.Gameplay.Quests.AchievementType",
    FIELD(TypeId, "i"),
    FIELD(KindId, "k"),
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(LevelInfos, "l"))

}
