#pragma once

#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Called first for each press on its node, even if another component handles the press. Scroll views use it to stop
/// gliding.
class IHandlesGrip : public Interface {
public:
    virtual void OnGrip(PointerEvent& event) = 0;
};

}
