/*
 * Maps the achievement data of an alliance to short field keys, and finds the static description
 * of an achievement by its type.
 */
#include "model/alliance/AllianceAchievementData.h"

#include "base/Register.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/quests/AllianceAchievementType.h"

namespace vantrel {

VANTREL_TYPE(AllianceAchievement, Object,
    FIELD(TypeId, "i"),
    FIELD(Value, "v"),
    FIELD(Level, "c"))

VANTREL_TYPE(AllianceAchievementData, Object,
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

Ref<const AllianceAchievementType> AllianceAchievement::Type() const {
    // The result is kept after the first successful lookup, so a later change of `TypeId` has no
    // effect on it. A null result is looked up again on the next call.
    if (!_type) _type = StaticData::Current()->AllianceData->GetAchievementType(static_cast<int32_t>(TypeId));
    return _type;
}

}
