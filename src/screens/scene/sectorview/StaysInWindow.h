#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Keeps a text above a building within the window. If the building is near the edge of the window, moves the text
/// sideways.
class StaysInWindow : public Component {
    VANTREL_OBJECT(StaysInWindow)
protected:
    void EachFrameLate() override;
};

}
