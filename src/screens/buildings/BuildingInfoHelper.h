#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class BuildingLevelInfo;
class RequiredObject;
class SceneObject;
class SceneObjectType;
class UserReadGuard;
enum class BuildingInfoMode : int32_t;

/// Says whether the player can build or upgrade a building. `Unlocked`: the player can build it. `Build`: it already
/// exists. `Locked`, `LockedRequireAchievement` and `LockedByUserLevel`: another object, an achievement or a player
/// level is missing.
VANTREL_ENUM(BuildingStateType, int32_t, Locked = 0, Unlocked = 1, LockedRequireAchievement = 2, Build = 3,
             LockedByUserLevel = 4)
/// The part of the building's screen that is visible: the construction, the missing requirements or neither.
VANTREL_ENUM(BuildingConstructionInfoType, int32_t, ConstructionInfo = 0, RequiredInfo = 1, None = 2)

/// Helper functions for screens that show buildings.
class BuildingInfoHelper {
public:
    static BuildingStateType GetBuildingStateType(const SceneObject& building);
    static BuildingConstructionInfoType GetConstructionInfoType(const SceneObject& building, BuildingStateType state,
                                                                BuildingInfoMode mode);
    /// Returns true if the building is locked until the player or other buildings have reached a certain level. Always
    /// returns false for buildings above level 1.
    static bool IsBuildingUILocked(const SceneObject& building);
    /// Returns true if the player can buy the next level without waiting.
    static bool IsInstantUpgradeAvailable(const SceneObject& building);

    /// Returns the missing requirements, starting with the highest level. Returns null if nothing is missing.
    static List<Ref<const RequiredObject>> GetRequiredObjects(const SceneObject& building);
    /// Returns the level of the raid that the player must win first, or null if no raid is missing.
    static std::optional<int32_t> GetRequiredRaid(const UserReadGuard& user, const SceneObject& building);
    /// Returns the player level that the building or its slot requires. Returns null if the player's level isn't the
    /// reason why the building is locked.
    static std::optional<int32_t> GetRequiredUserLevel(const SceneObject& building, std::optional<int32_t> slotId);

    /// Returns the level of the building. If it isn't built yet, returns the first level.
    static int32_t GetBuildingLevel(const SceneObject& building);
    static String GetBuildingLevelString(const SceneObject& building);
    /// Returns advice about the building and hints about its next level.
    static String GetExtraDescription(const SceneObject& building);
    /// Returns the defence points of the building's first level, or null if it has none.
    static std::optional<int32_t> GetDefencePoints(const SceneObjectType& type);
    static Ref<const BuildingLevelInfo> GetBuildingLevelInfo(const SceneObject& building);
};

class BuildingFormatHelper {
public:
    /// Returns the name of the building. Some names also contain the type of the building.
    static String GetFormatedBuildingString(const Ref<const SceneObjectType>& type);
};

}
