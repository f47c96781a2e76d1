/*
 * Describes the bonuses of the VIP levels and holds the list in which GetVipLevelInfo() searches
 * for one of them.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class VipLevelInfo : public Object {
    VANTREL_OBJECT(VipLevelInfo)
    int32_t Level = 0;
    int32_t PointsToGet = 0;
    int32_t PointsForDayMin = 0;
    int32_t PointsForDayMax = 0;
    /* Bonuses start at 0 and switches at false, so an entry that leaves a field out grants nothing
       through it. */
    double UraniumProductionAcceleration = 0;
    double TitaniteProductionAcceleration = 0;
    double CreditsProductionAcceleration = 0;
    double SpeedBonus = 0;
    double DynamicMineSpeedBonus = 0;
    double CapacityBonus = 0;
    double AttackBonus = 0;
    double DefenceBonus = 0;
    /* An integer, unlike `CapacityBonus`. Dividing it by another integer drops the fraction: 25 /
       100 gives 0. */
    int32_t CaravanCapacityBonus = 0;
    bool DailyQuestAutoCompletionEnabled = false;
    bool AllianceQuestAutoCompletionEnabled = false;
    int32_t DailyQuestCountBonus = 0;
    int32_t AllianceQuestCountBonus = 0;
    int32_t VipQuestCountBonus = 0;
    int32_t RobberyCountBonus = 0;
    int32_t GeneralSpeedBoostToMonster = 0;
    double AttackBonusOnCities = 0;
    double AttackBonusOnTowers = 0;
    double DefenceBonusOnDynamicMines = 0;
    double DefenceBonusOnSector = 0;
    double FreeBoostMinutesDelta = 0;
};

class StaticVipData : public Object {
    VANTREL_OBJECT(StaticVipData)
    List<Ref<const VipLevelInfo>> VipLevels;

    /* Returns null if no entry has this level, so check the result before reading a bonus. */
    Ref<const VipLevelInfo> GetVipLevelInfo(int32_t level) const;
};

}
