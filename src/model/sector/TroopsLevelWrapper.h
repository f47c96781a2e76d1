#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsLevelWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TroopsLevelWrapper.OnChanged"};
};

class TroopsLevelWrapper : public TroopsLevelWrapperReadOnly {
public:
    using TroopsLevelWrapperReadOnly::TroopsLevelWrapperReadOnly;

    /// Below 0 to take some.
    void AddBattleExperience(int32_t tierId, double experience);
};

}
