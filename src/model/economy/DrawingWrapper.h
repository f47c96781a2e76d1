#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class DrawingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnAdded{"Drawings.OnAdded"};
    const UserEvent<Ref<SceneObject>> OnRemoved{"Drawings.OnRemoved"};
};

class DrawingWrapper : public DrawingWrapperReadOnly {
public:
    using DrawingWrapperReadOnly::DrawingWrapperReadOnly;
};

}
