#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DefenseCenterData;
class ExternalBuilding;
class SceneObject;
class SceneObjectType;
enum class SlotKindId : int32_t;

/// The technologies that strengthen the defence of the base, and an overview of its turrets, robots and radar.
class DefenseCenterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DefenseCenter.OnChanged"};

    /// Returns the technologies of the defence centre that the player has bought, or null if there are none.
    const Ref<vantrel::DefenseCenterData>& DefenseCenterData() const;
    /// Returns the player's technology of this type, or null if the player hasn't bought it.
    Ref<SceneObject> GetLearnedTechnology(int32_t techTypeId) const;
    /// Returns the technologies of the defence centre that the player has bought, or an empty list.
    List<Ref<SceneObject>> GetLearnedTechologies() const;
    static List<Ref<const SceneObjectType>> GetDefenseCenterTechTypes();
    /// Returns how many defence points the technologies of the defence centre add to the base.
    double GetDefenseCenterBonus() const;
    /// Converts defence points to the percentage that the screens show. 100 points are 1 percent.
    static double ConvertDefenseBonusToPercentage(double points);

    // Return how many levels all turrets together could have, and how many they have now. The possible levels include
    // those of turrets that the player can still build in empty slots. Careful: only the second function counts turrets
    // whose construction or upgrade is in progress.
    int32_t GetPossibleTurretUpgradesCount() const;
    int32_t GetCurrentUpgradedLevelsTurretsCount() const;
    int32_t GetMaximumTurretLevel() const;
    // Return how many upgrades all robots together could have, and how many they have now. A robot of the weakest type
    // counts as one upgrade, the next type as two, and so on.
    int32_t GetPossibleRobotsUpgradesCount() const;
    int32_t GetCurrentUpgradedLevelsRobotsCount() const;

    List<Ref<ExternalBuilding>> GetBuiltDefenseExternalBuildings() const;
    /// Returns the defence points of the radar.
    double GetRadarDef() const;

private:
    /// Returns the buildings in slots of this kind, for example all turrets. Leaves out broken buildings.
    List<Ref<SceneObject>> GetBuildings(SlotKindId slotKind) const;
};

class DefenseCenterWrapper : public DefenseCenterWrapperReadOnly {
public:
    using DefenseCenterWrapperReadOnly::DefenseCenterWrapperReadOnly;

    void AddTechnology(int32_t techTypeId, int32_t level);
    // The following functions do nothing if the player doesn't have the technology.
    void SetTechnologyLevel(int32_t techTypeId, int32_t level);
    void RemoveTechnology(int32_t techTypeId);
};

}
