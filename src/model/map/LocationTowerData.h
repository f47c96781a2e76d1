#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class TowerFortificationLevelInfo;
class Troops;
enum class TroopsOrderId : int32_t;

VANTREL_ENUM(TowerFortificationTypeId, int32_t, Infantry = 0, Artillery = 1, Armoured = 2, Aerospace = 3)

class ResourceTransfer : public Object {
    VANTREL_OBJECT(ResourceTransfer)
    int64_t UserId = 0;
    DateTime Date;
    Ref<vantrel::Resources> Resources;
};

class AntigenMutation : public Object {
    VANTREL_OBJECT(AntigenMutation)
    int64_t UserId = 0;
    DateTime Date;
    double AntigenSpent = 0;
};

class AntigenTransfer : public Object {
    VANTREL_OBJECT(AntigenTransfer)
    int64_t UserId = 0;
    DateTime Date;
    double AntigenSent = 0;
    int64_t SourceTowerId = 0;
    int64_t TargetTowerId = 0;
};

class TroopsTransfer : public Object {
    VANTREL_OBJECT(TroopsTransfer)
    int64_t UserId = 0;
    DateTime TransferDate;
    TroopsOrderId OrderId{};
    Ref<vantrel::Troops> Troops;
};

class TowerUnitSlot : public Object {
    VANTREL_OBJECT(TowerUnitSlot)
    int32_t SlotId = 0;
    bool Bought = false;
    std::optional<int64_t> UserId;  // the owner of the troops in this slot, or null if it is empty

    bool IsFree() const noexcept { return Bought && !UserId; }
};

// A tower and its fortifications are upgraded in the same way: players contribute resources until the price of the next
// level is paid. Then the upgrade starts and takes a while. Only the server finishes it.

class TowerFortification : public Object {
    VANTREL_OBJECT(TowerFortification)
    TowerFortificationTypeId TypeId{};
    int32_t Level = 0;
    std::optional<DateTime> StartUpgradeTime;
    std::optional<DateTime> FinishUpgradeTime;
    Ref<vantrel::Resources> Resources;  // contributed so far for the next level
    List<Ref<ResourceTransfer>> ResourceTransferHistory;  // newest first

    bool IsMaxLevel() const;
    /// Returns the configuration of the next level, or null at the highest level.
    Ref<const TowerFortificationLevelInfo> GetNextLevelInfo() const;
    bool IsFullResourcesStorage() const;
    /// Adds as much of the offered resources as the next level still needs. Returns the part that was added.
    Ref<vantrel::Resources> AddResources(const vantrel::Resources& offered);
    void AddResourcesHistory(const Ref<ResourceTransfer>& item);
    void StartUpgrade(DateTime startTime);
    void FinishUpgrade();
};

class TowerFortificationData : public Object {
    VANTREL_OBJECT(TowerFortificationData)
    List<Ref<TowerFortification>> Fortifications;  // at most one of each type
};

class LocationTowerData : public Object {
    VANTREL_OBJECT(LocationTowerData)
    int32_t Level = 0;  // starts at 1
    std::optional<int32_t> BonusLevel;
    Ref<vantrel::Resources> Resources;  // contributed so far for the next level
    List<Ref<ResourceTransfer>> ResourceTransferHistory;  // newest first
    std::optional<DateTime> ConsumptionStartTime;
    std::optional<DateTime> LastDowngradeTime;
    std::optional<DateTime> LastTowerGuardAttackTime;
    std::optional<DateTime> NextTowerGuardAttackTime;
    bool NextTowerGuardAttackIsIntelligence = false;
    double GuardPowerLimit = 0;
    double Antigen = 0;
    List<Ref<AntigenMutation>> AntigenMutationHistory;  // oldest first
    List<Ref<AntigenTransfer>> AntigenTransferHistory;  // oldest first
    List<Ref<TroopsTransfer>> TroopsTransferHistory;
    List<Ref<TowerUnitSlot>> UnitSlots;
    int64_t Number = 0;  // shown to players
    Ref<TowerFortificationData> FortificationData;
    std::optional<DateTime> UpgradeStartTime;
    std::optional<DateTime> UpgradeFinishTime;

    static constexpr int32_t ResourceTransferHistoryMaxCount = 30;

    /// Returns how much titanite, uranium and money the next level costs.
    Ref<vantrel::Resources> GetResourcesUpgradePrice() const;
    bool IsFullResourcesStorage() const;
    /// Adds as much of the offered resources as the next level still needs. Returns the part that was added.
    Ref<vantrel::Resources> AddResources(const vantrel::Resources& offered);
    void AddResourcesHistory(const Ref<ResourceTransfer>& item);
    void StartUpgrade(DateTime startTime);
    void FinishUpgrade();

    /// Troops in a tower stand in slots. Returns the slot with this id, or null if the tower has no such slot.
    Ref<TowerUnitSlot> GetUnitSlot(int32_t id) const;
    /// Call this after the tower's level has changed, because each level has its own slots. Replaces the slots by those
    /// of the new level. Troops stay in the tower, and players don't have to buy an equal slot again.
    void UpgradeUnitSlotsToCurrentLevel();

    /// Returns the tower's fortification of this type, or null if the tower doesn't have it yet.
    /// GetOrAddFortification() creates a missing fortification.
    Ref<TowerFortification> GetFortification(TowerFortificationTypeId typeId) const;
    TowerFortification& GetOrAddFortification(TowerFortificationTypeId typeId);
};

}
