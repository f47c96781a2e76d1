#pragma once

#include "base/Action.h"

namespace vantrel {

/// Work that other threads hand to the engine. It runs when the next frame begins.
class FrameQueue {
public:
    static void Add(Action<> work);
};

}
