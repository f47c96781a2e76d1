/*
 * Registers the tower configuration types with a short key for each field, and looks up unit
 * slots, fortification levels and mutation requirements. A missing table or an unknown id gives
 * null or 0, so callers have to check the result. Levels are counted in two ways: unit slots use
 * an index that starts at 0, fortifications a number that starts at 1.
 */
#include "model/config/StaticTowerData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

// A key has a meaning only within its type: "p" is the price here, but `MaxAttackPowerInAntigen`
// in the next type.
VANTREL_TYPE(TowerUnitSlotInfo, Object,
    FIELD(Id, "i"),
    FIELD(Price, "p"))

VANTREL_TYPE(TowerBonusLevelInfo, Object,
    FIELD(DefencePercent, "d"),
    FIELD(AntigenLimit, "a"),
    FIELD(MaxAttackPowerInAntigen, "p"),
    FIELD(SignalPercent, "i"))

VANTREL_TYPE(TowerFortificationLevelInfo, Object,
    FIELD(Price, "t"),
    FIELD(ConstructionSeconds, "u"),
    FIELD(DefenceTroopsBonusByGroupId, "d"),
    FIELD(RequiredTowerLevel, "r"),
    FIELD(RequiredLevelFortifications, "l"))

VANTREL_TYPE(StaticTowerData, Object,
    FIELD(UpgradePrice, "u"),
    FIELD(UpgradeSeconds, "c"),
    FIELD(MaximumTowerLevel, "t"),
    FIELD(AntigenLimitByLevel, "a"),
    FIELD(AntigenTransferDistanceStep, "s"),
    FIELD(AntigenTransferPenaltyForDistanceSteps, "w"),
    FIELD(AntigenTransferMaxDistance, "d"),
    FIELD(AntigenTransferPenaltyPerTowerLevel, "z"),
    FIELD(TowerUnitSlotsByLevel, "ts"),
    FIELD(TowerBonusInfoByLevel, "tb"),
    FIELD(InfluenceRadiusFactor, "ir"),
    FIELD(MutationRequiredLevel, "r"),
    FIELD(FortificationLevelInfos, "tf"))

int32_t StaticTowerData::GetRequiredLevelForMutation(int32_t groupId) const {
    // A missing dictionary and a group without an entry both give 0.
    return MutationRequiredLevel ? MutationRequiredLevel.GetValueOrDefault(groupId) : 0;
}

Ref<const TowerUnitSlotInfo> StaticTowerData::GetUnitSlotById(int32_t id) const {
    if (!TowerUnitSlotsByLevel) return nullptr;
    // An id at indexes 2 and 5 gives the slot from index 2, whose price can differ from the later
    // one.
    for (int32_t level = 0; level < TowerUnitSlotsByLevel.Count(); ++level)
        if (auto slot = GetUnitSlot(level, id)) return slot;
    return nullptr;
}

Ref<const TowerUnitSlotInfo> StaticTowerData::GetUnitSlot(int32_t level, int32_t id) const {
    if (!TowerUnitSlotsByLevel || level < 0 || level >= TowerUnitSlotsByLevel.Count()) return nullptr;
    const auto& slots = TowerUnitSlotsByLevel[level];
    // The list of a single level can be null too, which counts as a level without slots.
    return slots ? slots.FirstOrDefault([id](const auto& slot) { return slot->Id == id; }) : nullptr;
}

Ref<const TowerFortificationLevelInfo> StaticTowerData::GetFortificationLevelInfo(int32_t typeId,
                                                                                  int32_t level) const {
    const auto* levels = FortificationLevelInfos ? FortificationLevelInfos.Find(typeId) : nullptr;
    // With 5 entries, level 1 reads index 0 and level 5 reads index 4, while 0 and 6 give null.
    return levels && level >= 1 && level <= levels->Count() ? (*levels)[level - 1] : nullptr;
}

}
