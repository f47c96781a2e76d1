#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DrawingPart;
class SceneObject;

class DrawingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnAdded{"Drawings.OnAdded"};
    const UserEvent<Ref<SceneObject>> OnRemoved{"Drawings.OnRemoved"};

    /// Null when the player has no part of it.
    Ref<SceneObject> GetDrawing(int32_t typeId) const;
    bool HasCompleteDrawing(int32_t typeId) const;
};

class DrawingWrapper : public DrawingWrapperReadOnly {
public:
    using DrawingWrapperReadOnly::DrawingWrapperReadOnly;

    void AddDrawingPart(const DrawingPart& part);
    /// Throws when the player doesn't have it.
    void RemoveDrawingPart(const DrawingPart& part);
};

}
