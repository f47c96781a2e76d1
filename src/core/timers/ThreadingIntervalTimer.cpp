#include "core/timers/ThreadingIntervalTimer.h"

#include <mutex>

#include "base/String.h"
#include "system/Thread.h"
#include "system/Threads.h"
#include "system/WaitEvent.h"

namespace vantrel {

/// The callback and the interval of a timer. The timer's thread also refers to them, because it may still run one call
/// after the timer was destroyed.
struct ThreadingIntervalTimer::Settings : Object {
    std::mutex lock;
    int32_t intervalMs;
    Action<> callback;
};

/// One run of the timer, from Start() to Stop(). Each run has a thread of its own.
struct ThreadingIntervalTimer::Run : Object {
    WaitEvent stop;
    Ref<Thread> thread;
    bool started = true;  // false after Stop()
};

ThreadingIntervalTimer::ThreadingIntervalTimer(Action<> callback, int32_t intervalMs) : _settings(New<Settings>()) {
    _settings->callback = std::move(callback);
    _settings->intervalMs = intervalMs;
}

ThreadingIntervalTimer::~ThreadingIntervalTimer() { Stop(); }

/// Starts a thread that calls the callback at once, and then again after each interval, until the timer is stopped.
/// Does nothing if the timer is running.
void ThreadingIntervalTimer::Start() {
    if (_run && _run->started) return;
    const auto previousThread = _run ? _run->thread : nullptr;
    auto run = New<Run>();
    run->thread = New<Thread>("IntervalTimer", [settings = _settings, run, previousThread] {
        // If the timer is stopped and started again, the last call of the previous thread may still be running, because
        // Stop() doesn't wait for it. So wait for this thread first. Two calls then never run at the same time.
        if (previousThread) previousThread->Join();
        int32_t interval;
        do {
            Action<> callback;
            {  // Release the lock before the callback runs, because the callback may change the timer's settings.
                const std::lock_guard lock(settings->lock);
                callback = settings->callback;
            }
            RunGuarded(callback);
            const std::lock_guard lock(settings->lock);
            interval = settings->intervalMs;
        } while (!run->stop.Wait(interval));  // Wait() returns true after Stop()
    });
    _run = run;
}

void ThreadingIntervalTimer::Stop() {
    if (!_run) return;
    _run->started = false;
    _run->stop.Set();
}

void ThreadingIntervalTimer::Dispose() {
    Stop();
    const auto run = std::exchange(_run, nullptr);
    if (run && !run->thread->IsCurrent()) run->thread->Join();
}

int32_t ThreadingIntervalTimer::IntervalMs() const {
    const std::lock_guard lock(_settings->lock);
    return _settings->intervalMs;
}
void ThreadingIntervalTimer::SetIntervalMs(int32_t interval) {
    const std::lock_guard lock(_settings->lock);
    _settings->intervalMs = interval;
}
Action<> ThreadingIntervalTimer::Callback() const {
    const std::lock_guard lock(_settings->lock);
    return _settings->callback;
}
void ThreadingIntervalTimer::SetCallback(Action<> callback) {
    const std::lock_guard lock(_settings->lock);
    std::swap(_settings->callback, callback);
}

}
