#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MovingUnitCount;
class SceneObject;
class SceneObjectType;
enum class InventoryItemTier : int32_t;

class TechnologyWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnChanged{"Technologies.OnChanged"};

    /// Those that were ever begun. Never absent.
    List<Ref<SceneObject>> Get() const;
    bool HasActiveTechnology(int32_t typeId, int32_t level) const;
    List<Ref<SceneObject>> TechnologiesInProgress() const;
    bool IsTechnologyInProgress() const { return !TechnologiesInProgress().IsNullOrEmpty(); }
    List<DateTime> GetTechnologyFinishTimes() const;
    /// How many marches of each kind may be on their way at once.
    Ref<MovingUnitCount> GetMovingUnitCountLimit() const;
    /// How long all troops in hospital together may take to heal.
    TimeSpan GetHospitalHealingQueueLimit() const;
    /// How much more dust items of that tier give.
    double GetDustBonusCoeff(InventoryItemTier tier) const;
    static bool TechnologyRequiresDrawings(const SceneObjectType& type);
};

class TechnologyWrapper : public TechnologyWrapperReadOnly {
public:
    using TechnologyWrapperReadOnly::TechnologyWrapperReadOnly;

    void Add(const Ref<SceneObject>& technology);
    void Remove(const Ref<SceneObject>& technology);
    /// A certain technology gives a mining bonus for good.
    void TrySetMiningBonus();
};

}
