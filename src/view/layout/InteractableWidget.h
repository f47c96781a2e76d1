#pragma once

#include "engine/graphics/Graphic.h"

namespace vantrel {

/// A rectangle that shows nothing and can be touched.
class InteractableWidget : public Graphic {
    VANTREL_OBJECT(InteractableWidget)
protected:
    void FillMesh(UiMesh&) override {}
};

}
