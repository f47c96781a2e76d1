#pragma once

#include "base/Action.h"

namespace vantrel {

/// Runs work from other threads at the beginning of the next frame.
class FrameQueue {
public:
    static void Add(Action<> work);
};

}
