#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class Resources;

class TowerUnitSlotInfo : public Object {
    VANTREL_OBJECT(TowerUnitSlotInfo)
    int32_t Id = 0;
    Ref<const Resources> Price;

    bool IsPayFree() const noexcept { return Price == nullptr; }
    bool IsPaid() const noexcept { return Price != nullptr; }
};

class TowerBonusLevelInfo : public Object {
    VANTREL_OBJECT(TowerBonusLevelInfo)
    int32_t DefencePercent = 0;
    int32_t AntigenLimit = 0;
    int32_t MaxAttackPowerInAntigen = 0;
    double SignalPercent = 0;
};

class TowerFortificationLevelInfo : public Object {
    VANTREL_OBJECT(TowerFortificationLevelInfo)
    Ref<const Resources> Price;
    double ConstructionSeconds = 0;
    Dictionary<int32_t, int32_t> DefenceTroopsBonusByGroupId;
    int32_t RequiredTowerLevel = 0;
    Dictionary<int32_t, int32_t> RequiredLevelFortifications;
};

class StaticTowerData : public Object {
    VANTREL_OBJECT(StaticTowerData)
    List<Ref<const Resources>> UpgradePrice;
    List<int32_t> UpgradeSeconds;
    int32_t MaximumTowerLevel = 0;
    List<double> AntigenLimitByLevel;
    double AntigenTransferDistanceStep = 0;
    List<double> AntigenTransferPenaltyForDistanceSteps;
    double AntigenTransferMaxDistance = 0;
    double AntigenTransferPenaltyPerTowerLevel = 0;
    List<List<Ref<const TowerUnitSlotInfo>>> TowerUnitSlotsByLevel;
    List<Ref<const TowerBonusLevelInfo>> TowerBonusInfoByLevel;
    int32_t InfluenceRadiusFactor = 0;
    Dictionary<int32_t, int32_t> MutationRequiredLevel;
    Dictionary<int32_t, List<Ref<const TowerFortificationLevelInfo>>> FortificationLevelInfos;

    int32_t GetRequiredLevelForMutation(int32_t groupId) const;
    /// Troops that defend a tower need a slot. Each tower level has its own list of slots, and a slot can be in several
    /// lists. Returns the slot with this id from the list of the lowest level that has it, or null if no level has it.
    Ref<const TowerUnitSlotInfo> GetUnitSlotById(int32_t id) const;
    /// Returns the troop slot with this id at a tower level, or null if this level doesn't have the slot. `level` is an
    /// index, so pass 0 for a tower of level 1.
    Ref<const TowerUnitSlotInfo> GetUnitSlot(int32_t level, int32_t id) const;
    Ref<const TowerFortificationLevelInfo> GetFortificationLevelInfo(int32_t typeId, int32_t level) const;
};

}
