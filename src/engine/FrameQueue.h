#pragma once

#include "base/Action.h"

namespace vantrel {

/// Lets other threads run functions on the main thread. They run at the beginning of the next frame.
class FrameQueue {
public:
    static void Add(Action<> work);
};

}
