/*
 * Maps alliance achievements, their levels and bonuses to short serialized keys, and tells whether
 * a bonus holds anything for the player personally.
 */
#include "model/quests/AllianceAchievementType.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(AllianceAchievementBonusInfo, Object,
    FIELD(BonusAllianceRatingK, "r"),
    FIELD(BonusUserSkillPoints, "s"),
    FIELD(BonusUserTroops, "t"),
    FIELD(BonusArtifactTypeId, "a"),
    FIELD(AntigenBonus, "m"),
    FIELD(AttackBonus, "o"),
    FIELD(DefenceBonus, "d"),
    FIELD(InfluencePoints, "f"))

VANTREL_TYPE(AllianceAchievementLevelInfo, Object,
    FIELD(Value, "v"),
    FIELD(BonusInfo, "b"),
    FIELD(IsGoldLevel, "g"))

VANTREL_TYPE(AllianceAchievementType, Object,
    FIELD(TypeId, "i"),
    FIELD(TextName, "n"),
    FIELD(TextGoal, "g"),
    FIELD(TextProgress, "p"),
    FIELD(TextCompleted, "c"),
    FIELD(LevelInfos, "li"))

bool AllianceAchievementBonusInfo::HasUserBonus() const {
    // An empty troops object counts the same as null. The artifact counts as soon as an id is set,
    // even 0. Other fields are ignored, so a bonus with only an AttackBonus of 5 returns false.
    return BonusUserSkillPoints != 0 || (BonusUserTroops && !BonusUserTroops->IsEmpty()) || BonusArtifactTypeId;
}

}
