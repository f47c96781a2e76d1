#include "net/ServerTimeManager.h"

#include "base/Exception.h"
#include "core/ModelManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_MANAGER(ServerTime, ServerTimeManager)

/// Returns the time of the local clock, rounded down to whole milliseconds. The server's times also have whole
/// milliseconds.
static TimeSpan Elapsed() {
    const int64_t ticks = System::Clock().Elapsed().Ticks();
    return TimeSpan(ticks - ticks % TimeSpan::TicksPerMillisecond);
}

DateTime ServerTimeManager::UtcNow() const {
    const DateTime start = _start.load(std::memory_order_relaxed);
    if (!start.IsSet()) throw InvalidOperationException("ServerTime is not initialized");
    return start + Elapsed();
}

void ServerTimeManager::SetUtcNow(DateTime now) {
    if (!now.IsSet()) throw ArgumentException("The server hasn't told its time");
    _start.store(now - Elapsed(), std::memory_order_relaxed);
}

}
