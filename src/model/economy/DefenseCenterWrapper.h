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
class DefenseCenterWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DefenseCenter.OnChanged"};

    /// Returns the technologies of the defence centre that the player has bought, or null if there are none.
    const Ref<vantrel::DefenseCenterData>& DefenseCenterData() const;
    /// Returns the player's technology of this type, or null if the player hasn't bought it.
    Ref<SceneObject> GetLearnedTechnology(int32_t techTypeId) const;
    /// Returns the technologies of the defence centre that the player has bought, or an empty list.
    List<Ref<SceneObject>> GetLearnedTechnologies() const;
    static List<Ref<const SceneObjectType>> GetDefenseCenterTechTypes();
    /// Returns how many defence points the technologies of the defence centre add to the base.
    double GetDefenseCenterBonus() const;
    /// Converts defence points to the percentage that the screens show. 100 points are 1 percent.
    static double ConvertDefenceBonusToPercentage(double points);

    // Return the highest sum of levels that the player's turrets can reach, and the current sum. The first one includes
    // turrets that the player can still build in empty slots. Careful: only the second one includes turrets in
    // construction or in an upgrade.
    int32_t GetPossibleTurretUpgradesCount() const;
    int32_t GetCurrentUpgradedLevelsTurretsCount() const;
    int32_t GetMaximumTurretLevel() const;
    // Return how far the player's robots can be upgraded, and how far they are upgraded now. A robot of the weakest
    // type counts as 1, a robot of the next type as 2, and so on. Both results are sums for all robots.
    int32_t GetPossibleRobotsUpgradesCount() const;
    int32_t GetCurrentUpgradedLevelsRobotsCount() const;

    List<Ref<ExternalBuilding>> GetBuiltDefenceExternalBuildings() const;
    /// Returns the defence points of the radar.
    double GetRadarDef() const;

    void AddTechnology(int32_t techTypeId, int32_t level);
    // The following functions do nothing if the player doesn't have the technology.
    void SetTechnologyLevel(int32_t techTypeId, int32_t level);
    void RemoveTechnology(int32_t techTypeId);

private:
    /// Returns the buildings in slots of this kind, for example all turrets. Leaves out broken buildings, because they
    /// don't defend the base.
    List<Ref<SceneObject>> GetBuildings(SlotKindId slotKind) const;
};

}
