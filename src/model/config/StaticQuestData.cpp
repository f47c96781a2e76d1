/*
 * Registers the statistics quests, their levels and the tutorial quest settings.
 */
#include "model/config/StaticQuestData.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"
#include "model/quests/StatsTypeId.h"

namespace vantrel {

// The key p belongs to PrototypeId, so the Google Play id uses gp, matching gc for Game Center.
VANTREL_TYPE(StatsQuestLevel, Object,
    FIELD(GameCenterId, "gc"),
    FIELD(GooglePlayId, "gp"),
    FIELD(PrototypeId, "p"),
    FIELD(RequiredValue, "r"))

VANTREL_TYPE(StatsQuestType, Object,
    FIELD(StatsId, "s"),
    FIELD(Levels, "l"))

VANTREL_TYPE(StaticQuestData, Object,
    FIELD(StatsQuestTypes, "s"),
    FIELD(TutorialQuestsCount, "tqc"),
    FIELD(TutorialQuestMinPrototypeId, "tqi"),
    FIELD(TutorialQuestMaxPrototypeId, "tqa"),
    FIELD(DynamicMinesQuestBonus, "dqb"))

}
