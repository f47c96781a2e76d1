#pragma once

#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;

/// A part of the drawing that a technology requires: the player has it, or buys it here.
class DrawingContext : public SimpleContext {
    VANTREL_OBJECT(DrawingContext)
public:
    struct Data {
        Ref<const SceneObjectType> Technology;
        int32_t PartNumber;  // from 1
        bool IsCollected;
    };
    /// All of them, unless the player needs none: the first research uses the drawing up.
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
