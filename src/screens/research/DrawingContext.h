#pragma once

#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;

/// A part of the drawing that a technology requires. The player can buy missing parts.
class DrawingContext : public Context {
    VANTREL_OBJECT(DrawingContext)
public:
    struct Data {
        Ref<const SceneObjectType> Technology;
        int32_t PartNumber;  // starts at 1
        bool IsCollected;
    };
    /// Returns all parts of the technology's drawing. Returns an empty list if the player needs no more parts.
    static List<Data> GetParts(const UserReadGuard& user, const SceneObject& technology);

    BoolProperty IsCollected;
    IntProperty PartNumber;
    Child<ResourcesContext> Price;

    void Set(const UserReadGuard& user, const Data& data);
    void OnClick();

private:
    Ref<const SceneObjectType> _technology;
};

}
