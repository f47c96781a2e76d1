/*
 * Registers the building configuration types with the fields they load and their short string
 * keys, and answers questions about what class of building a type is. Keys are scoped to their
 * type: "l" is UserLevel, LocalStorageLimit or NotApplyBonusForBuilding depending on the block.
 * The predicates read only GroupId, SlotKind and DefensiveKind of the same object, so they need
 * those fields to be filled in first and can be called in any order.
 */
#include "model/config/BuildingTypeInfo.h"

#include "base/Register.h"
#include "model/config/BuildingKinds.h"
#include "model/messages/KeyValuePairMutable.h"
#include "model/player/Resources.h"

namespace vantrel {

// A field and its key must stay paired, and a key must be unique within one type block. LevelInfos
// is inherited from LeveledTypeInfo, but it is registered with the type that derives from it.
VANTREL_TYPE(BuildingLevelRequirements, Object,
    FIELD(UserLevel, "l"))

VANTREL_TYPE(BuildingLevelInfo, Object,
    FIELD(Resources, "r"),
    FIELD(ProtectedResources, "p"),
    FIELD(StorageLimit, "s"),
    FIELD(LocalStorageLimit, "l"),
    FIELD(MiningAcceleration, "a"),
    FIELD(ConsumptionBonusPercent, "k"),
    FIELD(ConsumptionBonusPercents, "kp"),
    FIELD(TroopsAttackBonus, "ab"),
    FIELD(TroopsDefBonus, "db"),
    FIELD(TroopsMoveSpeedBonus, "sb"),
    FIELD(TroopsAcceleration, "b"),
    FIELD(BuildingAcceleration, "c"),
    FIELD(ResearchAcceleration, "d"),
    FIELD(NumberOfAllies, "e"),
    FIELD(CaravanQuantity, "f"),
    FIELD(CaravanCapacityPercent, "g"),
    FIELD(CaravanSpeed, "h"),
    FIELD(MineRadarRadius, "rr"),
    FIELD(TroopsTypeId, "w"),
    FIELD(DefenceBonusPoints, "x"),
    FIELD(DefenceIntelligencePoints, "y"),
    FIELD(CyborgsPerDay, "z"),
    FIELD(RepairSeconds, "t"),
    FIELD(RepairBoostAllowed, "rb"),
    FIELD(GemCraftLevelLimit, "i"),
    FIELD(FreeLossesResurrectionPercentAttack, "u"),
    FIELD(FreeLossesResurrectionPercentDefence, "ud"),
    FIELD(FreeLossesPowerLimit, "pl"),
    FIELD(PaidResurrectionBonusPercents, "pr"),
    FIELD(RobberyCountBonus, "m"),
    FIELD(ExperienceBonus, "eb"),
    FIELD(TroopsDefenceBonusGlobal, "td"),
    FIELD(TroopsAttackBonusGlobal, "ta"),
    FIELD(TroopsQueueHoursLimit, "j"),
    FIELD(TroopsQueueCountLimit, "n"),
    FIELD(TroopsOrderSizeLimit, "to"),
    FIELD(TroopsMovedToBunkerAfterFinished, "tb"),
    FIELD(AllianceHelpMaxMembersAbleToRespond, "mh"),
    FIELD(AllianceHelpMaxConstructionBoostSeconds, "ms"),
    FIELD(BiochipConversionSpeed, "bcs"),
    FIELD(DustBonus, "idb"),
    FIELD(IsAdditionalLevel, "v"),
    FIELD(RequirementsBySlot, "q"),
    FIELD(IsAllowHideTroops, "o"),
    FIELD(MaxHideTroopsPower, "oh"),
    FIELD(DynamicResourceMiningSpeedBonusPercent, "dr"),
    FIELD(TroopsMoveToBunker, "tm"),
    FIELD(BuildingsLimitBonus, "blb"),
    FIELD(ConsumptionBonusPercentsWithType, "kpb"),
    FIELD(BattleExperienceBonusPercents, "xp"),
    FIELD(LocationsOccupationBonus, "mo"),
    FIELD(DefenceBonusOnDynamicMines, "dmd"),
    FIELD(IncomingLimitResourceTypeDisabled, "ild"))

VANTREL_TYPE(BuildingTypeInfo, Object,
    FIELD(LevelInfos, "lc"),
    FIELD(GroupId, "g"),
    FIELD(DefensiveKind, "k"),
    FIELD(SlotKind, "s"),
    FIELD(Height, "h"),
    FIELD(CanBeBroken, "b"),
    FIELD(CanRepair, "r"),
    FIELD(CanRepairedByOwnerOnly, "o"),
    FIELD(CanBeDeleted, "d"),
    FIELD(BoostIsNotAllowed, "n"),
    FIELD(CancelIsNotAllowed, "c"),
    FIELD(NotApplyBonusForBuilding, "l"))

bool BuildingTypeInfo::IsFunctional() const noexcept {
    // Defensive and decor groups are left out, so a type in either of them is not functional,
    // whatever its SlotKind says.
    return IsAdministrative() || IsVantrel() || IsResource() || GroupId == BuildingGroupId::BlackMarket;
}

bool BuildingTypeInfo::IsMine() const noexcept {
    // Both conditions must hold. A resource building with another slot kind is not a mine, and
    // neither is one with an empty SlotKind, because an empty optional never equals a value.
    return IsResource() && (SlotKind == SlotKindId::ResourceCredits || SlotKind == SlotKindId::ResourceTitanite ||
                            SlotKind == SlotKindId::ResourceUranium);
}

bool BuildingTypeInfo::IsDecor() const noexcept {
    // Tests the group alone, so a wall or gate counts here only if its GroupId is one of these
    // four.
    return GroupId == BuildingGroupId::DecorForSector || GroupId == BuildingGroupId::DecorForWalls ||
           GroupId == BuildingGroupId::DecorForSectorAndWalls || GroupId == BuildingGroupId::DecorForLand;
}

// Tests DefensiveKind and not GroupId, so the result is independent of both IsDecor and
// IsDefensive. An empty kind gives false.
bool BuildingTypeInfo::IsDefensiveDecor() const noexcept {
    using Kind = vantrel::DefensiveKind;
    return DefensiveKind == Kind::Wall || DefensiveKind == Kind::Gate || DefensiveKind == Kind::Tower ||
           DefensiveKind == Kind::Robot;
}

bool BuildingTypeInfo::IsFutureBuilding() const noexcept {
    // The range includes both ends and depends on the numeric order of SlotKindId: a value placed
    // between FutureStandard and FutureGate becomes a future building. SlotKind is checked first
    // because dereferencing an empty optional is undefined.
    return SlotKind && *SlotKind >= SlotKindId::FutureStandard && *SlotKind <= SlotKindId::FutureGate;
}

}
