#pragma once

// The game doesn't use this: a timer is a `PoolTimer`, or an interval one of `ThreadingIntervalTimer.h`.

#include "core/timers/ThreadingIntervalTimer.h"

namespace vantrel {

/// An interval timer on the main thread that goes by the game's time, in whole seconds.
class RoutineIntervalTimer : public Implements<Object, IIntervalTimer> {
public:
    void Start() override;
    void Stop() override { ++_run, _isStarted = false; }
    int32_t IntervalMs() const override { return _intervalInSeconds * 1000; }
    void SetIntervalMs(int32_t interval) override;
    Action<> Callback() const override { return _callback; }
    void SetCallback(Action<> callback) override { _callback = std::move(callback); }
    void Dispose() override { Stop(); }

private:
    void Step(int32_t run);

    bool _isStarted = false;
    int32_t _run = 0;  // a new one with each start
    int32_t _intervalInSeconds = 0;
    float _next = 0;
    Action<> _callback;
};

}
