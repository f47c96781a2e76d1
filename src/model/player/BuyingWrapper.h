#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class BuyingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Whether the object's next level can be bought for gold at once.
    static bool IsInstantUpgradeAvailable(const SceneObject& object);
};

}
