#include "model/alliance/AllianceAchievementData.h"

#include "base/Register.h"
#include "model/quests/AllianceAchievementType.h"

namespace vantrel {

VANTREL_TYPE(AllianceAchievement, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceAchievement",
    FIELD(TypeId, "i"),
    FIELD(Value, "v"),
    FIELD(Level, "c"))

VANTREL_TYPE(AllianceAchievementData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceAchievementData",
    FIELD(AchievementLevelsEnabled, "l"),
    FIELD(Achievements, "a"),
    FIELD(LastTimeMembersDataCollected, "lc"),
    FIELD(TroopsTrainedByUser, "tu"),
    FIELD(RaidLocationsCompletedByUser, "lu"),
    FIELD(ResourcesRobbedByUser, "ru"),
    FIELD(DailyQuestsCompletedByUser, "du"),
    FIELD(OpponentLossesPowerPointsByUser, "ku"),
    FIELD(FutureTroopsTrainedByUser, "ftu"),
    FIELD(FutureRaidLocationsCompletedByUser, "flu"))

}
