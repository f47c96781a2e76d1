/*
 * Registers the VIP configuration with its field keys and finds the entry of a level. Entries are
 * matched by their own `Level` and not by their position, so the list can have gaps or be
 * unsorted.
 */
#include "model/config/StaticVipData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(VipLevelInfo, Object,
    FIELD(Level, "l"),
    FIELD(PointsToGet, "p"),
    FIELD(PointsForDayMin, "pl"),
    FIELD(PointsForDayMax, "pg"),
    FIELD(UraniumProductionAcceleration, "u"),
    FIELD(TitaniteProductionAcceleration, "t"),
    FIELD(CreditsProductionAcceleration, "m"),
    FIELD(SpeedBonus, "s"),
    FIELD(DynamicMineSpeedBonus, "f"),
    FIELD(CapacityBonus, "c"),
    FIELD(AttackBonus, "a"),
    FIELD(DefenceBonus, "d"),
    FIELD(CaravanCapacityBonus, "o"),
    FIELD(DailyQuestAutoCompletionEnabled, "i"),
    FIELD(AllianceQuestAutoCompletionEnabled, "e"),
    FIELD(DailyQuestCountBonus, "y"),
    FIELD(AllianceQuestCountBonus, "z"),
    FIELD(VipQuestCountBonus, "w"),
    FIELD(RobberyCountBonus, "b"),
    FIELD(GeneralSpeedBoostToMonster, "g"),
    FIELD(AttackBonusOnCities, "ac"),
    FIELD(AttackBonusOnTowers, "at"),
    FIELD(DefenceBonusOnDynamicMines, "dm"),
    FIELD(DefenceBonusOnSector, "ds"),
    FIELD(FreeBoostMinutesDelta, "fb"))

VANTREL_TYPE(StaticVipData, Object,
    FIELD(VipLevels, "l"))

Ref<const VipLevelInfo> StaticVipData::GetVipLevelInfo(int32_t level) const {
    // Searches from the start, so the first of several entries with the same level is returned,
    // and null if there is none. Entries must not be null, because the comparison reads `Level`
    // from each one it visits.
    return VipLevels.FirstOrDefault([level](const auto& info) { return info->Level == level; });
}

}
