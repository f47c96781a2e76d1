#pragma once

#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Told of a press that it would get the drag of, also when something in front takes the press: what glides stops.
class ITakesGrip : public Interface {
public:
    virtual void OnGrip(PointerEvent& event) = 0;
};

}
