#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class TechnologyWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnChanged{"Technologies.OnChanged"};
};

class TechnologyWrapper : public TechnologyWrapperReadOnly {
public:
    using TechnologyWrapperReadOnly::TechnologyWrapperReadOnly;
};

}
