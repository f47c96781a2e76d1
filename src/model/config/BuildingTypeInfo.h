/*
 * Describes a building type and what each of its levels provides. BuildingTypeInfo holds the
 * properties shared by all levels and inherits a list of BuildingLevelInfo, which is looked up by
 * level number through LeveledTypeInfo. A level info in turn can hold requirements by slot. The
 * group, slot kind and defensive kind are separate classifications, and the Is... methods combine
 * them.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "model/config/BuildingKinds.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

/* A declaration is enough here because Resources is only used through Ref. Code that reads its
   members has to include the full definition. */
class Resources;
template <class K, class V>
class KeyValuePairMutable;
/* An enum with a fixed underlying type is complete once declared, so it can be stored in optionals
   and lists. The underlying type must match the one in the definition. */
enum class DefensiveKind : int32_t;
enum class ResourceTypeId : int32_t;
enum class SlotKindId : int32_t;

VANTREL_ENUM(BonusTypeId, int32_t, Standard = 0, Special = 1)

VANTREL_ENUM(ConsumptionBonusCategory, int32_t, HousingEstate = 0)

class BuildingLevelRequirements : public Object {
    VANTREL_OBJECT(BuildingLevelRequirements)
    int32_t UserLevel = 0;
};

/* Values of one level. Optional fields keep "not set" apart from 0, while plain numbers and flags
   read as 0 or false when nothing was set. Check an optional before dereferencing it. */
class BuildingLevelInfo : public Object {
    VANTREL_OBJECT(BuildingLevelInfo)
    Ref<const vantrel::Resources> Resources;
    /* The vantrel:: prefix is needed because the member Resources hides the class of the same name
       inside this scope. */
    Ref<const vantrel::Resources> ProtectedResources;
    Ref<const vantrel::Resources> StorageLimit;
    Ref<const vantrel::Resources> LocalStorageLimit;
    Ref<const vantrel::Resources> MiningAcceleration;
    double ConsumptionBonusPercent = 0;
    Dictionary<int32_t, double> ConsumptionBonusPercents;
    Dictionary<int32_t, int32_t> TroopsAttackBonus;
    Dictionary<int32_t, int32_t> TroopsDefBonus;
    Dictionary<int32_t, int32_t> TroopsMoveSpeedBonus;
    Dictionary<int32_t, int32_t> TroopsAcceleration;
    std::optional<int32_t> BuildingAcceleration;
    std::optional<int32_t> ResearchAcceleration;
    std::optional<int32_t> NumberOfAllies;
    std::optional<int32_t> CaravanQuantity;
    std::optional<int32_t> CaravanCapacityPercent;
    std::optional<int32_t> CaravanSpeed;
    std::optional<int32_t> MineRadarRadius;
    std::optional<int32_t> TroopsTypeId;
    std::optional<int32_t> DefenceBonusPoints;
    std::optional<int32_t> DefenceIntelligencePoints;
    std::optional<int32_t> CyborgsPerDay;
    std::optional<int64_t> RepairSeconds;
    bool RepairBoostAllowed = false;
    std::optional<int32_t> GemCraftLevelLimit;
    std::optional<double> FreeLossesResurrectionPercentAttack;
    std::optional<double> FreeLossesResurrectionPercentDefence;
    std::optional<double> FreeLossesPowerLimit;
    double PaidResurrectionBonusPercents = 0;
    int32_t RobberyCountBonus = 0;
    std::optional<int32_t> ExperienceBonus;
    std::optional<int32_t> TroopsDefenceBonusGlobal;
    std::optional<int32_t> TroopsAttackBonusGlobal;
    /* Hours are fractional, whereas the count and order size limits below are 64-bit whole
       numbers. */
    Dictionary<int32_t, double> TroopsQueueHoursLimit;
    Dictionary<int32_t, int64_t> TroopsQueueCountLimit;
    Dictionary<int32_t, int64_t> TroopsOrderSizeLimit;
    Dictionary<int32_t, double> TroopsMovedToBunkerAfterFinished;
    int32_t AllianceHelpMaxMembersAbleToRespond = 0;
    int32_t AllianceHelpMaxConstructionBoostSeconds = 0;
    int32_t BiochipConversionSpeed = 0;
    int32_t DustBonus = 0;
    bool IsAdditionalLevel = false;
    Dictionary<int32_t, Ref<const BuildingLevelRequirements>> RequirementsBySlot;
    bool IsAllowHideTroops = false;
    std::optional<int64_t> MaxHideTroopsPower;
    Ref<const vantrel::Resources> DynamicResourceMiningSpeedBonusPercent;
    List<int32_t> TroopsMoveToBunker;
    Dictionary<int32_t, int32_t> BuildingsLimitBonus;
    /* Each dictionary key maps to a single pair of bonus type and value, so one key can't carry
       both a Standard and a Special bonus. */
    Dictionary<int32_t, Ref<const KeyValuePairMutable<BonusTypeId, int32_t>>> ConsumptionBonusPercentsWithType;
    Dictionary<int32_t, int32_t> BattleExperienceBonusPercents;
    std::optional<int32_t> LocationsOccupationBonus;
    int32_t DefenceBonusOnDynamicMines = 0;
    List<ResourceTypeId> IncomingLimitResourceTypeDisabled;
};

/* Levels start at 1 while the list starts at 0: GetLevelInfo(3) returns LevelInfos[2]. Level 0 and
   levels above the list size give null, so callers must check the result. */
class BuildingTypeInfo : public Object, public LeveledTypeInfo<BuildingLevelInfo> {
    VANTREL_OBJECT(BuildingTypeInfo)
    BuildingGroupId GroupId{};
    /* Empty for types without a defensive kind, which makes IsDefensiveDecor false. The enum needs
       its namespace because this member hides its name. */
    std::optional<vantrel::DefensiveKind> DefensiveKind;
    /* When empty, IsMine and IsFutureBuilding are both false. */
    std::optional<SlotKindId> SlotKind;
    int32_t Height = 0;
    bool CanBeBroken = false;
    bool CanRepair = false;
    bool CanRepairedByOwnerOnly = false;
    bool CanBeDeleted = false;
    /* This flag and the two after it are negative: the default false means that no restriction is
       set. */
    bool BoostIsNotAllowed = false;
    bool CancelIsNotAllowed = false;
    bool NotApplyBonusForBuilding = false;

    bool IsFunctional() const noexcept;
    bool IsVantrel() const noexcept { return GroupId == BuildingGroupId::Vantrel; }
    bool IsResource() const noexcept { return GroupId == BuildingGroupId::Resource; }
    bool IsAdministrative() const noexcept { return GroupId == BuildingGroupId::Administrative; }
    /* Looks at the group only and can differ from IsDefensiveDecor, which looks at the defensive
       kind. */
    bool IsDefensive() const noexcept { return GroupId == BuildingGroupId::Defensive; }
    bool IsMine() const noexcept;
    bool IsDecor() const noexcept;
    bool IsDefensiveDecor() const noexcept;
    bool IsFutureBuilding() const noexcept;
};

}
