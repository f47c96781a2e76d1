#pragma once

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MonsterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"MonsterWrapper.OnChanged"};
};

class MonsterWrapper : public MonsterWrapperReadOnly {
public:
    using MonsterWrapperReadOnly::MonsterWrapperReadOnly;

    /// Energy comes back by the hour, up to its limit. Tells the player once, at `time`, that it is full.
    void ProcessEnergyMining(double hours, DateTime time);
};

}
