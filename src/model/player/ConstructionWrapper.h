#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

/// The construction data itself is `UserReadGuard::ConstructionData`. What happens to one object is told by the events
/// of its `Buyable` and `Constructable`.
class ConstructionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ResourceMiningBoostsChanged{"ConstructionWrapper.ResourceMiningBoostsChanged"};
    const UserEvent<> CaravanCapacityPercentBoostChanged{"ConstructionWrapper.CaravanCapacityPercentBoostChanged"};

    /// Whether the object's next level mines into a store of its own.
    static bool CheckLocalStorage(const SceneObject& so);
};

class ConstructionWrapper : public ConstructionWrapperReadOnly {
public:
    using ConstructionWrapperReadOnly::ConstructionWrapperReadOnly;
};

}
