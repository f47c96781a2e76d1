/*
 * Holds the current queue of user events and empties it in slices of limited time. Dispatch() asks
 * the reader for a guard, and DispatchWith() passes this guard to one waiting event after the
 * other.
 */
#include "core/UserEventQueue.h"

#include "base/Exception.h"
#include "base/TimeSpan.h"
#include "core/LogManager.h"
#include "core/UserEvent.h"
#include "system/Stopwatch.h"

namespace vantrel {

static constinit Logger Log("UserEventQueue");

static constinit std::atomic<UserEventQueue*> current{nullptr};  // owns a reference

Ref<UserEventQueue> UserEventQueue::Current() noexcept { return current.load(std::memory_order_acquire); }
void UserEventQueue::SetCurrent(Ref<UserEventQueue> queue) noexcept {
    // Detach() hands the new queue's reference to `current`. Adopt() takes over the reference to
    // the old queue, and the temporary releases it.
    Ref<UserEventQueue>::Adopt(current.exchange(queue.Detach()));
}

void EnqueueUserEvent(const Ref<PendingEvent<const UserReadGuard&>>& event) {
    if (const auto queue = UserEventQueue::Current()) queue->Enqueue(event);
}

bool UserEventQueue::Dispatch(TimeSpan timeLimit) {
    try {
        if (!_isActive()) {
            Reset();
            return true;
        }
        return _tryReadUser([&](const UserReadGuard& guard) { DispatchWith(guard, timeLimit); });
    } catch (...) {
        Log.Error("Dispatch", ExceptionRef::Current());
        // True even after a failure, because false would mean that another thread is using the
        // state.
        return true;
    }
}

/// Calls the subscribers of the waiting events. The events that are left after `timeLimit` wait for the next frame.
void UserEventQueue::DispatchWith(const UserReadGuard& guard, TimeSpan timeLimit) {
    const Stopwatch stopwatch;
    int32_t completed = 0;
    int32_t left;
    // The time is checked only between events, so a slow subscriber can exceed the limit. `left`
    // is counted before the time check, so it is still correct below when the time runs out.
    while ((left = Items.Count()) > 0 && stopwatch.Elapsed() < timeLimit) {
        Items.Dequeue()->Dispatch(guard);
        ++completed;
    }
    if (left > 0)
        Log.InfoFormat("Frame cutter. User event queue. Completed: '{0}', left: '{1}'.", completed, left);
}

}
