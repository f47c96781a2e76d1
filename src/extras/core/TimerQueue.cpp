#include "extras/core/TimerQueue.h"

#include <algorithm>
#include <vector>

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("TimerQueue");

namespace {

constexpr int64_t Never = -1;  // as the time or the period of an item

struct TimerItem {
    Ref<ITimerQueueItem> item;
    int64_t next;  // the time of the next call, in milliseconds
};

struct Queue {
    std::vector<TimerItem> timers;
    int64_t pass = 0;  // the number of the planned pass; earlier passes are ignored

    void PlanNextRun();
    void Run();
    TimerItem* Find(const Ref<ITimerQueueItem>& item) {
        const auto at = std::ranges::find(timers, item, &TimerItem::item);
        return at == timers.end() ? nullptr : &*at;
    }
};

Queue& TheQueue() {
    static auto& queue = *new Queue();
    return queue;
}

int64_t Now() { return System::Clock().UtcNow().ToUnixMilliseconds(); }

void Queue::PlanNextRun() {
    ++pass;
    if (timers.empty()) return;
    MainThread::Enqueue("TimerQueue", [planned = pass] {
        if (planned == TheQueue().pass) TheQueue().Run();
    });
}

/// Executes the items whose time has come. If there are still items, runs again in the next frame.
void Queue::Run() {
    const auto now = Now();
    std::vector<Ref<ITimerQueueItem>> due;
    for (const auto& timer : timers)
        if (timer.next <= now) due.push_back(timer.item);
    for (const auto& item : due) {
        auto* timer = Find(item);
        if (!timer) continue;  // removed by an item that ran before it
        timer->next = now + item->Period();
        const bool isRepeated = item->Period() != Never;
        if (!isRepeated) TimerQueue::Remove(item);
        try {
            item->Execute();
        } catch (...) {
            Log.Error("Execute", ExceptionRef::Current());
            TimerQueue::Remove(item);
        }
    }
    PlanNextRun();
}

void CheckTime(int64_t milliseconds, const char* name) {
    constexpr int64_t MaxSupportedTimeout = 4'294'967'294;
    if (milliseconds < -1 || milliseconds > MaxSupportedTimeout) throw ArgumentOutOfRangeException(name);
}

}

void TimerQueue::Add(const Ref<ITimerQueueItem>& timer) {
    if (!timer) throw ArgumentNullException("timer");
    TheQueue().timers.push_back({timer, Now() + timer->DueTime()});
    TheQueue().PlanNextRun();
}

void TimerQueue::Remove(const Ref<ITimerQueueItem>& timer) {
    if (!timer) throw ArgumentNullException("timer");
    const auto held = timer;
    std::erase_if(TheQueue().timers, [&](const TimerItem& other) { return other.item == held; });
}

RoutineTimer::RoutineTimer(Action<> callback, int64_t dueTime, int64_t period) : _callback(std::move(callback)) {
    if (!_callback) throw ArgumentNullException("callback");
    Change(dueTime, period);
}

/// Restarts the timer. The first call comes after `dueTime` milliseconds, and the others follow every `period`
/// milliseconds. If `dueTime` is -1, there are no calls. If `period` is -1, there is only one. Other timers can't be
/// restarted after Dispose() and then return false. This one can, so it always returns true.
bool RoutineTimer::Change(int64_t dueTime, int64_t period) {
    CheckTime(dueTime, "dueTime");
    CheckTime(period, "period");
    _dueTime = dueTime;
    _period = period;
    const Ref<ITimerQueueItem> self(this);
    TimerQueue::Remove(self);
    if (dueTime != Never) TimerQueue::Add(self);
    return true;
}

}
