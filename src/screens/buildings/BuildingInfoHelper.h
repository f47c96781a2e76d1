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

/// Where a building stands on its way.
VANTREL_ENUM(BuildingStateType, int32_t, Locked = 0, Unlocked = 1, LockedRequireAchievement = 2, Build = 3,
             LockedByUserLevel = 4)
/// What its screen offers: to build and upgrade, what must come first, or nothing.
VANTREL_ENUM(BuildingConstructionInfoType, int32_t, ConstructionInfo = 0, RequiredInfo = 1, None = 2)

/// What screens say of a building.
class BuildingInfoHelper {
public:
    static BuildingStateType GetBuildingStateType(const SceneObject& building);
    static BuildingConstructionInfoType GetConstructionInfoType(const SceneObject& building, BuildingStateType state,
                                                                BuildingInfoMode mode);
    /// Whether something else must come first: a level of the player or of other buildings. Only for one that hasn't
    /// got far itself.
    static bool IsBuildingUILocked(const SceneObject& building);
    /// Whether the next level can be had at once.
    static bool IsInstantUpgradeAvailable(const SceneObject& building);

    /// What is missing, the highest levels first. Absent when nothing is.
    static List<Ref<const RequiredObject>> GetRequiredObjects(const SceneObject& building);
    /// The level of a raid that has to be won first.
    static std::optional<int32_t> GetRequiredRaid(const UserReadGuard& user, const SceneObject& building);
    /// The player's level that the slot or the building asks for, when it is that or a raid which is missing.
    static std::optional<int32_t> GetRequiredUserLevel(const SceneObject& building, std::optional<int32_t> slotId);

    /// The level that is shown: its own, or for one that isn't built the first.
    static int32_t GetBuildingLevel(const SceneObject& building);
    static String GetBuildingLevelString(const SceneObject& building);
    /// Advice on how to use it, and what else its next level takes or brings.
    static String GetExtraDescription(const SceneObject& building);
    /// Of the first level.
    static std::optional<int32_t> GetDefencePoints(const SceneObjectType& type);
    static Ref<const BuildingLevelInfo> GetBuildingLevelInfo(const SceneObject& building);
};

class BuildingFormatHelper {
public:
    /// "Barracks", with what kind of building that is where it matters.
    static String GetFormatedBuildingString(const Ref<const SceneObjectType>& type);
};

}
