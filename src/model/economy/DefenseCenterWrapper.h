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

/// Technologies that strengthen the sector's defence, and what the rest of it has come to.
class DefenseCenterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DefenseCenter.OnChanged"};

    /// Null before the first purchase.
    const Ref<vantrel::DefenseCenterData>& DefenseCenterData() const;
    /// Null when it was never bought.
    Ref<SceneObject> GetLearnedTechnology(int32_t techTypeId) const;
    /// Never absent.
    List<Ref<SceneObject>> GetLearnedTechologies() const;
    static List<Ref<const SceneObjectType>> GetDefenseCenterTechTypes();
    /// Defence points.
    double GetDefenseCenterBonus() const;
    /// In percent.
    static double ConvertDefenseBonusToPercentage(double points);

    // Levels of the turrets, bought and possible. An empty slot has room for all levels of one.
    int32_t GetPossibleTurretUpgradesCount() const;
    int32_t GetCurrentUpgradedLevelsTurretsCount() const;
    int32_t GetMaximumTurretLevel() const;
    // Steps of the robots: each stronger type is one.
    int32_t GetPossibleRobotsUpgradesCount() const;
    int32_t GetCurrentUpgradedLevelsRobotsCount() const;

    List<Ref<ExternalBuilding>> GetBuiltDefenseExternalBuildings() const;
    /// Defence points of the radar.
    double GetRadarDef() const;

private:
    /// Those that aren't broken.
    List<Ref<SceneObject>> GetBuildings(SlotKindId slotKind) const;
};

class DefenseCenterWrapper : public DefenseCenterWrapperReadOnly {
public:
    using DefenseCenterWrapperReadOnly::DefenseCenterWrapperReadOnly;

    void AddTechnology(int32_t techTypeId, int32_t level);
    // Do nothing when it was never bought.
    void SetTechnologyLevel(int32_t techTypeId, int32_t level);
    void RemoveTechnology(int32_t techTypeId);
};

}
