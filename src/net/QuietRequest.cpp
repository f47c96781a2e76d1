#include "net/QuietRequest.h"

#include <algorithm>

#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constexpr TimeSpan LongestPause(640 * TimeSpan::TicksPerSecond);
static constexpr int32_t MaxDoublings = 6;

bool QuietRequest::IsRunning() const {
    const std::lock_guard lock(_lock);
    return _isRunning;
}

bool QuietRequest::CanSend() const {
    const std::lock_guard lock(_lock);
    return !_isRunning && System::Clock().Elapsed() >= _next;
}

/// Marks a request as running if it may start now. Returns false if another request is running, or if it is too early
/// for the next one.
bool QuietRequest::TryStart() {
    const auto now = System::Clock().Elapsed();
    const std::lock_guard lock(_lock);
    if (_isRunning || now < _next) return false;
    _isRunning = true;
    _hasFailed = false;
    _next = now + _interval;
    return true;
}

void QuietRequest::Fail() {
    const std::lock_guard lock(_lock);
    _hasFailed = true;
}

/// Called when the request has ended. After an error, starts a pause. The pause doubles with each further error, up to
/// a limit.
void QuietRequest::End() {
    const auto now = System::Clock().Elapsed();
    const std::lock_guard lock(_lock);
    _isRunning = false;
    _failures = _hasFailed ? _failures + 1 : 0;
    if (!_hasFailed) return;
    const int32_t doublings = std::min(_failures - 1, MaxDoublings);
    const TimeSpan pause(_pause.Ticks() << doublings);
    const TimeSpan longestPause = std::max(_pause, LongestPause);  // the first pause can already be longer
    _next = now + std::min(pause, longestPause);
}

}
