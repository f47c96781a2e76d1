#pragma once

#include <atomic>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

/// The time of the game server. It is calculated from the last time that the server has sent, and the time that has
/// passed since then. Can be used by any thread.
class ServerTimeManager : public Object {
public:
    /// Returns the current time of the game server. Throws before the first login.
    DateTime UtcNow() const;
    /// Sets the time that the game server has sent. Throws if `now` is the default value.
    void SetUtcNow(DateTime now);

private:
    /// The server's time at which `IClock::Elapsed` was 0. This one value is enough to calculate the server's time, so
    /// a single atomic variable can store it.
    std::atomic<DateTime> _start = DateTime();
};

}
