#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DrawingPart;
class Resources;
class SceneObject;

class DrawingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnAdded{"Drawings.OnAdded"};
    const UserEvent<Ref<SceneObject>> OnRemoved{"Drawings.OnRemoved"};

    /// Returns the player's drawings. A drawing stays in the list after the player has sold all its parts.
    List<Ref<SceneObject>> Get() const;
    // Find a drawing of the player. Return null if the player has never had a part of it.
    Ref<SceneObject> GetDrawing(int32_t typeId) const;
    Ref<SceneObject> GetDrawingForTechnology(int32_t technologyTypeId) const;
    bool HasDrawingPart(const DrawingPart& part) const;
    bool HasCompleteDrawing(int32_t typeId) const;
    /// Returns the number of drawing parts that the player can trade. Leaves out drawings that are blocked for trade.
    int32_t Count() const;
    /// Returns what the player receives for selling one part.
    Ref<const Resources> GetDrawingPartPrice(const DrawingPart& part) const;

    /// Adds a drawing to the player's drawings. Throws if the player already has a drawing of this type.
    void AddDrawing(const Ref<SceneObject>& drawing);
    void AddDrawingPart(const DrawingPart& part);
    /// Removes one part of a drawing. Throws if the player doesn't have this part.
    void RemoveDrawingPart(const DrawingPart& part);
};

}
