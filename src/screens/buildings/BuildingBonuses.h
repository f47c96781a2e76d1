#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class BuildingLevelInfo;
class SceneObjectType;
class UserReadGuard;
enum class ResourceTypeId : int32_t;

/// What buildings are good for, in the order shown.
VANTREL_ENUM(BuildingBonusType, int32_t,
    ResourceProduction = 0, ResourceStorageLimit = 1, ResourceMiningAcceleration = 2, ResourceProtection = 3,
    ResourceLocalStorageLimit = 4, ConsumptionBonusPercent = 5, TroopsAttackBonus = 6, TroopsDefBonus = 7,
    BuildingAcceleration = 8, ResearchAcceleration = 9, NumberOfAllies = 10, CaravanQuantity = 11,
    CaravanCapacityPercent = 12, CaravanSpeed = 13, MineRadarRadius = 14, DefenceBonusPoints = 15,
    DefenceIntelligencePoints = 16, GemCraftLevelLimit = 17, FreeLossesResurrectionPower = 18,
    FreeOffenseResurrection = 19, FreeDefenseResurrection = 20, TroopsQueueHoursLimit = 21, TroopsQueueCountLimit = 22,
    TroopsOrderSizeLimit = 23, InfantryMovedToBunkerAfterFinished = 24, AllianceHelpMaxMembersAbleToRespond = 25,
    AllianceHelpMaxConstructionBoostSeconds = 26, MaxHideTroopsPower = 27, TroopsAccelerationHiring = 28,
    ScrewsStorage = 29, DynamicResourceMiningSpeedBonusPercent = 30, TroopsOffAndDefBonus = 31, FreeResurrection = 32,
    ArtilleryMovedToBunkerAfterFinished = 33, ArmouredMovedToBunkerAfterFinished = 34,
    AerospaceMovedToBunkerAfterFinished = 35, DefenceBonusPercent = 36, BattleExperienceBonusPercents = 37,
    HeroItemsSellingDust = 38, BiochipConversionSpeed = 39, DynamicMinesDefenceBonus = 40,
    TroopsAccelerationMoving = 41)

/// One thing that a level of a building gives, as the player reads it.
struct BuildingBonus {
    BuildingBonusType Type{};
    /// What it is an amount of.
    std::optional<ResourceTypeId> Resource;
    String Value;

    String Name() const;
    /// It comes on top of what the building is for, with some levels only.
    bool IsExtra() const;
    bool IsSameKind(const BuildingBonus& other) const { return Type == other.Type && Resource == other.Resource; }
    bool operator==(const BuildingBonus&) const = default;
};

/// Of the robot that defends with that level, 0 for none.
double GetRobotPower(const UserReadGuard& user, const BuildingLevelInfo& level);

/// All that the level gives, in order; empty for none.
List<BuildingBonus> GetBuildingBonuses(const UserReadGuard& user, const SceneObjectType& type, int32_t level);

}
