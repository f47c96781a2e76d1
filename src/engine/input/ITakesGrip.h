#pragma once

#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Told of each press on it, first of all, also when something in front takes that: what glides stops.
class ITakesGrip : public Interface {
public:
    virtual void OnGrip(PointerEvent& event) = 0;
};

}
