#pragma once

#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Called when the player presses the node or something inside it, before `IHandlesPointerDown` is called. For example,
/// this stops a list that is still gliding, even if the player has pressed a button in the list.
class IHandlesGrip : public Interface {
public:
    virtual void OnGrip(PointerEvent& event) = 0;
};

}
