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

/// Types of bonuses that buildings have. They are shown in this order.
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

/// A bonus that a building has at a certain level, as shown to the player.
struct BuildingBonus {
    BuildingBonusType Type{};
    /// The type of resource, if the bonus is an amount of resources.
    std::optional<ResourceTypeId> Resource;
    String Value;

    String Name() const;
    /// Returns true if this is the bonus that sends newly trained troops to the bunker automatically.
    bool MovesTroopsToBunker() const;
    bool IsSameKind(const BuildingBonus& other) const { return Type == other.Type && Resource == other.Resource; }
    bool operator==(const BuildingBonus&) const = default;
};

/// Some buildings are robots that defend the base. Returns the power of the robot at this level, or 0 if the building
/// isn't a robot.
double GetRobotPower(const UserReadGuard& user, const BuildingLevelInfo& level);

/// Returns all bonuses of this level in the order in which they are shown. The list is empty if there are none.
List<BuildingBonus> GetBuildingBonuses(const UserReadGuard& user, const SceneObjectType& type, int32_t level);

}
