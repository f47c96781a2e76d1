#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DrawingPart;
class Resources;
class SceneObject;

class DrawingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnAdded{"Drawings.OnAdded"};
    const UserEvent<Ref<SceneObject>> OnRemoved{"Drawings.OnRemoved"};

    /// Never absent.
    List<Ref<SceneObject>> Get() const;
    // Null when the player has no part of it.
    Ref<SceneObject> GetDrawing(int32_t typeId) const;
    Ref<SceneObject> GetDrawingForTechnology(int32_t technologyTypeId) const;
    bool HasDrawingPart(const DrawingPart& part) const;
    bool HasCompleteDrawing(int32_t typeId) const;
    /// Of all parts that may be traded.
    int32_t Count() const;
    /// What the player gets for one.
    Ref<const Resources> GetDrawingPartPrice(const DrawingPart& part) const;
};

class DrawingWrapper : public DrawingWrapperReadOnly {
public:
    using DrawingWrapperReadOnly::DrawingWrapperReadOnly;

    /// Throws when the player has one of its type.
    void AddDrawing(const Ref<SceneObject>& drawing);
    void AddDrawingPart(const DrawingPart& part);
    /// Throws when the player doesn't have it.
    void RemoveDrawingPart(const DrawingPart& part);
};

}
