#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class GemWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"GemWrapper.OnChanged"};
    const UserEvent<Ref<SceneObject>> OnStateChanged{"GemWrapper.OnStateChanged"};
};

class GemWrapper : public GemWrapperReadOnly {
public:
    using GemWrapperReadOnly::GemWrapperReadOnly;
};

}
