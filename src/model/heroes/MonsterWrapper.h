#pragma once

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
};

}
