/*
 * Describes achievements that players work on as members of an alliance. A type combines its texts
 * with levels handled by LeveledTypeInfo, and each level pairs a points threshold with a bonus.
 * One bonus can hold rewards for both the player and the alliance, and HasUserBonus() tells
 * whether the player gets a share.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class LocalizedText;
class Troops;

// The numbers are the lookup key into the static data, so renumbering would link existing progress
// to another achievement. They start at 1, so a default TypeId of 0 matches no name.
VANTREL_ENUM(AllianceAchievementTypeId, int32_t, RedaroraruzAzIvora = 1, Raiders = 2, Overlords = 3, DogsOfWar = 4,
             Supermutants = 5, TheChosen = 6, Vodaziv = 7, Velmorans = 8, BandOfBrothers = 9, KingsRansom = 10,
             Desperados = 11, TroopsTrained = 12, RaidLocationsCompleted = 13, ResourcesRobbed = 14,
             DailyQuestsCompleted = 15, TroopsKilled = 16, TowersUpgraded = 17, TowerKillArtillery = 18,
             TowerKillArmoured = 19, TowerKillInfantry = 20, CityUpgraded = 21, CityDowngraded = 22,
             FutureTroopsTrained = 23, FutureRaidLocationsCompleted = 24)

class AllianceAchievementBonusInfo : public Object {
    VANTREL_OBJECT(AllianceAchievementBonusInfo)
    double BonusAllianceRatingK = 0;
    // HasUserBonus() checks this field and the next two. A new reward for the player must be added
    // there too.
    int32_t BonusUserSkillPoints = 0;
    Ref<const Troops> BonusUserTroops;
    std::optional<int32_t> BonusArtifactTypeId;
    double AntigenBonus = 0;
    double AttackBonus = 0;
    double DefenceBonus = 0;
    double InfluencePoints = 0;

    /// Returns true if the bonus contains something for the player, not only for the alliance.
    bool HasUserBonus() const;
};

class AllianceAchievementLevelInfo : public Object {
    VANTREL_OBJECT(AllianceAchievementLevelInfo)
    int64_t Value = 0;  // total number of points for this level
    Ref<const AllianceAchievementBonusInfo> BonusInfo;
    bool IsGoldLevel = false;
};

class AllianceAchievementType : public Object, public LeveledTypeInfo<AllianceAchievementLevelInfo> {
    VANTREL_OBJECT(AllianceAchievementType)
    AllianceAchievementTypeId TypeId{};
    Ref<const LocalizedText> TextName;
    Ref<const LocalizedText> TextGoal;
    Ref<const LocalizedText> TextProgress;
    Ref<const LocalizedText> TextCompleted;
};

}
