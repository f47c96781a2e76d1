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
    std::optional<int64_t> UserId;  // whose troops are in it

    bool IsFree() const noexcept { return Bought && !UserId; }
};

// A tower and each of its fortifications rise alike: players give resources until the price of the next level is there,
// then the upgrade takes its time. The client never ends it by itself.

class TowerFortification : public Object {
    VANTREL_OBJECT(TowerFortification)
    TowerFortificationTypeId TypeId{};
    int32_t Level = 0;
    std::optional<DateTime> StartUpgradeTime;
    std::optional<DateTime> FinishUpgradeTime;
    Ref<vantrel::Resources> Resources;  // given toward the next level
    List<Ref<ResourceTransfer>> ResourceTransferHistory;  // newest first

    bool IsMaxLevel() const;
    /// The next level; null above the highest.
    Ref<const TowerFortificationLevelInfo> GetNextLevelInfo() const;
    bool IsFullResourcesStorage() const;
    /// Takes of what is offered as much as is missing, and gives that.
    Ref<vantrel::Resources> AddResources(const vantrel::Resources& offered);
    void AddResourcesHistory(const Ref<ResourceTransfer>& item);
    void StartUpgrade(DateTime startTime);
    void FinishUpgrade();
};

class TowerFortificationData : public Object {
    VANTREL_OBJECT(TowerFortificationData)
    List<Ref<TowerFortification>> Fortifications;  // one of a type
};

class LocationTowerData : public Object {
    VANTREL_OBJECT(LocationTowerData)
    int32_t Level = 0;  // from 1
    std::optional<int32_t> BonusLevel;
    Ref<vantrel::Resources> Resources;  // given toward the next level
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

    /// How many contributions are kept.
    static constexpr int32_t ResourceTransferHistoryMaxCount = 30;

    /// Only what players give: no gold.
    Ref<vantrel::Resources> GetResourcesUpgradePrice() const;
    bool IsFullResourcesStorage() const;
    /// Takes of what is offered as much as is missing, and gives that.
    Ref<vantrel::Resources> AddResources(const vantrel::Resources& offered);
    void AddResourcesHistory(const Ref<ResourceTransfer>& item);
    void StartUpgrade(DateTime startTime);
    void FinishUpgrade();

    /// Null when there is none.
    Ref<TowerUnitSlot> GetUnitSlot(int32_t id) const;
    /// Those of the level in place of the ones before. Who stands in one stays, and what was paid for counts again.
    void UpgradeUnitSlotsToCurrentLevel();

    /// Null when there is none; the other one makes it then.
    Ref<TowerFortification> GetFortification(TowerFortificationTypeId typeId) const;
    TowerFortification& GetOrAddFortification(TowerFortificationTypeId typeId);
};

}
