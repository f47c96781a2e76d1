#pragma once

// The game's timers are `PoolTimer` and those of `ThreadingIntervalTimer.h` instead.

#include "core/timers/ThreadingIntervalTimer.h"

namespace vantrel {

/// A timer on the main thread that uses the game's time, so it stops while this time is stopped. Its interval is
/// rounded down to whole seconds. If it is shorter than a second, the callback is called in each frame.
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
    int32_t _run = 0;  // increases at each start and stop, so that steps of an earlier run are ignored
    int32_t _intervalInSeconds = 0;
    float _next = 0;
    Action<> _callback;
};

}
