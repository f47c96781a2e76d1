#pragma once

#include "base/Action.h"

namespace vantrel {

/// A timer that calls a function when the timer starts, and then repeatedly. Each interval begins when the function has
/// returned.
class IIntervalTimer : public Interface {
public:
    virtual void Start() = 0;
    /// Stops the timer, but doesn't wait for a call that is still running.
    virtual void Stop() = 0;
    virtual int32_t IntervalMs() const = 0;
    virtual void SetIntervalMs(int32_t interval) = 0;
    virtual Action<> Callback() const = 0;
    virtual void SetCallback(Action<> callback) = 0;
    /// Like Stop(), but waits until the running call has finished.
    virtual void Dispose() = 0;
};

/// An interval timer with its own thread. If the function throws, the exception is logged and the timer continues.
class ThreadingIntervalTimer : public Implements<Object, IIntervalTimer> {
public:
    ThreadingIntervalTimer(Action<> callback, int32_t intervalMs);
    ~ThreadingIntervalTimer() override;

    void Start() override;
    void Stop() override;
    int32_t IntervalMs() const override;
    void SetIntervalMs(int32_t interval) override;
    Action<> Callback() const override;
    void SetCallback(Action<> callback) override;
    void Dispose() override;

private:
    struct Settings;
    struct Run;

    Ref<Settings> _settings;
    Ref<Run> _run;  // the last run; null after its end was awaited
};

class IntervalTimerCreator {
public:
    /// Creates a timer, which still has to be started.
    static Ref<IIntervalTimer> Create(Action<> callback, int32_t intervalMs) {
        return New<ThreadingIntervalTimer>(std::move(callback), intervalMs);
    }
};

}
