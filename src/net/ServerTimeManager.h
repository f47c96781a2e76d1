#pragma once

#include <atomic>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

/// The time of the game server. It is calculated from the last time that the server has sent, and the time that has
/// passed since then. Can be used by any thread.
class ServerTimeManager : public Object {
public:
    /// Throws before the first login.
    DateTime UtcNow() const;
    /// Throws if `now` isn't set, and keeps the time.
    void SetUtcNow(DateTime now);

private:
    /// The server's time at which the device's steady clock started. Storing only this value allows a single atomic
    /// variable.
    std::atomic<DateTime> _start = DateTime();
};

}
