#pragma once

#include "base/Action.h"

namespace vantrel {

/// Calls back at once when it starts, and then again so long after each call has returned.
class IIntervalTimer : public Interface {
public:
    virtual void Start() = 0;
    /// Ends it after the call that may be running.
    virtual void Stop() = 0;
    virtual int32_t IntervalMs() const = 0;
    virtual void SetIntervalMs(int32_t interval) = 0;
    virtual Action<> Callback() const = 0;
    virtual void SetCallback(Action<> callback) = 0;
    /// As `Stop`, but waits for the end of that call.
    virtual void Dispose() = 0;
};

/// On a thread of its own. A call that throws is logged, and the next one comes all the same.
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
    Ref<Run> _run;  // the last one; absent when its end was awaited
};

class IntervalTimerCreator {
public:
    /// Not started yet.
    static Ref<IIntervalTimer> Create(Action<> callback, int32_t intervalMs) {
        return New<ThreadingIntervalTimer>(std::move(callback), intervalMs);
    }
};

}
