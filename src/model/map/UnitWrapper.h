#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Unit;

class UnitWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Units.OnChanged"};
    const UserEvent<Ref<Unit>> OnUnitAdded{"Units.OnUnitAdded"};
    const UserEvent<Ref<Unit>> OnUnitRemoved{"Units.OnUnitRemoved"};
    const UserEvent<Ref<Unit>> OnUnitStateChanged{"Units.OnUnitStateChanged"};
};

class UnitWrapper : public UnitWrapperReadOnly {
public:
    using UnitWrapperReadOnly::UnitWrapperReadOnly;
};

}
