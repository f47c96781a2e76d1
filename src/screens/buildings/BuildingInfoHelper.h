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

/// Says what locks the next level of a building: a player level, an achievement, or another requirement (`Locked`), for
/// example another building. If nothing locks the next level, the state is `Unlocked` before the building is built, and
/// `Build` afterwards.
VANTREL_ENUM(BuildingStateType, int32_t, Locked = 0, Unlocked = 1, LockedRequireAchievement = 2, Build = 3,
             LockedByUserLevel = 4)
/// Says what the building's screen shows about the next level: its price and construction time (`ConstructionInfo`),
/// the missing requirements (`RequiredInfo`), or neither.
VANTREL_ENUM(BuildingConstructionInfoType, int32_t, ConstructionInfo = 0, RequiredInfo = 1, None = 2)

/// Helper functions for screens that show buildings.
class BuildingInfoHelper {
public:
    static BuildingStateType GetBuildingStateType(const SceneObject& building);
    static BuildingConstructionInfoType GetConstructionInfoType(const SceneObject& building, BuildingStateType state,
                                                                BuildingInfoMode mode);
    /// Returns true if the base shows a lock on the building, because the player or other buildings must first reach a
    /// certain level. Buildings above level 1 never show a lock, even if something is missing for their next level.
    static bool IsBuildingUILocked(const SceneObject& building);
    /// Returns true if the player can pay more to get the next level at once, without construction time.
    static bool IsInstantUpgradeAvailable(const SceneObject& building);

    /// Returns the objects that the player lacks for the next level, for example other buildings. The object with the
    /// highest required level comes first.
    static List<Ref<const RequiredObject>> GetRequiredObjects(const SceneObject& building);
    /// Returns the level of the raid that the player must win first, or null if no raid is missing.
    static std::optional<int32_t> GetRequiredRaid(const UserReadGuard& user, const SceneObject& building);
    /// Returns the player level that the next level of the building requires. Some buildings require a different player
    /// level on each slot. Returns null if the player's level isn't the reason why the building is locked.
    static std::optional<int32_t> GetRequiredUserLevel(const SceneObject& building, std::optional<int32_t> slotId);

    /// Returns the level of the building. If it isn't built yet, returns the first level.
    static int32_t GetBuildingLevel(const SceneObject& building);
    static String GetBuildingLevelString(const SceneObject& building);
    /// Returns hints about the building, for example from which level on its new troops move to the bunker
    /// automatically. Returns "" if there are no hints.
    static String GetExtraDescription(const SceneObject& building);
    /// Returns the defence points of the building's first level, or null if it has none.
    static std::optional<int32_t> GetDefencePoints(const SceneObjectType& type);
    static Ref<const BuildingLevelInfo> GetBuildingLevelInfo(const SceneObject& building);
};

class BuildingFormatHelper {
public:
    /// Returns the name of the building. For towers and robots, it begins with "Defence:", and for decorations with
    /// "Decoration:".
    static String GetFormattedBuildingString(const Ref<const SceneObjectType>& type);
};

}
