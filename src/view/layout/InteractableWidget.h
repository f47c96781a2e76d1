#pragma once

#include "engine/graphics/Graphic.h"

namespace vantrel {

/// An invisible area that the player can touch.
class InteractableWidget : public Graphic {
    VANTREL_OBJECT(InteractableWidget)
protected:
    void FillMesh(UiMesh&) override {}
};

}
