/*
 * Queues functions from Add() until the next PointerEvents point runs them.
 */
#include "engine/FrameQueue.h"

#include "core/ActionQueue.h"
#include "engine/FrameStep.h"

namespace vantrel {

static ActionQueue& Queue() {
    // Never destroyed, so threads can still add work during exit.
    static auto& queue = *new ActionQueue();
    return queue;
}

void FrameQueue::Add(Action<> work) { Queue().Enqueue("FrameQueue", std::move(work)); }

VANTREL_FRAME_STEP(PointerEvents, [] { Queue().Dispatch(); }, INT32_MIN)
VANTREL_FRAME_STEP(Reset, [] { Queue().Clear(); })

}
