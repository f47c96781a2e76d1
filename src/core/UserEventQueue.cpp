#include "core/UserEventQueue.h"

#include <chrono>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/TimeSpan.h"
#include "core/LogManager.h"
#include "core/UserEvent.h"

namespace vantrel {

static constinit Logger Log("UserEventQueue");

static constinit std::atomic<UserEventQueue*> current{nullptr};  // counted

Ref<UserEventQueue> UserEventQueue::Current() noexcept { return current.load(std::memory_order_acquire); }
void UserEventQueue::SetCurrent(Ref<UserEventQueue> queue) noexcept {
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
        return true;
    }
}

void UserEventQueue::DispatchWith(const UserReadGuard& guard, TimeSpan timeLimit) {
    using namespace std::chrono;
    const auto start = steady_clock::now();
    int32_t completed = 0;
    int32_t left;
    while ((left = Items.Count()) > 0 &&
           duration_cast<nanoseconds>(steady_clock::now() - start).count() / 100 < timeLimit.Ticks()) {
        Items.Dequeue()->Dispatch(guard);
        ++completed;
    }
    if (left > 0)
        Log.Info(String::Concat({"Frame cutter. User event queue. Completed: '", vantrel::ToString(completed), "', left: '",
                                 vantrel::ToString(left), "'."}));
}

}
