#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class DrawingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnAdded{"Drawings.OnAdded"};
    const UserEvent<Ref<SceneObject>> OnRemoved{"Drawings.OnRemoved"};

    bool HasCompleteDrawing(int32_t typeId) const;
};

class DrawingWrapper : public DrawingWrapperReadOnly {
public:
    using DrawingWrapperReadOnly::DrawingWrapperReadOnly;
};

}
