#pragma once

// In the game, long work runs on other threads instead, see `system/Threads.h`.

#include "base/Action.h"
#include "core/routines/Routine.h"

namespace vantrel {

/// Spreads work over several frames, so that no frame takes too long. The work waits in several queues. In each frame,
/// each queue runs one step of its current item. While frames take too long, the queues pause. Can only be used on the
/// main thread.
class RoutinePool {
public:
    /// Starts the queues. If this is called again, the old queues finish the work that they already have.
    static void Init(int32_t queuesCount);
    /// Adds work to the queue with the fewest items. The functions are called later, when the queue has finished the
    /// items before them.
    static void EnqueueUserWorkItem(Func<Routine()> routine);
    static void EnqueueUserWorkItem(Action<> action);
    static void EnqueueUserWorkItem(Routine routine);
    /// Stops all queues. They accept no more work.
    static void Dispose();
};

}
