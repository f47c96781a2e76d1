#pragma once

#include "screens/controls/ResourcesContext.h"

namespace vantrel {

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
    /// All of them, unless the player needs none.
    static List<Data> GetParts(const UserReadGuard& user, const Ref<const SceneObjectType>& technology);

    BoolProperty IsCollected;
    IntProperty PartNumber;
    Child<ResourcesContext> Price;

    void Set(const UserReadGuard& user, const Data& data);
    void OnClick();

private:
    Ref<const SceneObjectType> _technology;
};

}
