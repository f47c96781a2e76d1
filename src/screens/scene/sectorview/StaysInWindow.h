#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Moves a sign of the base sideways as far as needed to keep it within the window.
class StaysInWindow : public Component {
    VANTREL_OBJECT(StaysInWindow)
protected:
    void EachFrameLate() override;
};

}
