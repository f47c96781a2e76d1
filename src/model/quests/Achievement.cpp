/*
 * Maps achievement progress and read reports to short serialized keys, and links progress to its
 * static description. Both Type() methods search the static data by the numeric TypeId and keep
 * the result in a mutable field. Once a type is found, changing TypeId on the same object no
 * longer affects what Type() returns.
 */
#include "model/quests/Achievement.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/config/StaticAchievementData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/Resources.h"
#include "model/quests/AchievementType.h"
#include "model/quests/AllianceAchievementType.h"

namespace vantrel {

// Keys belong to one type: "i" is TypeId here but LevelsInfo in AllianceAchievementUserInfo.
VANTREL_TYPE(ReadAchievementDto, Object,
    FIELD(TypeId, "i"),
    FIELD(Level, "l"))

VANTREL_TYPE(Achievement, Object,
    FIELD(TypeId, "i"),
    FIELD(Level, "l"),
    FIELD(IsRead, "r"),
    FIELD(IsPrizeAvailable, "a"),
    FIELD(GoldMoneyPrize, "p"),
    FIELD(Troops, "t"),
    FIELD(SkillPoints, "e"),
    FIELD(Resources, "s"))

VANTREL_TYPE(AllianceAchievementUserLevelInfo, Object,
    FIELD(BonusState, "b"),
    FIELD(AppendAllianceId, "c"),
    FIELD(CompletedAllianceId, "w"),
    FIELD(AppliedBonusAllianceId, "u"))

VANTREL_TYPE(AllianceAchievementUserInfo, Object,
    FIELD(TypeId, "t"),
    FIELD(ActiveLevel, "l"),
    FIELD(LevelsInfo, "i"))

Ref<const AchievementType> Achievement::Type() const {
    // A null result isn't remembered, so the next call searches again.
    if (!_type) _type = StaticData::Current()->AchievementData->GetAchievementType(static_cast<int32_t>(TypeId));
    return _type;
}

Ref<const AllianceAchievementType> AllianceAchievementUserInfo::Type() const {
    if (!_type) _type = StaticData::Current()->AllianceData->GetAchievementType(static_cast<int32_t>(TypeId));
    return _type;
}

}
