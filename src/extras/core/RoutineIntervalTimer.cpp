#include "extras/core/RoutineIntervalTimer.h"

#include "base/Number.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/TimeCore.h"

namespace vantrel {

static constinit Logger Log("RoutineIntervalTimer");

void RoutineIntervalTimer::SetIntervalMs(int32_t interval) { _intervalInSeconds = FloorDivide(interval, 1000); }

/// Starts the timer. The first call of the callback doesn't wait for the interval.
void RoutineIntervalTimer::Start() {
    if (_isStarted) return;
    _isStarted = true;
    _next = EngineFrame::Current().Time;
    if (_callback)
        Step(++_run);
    else
        Log.Error("Callback of RoutineIntervalTimer is null");
}

/// Runs once in each frame while the timer is started. Calls the callback if the interval has passed since the last
/// call. `run` is the number of the Start() that began these steps. Each later Stop() or Start() increases `_run`, and
/// the steps of the earlier run then end.
void RoutineIntervalTimer::Step(int32_t run) {
    if (run != _run) return;
    if (const float now = EngineFrame::Current().Time; now >= _next) {
        _next = now + static_cast<float>(_intervalInSeconds);
        MainThread::Enqueue("RoutineIntervalTimer", _callback);
    }
    // Continue in the next frame, if the timer still exists.
    MainThread::Enqueue("RoutineIntervalTimer", [self = Weak(this), run] {
        if (const auto timer = self.Lock()) timer->Step(run);
    });
}

}
