/*
 * Maps the static description of achievements, with the prizes of each level, to short serialized
 * keys.
 */
#include "model/quests/AchievementType.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// Renaming a member is harmless to stored data, but changing its key breaks reading of data
// written with the old one.
VANTREL_TYPE(AchievementTypeLevelInfo, Object,
    FIELD(Value, "v"),
    FIELD(TroopsPrize, "t"),
    FIELD(Resources, "r"),
    FIELD(SkillPoints, "e"),
    FIELD(GoldMoneyPrize, "p"),
    FIELD(ConstructionBlockPrize, "c"),
    FIELD(BlackMarketItemsPrize, "b"),
    FIELD(VipPoints, "z"),
    FIELD(RobberyCounter, "x"))

VANTREL_TYPE(AchievementType, Object,
    FIELD(TypeId, "i"),
    FIELD(KindId, "k"),
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(LevelInfos, "l"))

}
