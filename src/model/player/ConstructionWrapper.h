#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

/// Events about construction boosts and caravans. The data itself is in `UserReadGuard::ConstructionData`. The events
/// about a single object are in its `Buyable` and `Constructible`.
class ConstructionWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ResourceMiningBoostsChanged{"ConstructionWrapper.ResourceMiningBoostsChanged"};
    const UserEvent<> CaravanCapacityPercentBoostChanged{"ConstructionWrapper.CaravanCapacityPercentBoostChanged"};

    /// Returns true if the next level of this building has a storage of its own, from which the player collects the
    /// resources that the building produces.
    static bool CheckLocalStorage(const SceneObject& so);
};

}
