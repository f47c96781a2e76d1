#pragma once

// The game doesn't use this: work that takes long goes to another thread, see `system/Threads.h`.

#include "base/Action.h"
#include "core/routines/Routine.h"

namespace vantrel {

/// Spreads work over the frames: items wait in a number of queues, each of which advances one item by one step a frame,
/// and less while frames take too long. For the main thread.
class RoutinePool {
public:
    /// Starts the queues. Those of an earlier call go on with what they have.
    static void Init(int32_t queuesCount);
    /// Into the queue with the fewest items. Each item is a routine of its own, made when its turn comes.
    static void EnqueueUserWorkItem(Func<Routine()> routine);
    static void EnqueueUserWorkItem(Action<> action);
    static void EnqueueUserWorkItem(Routine routine);
    /// The queues take and begin nothing any more.
    static void Dispose();
};

}
