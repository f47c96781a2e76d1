#pragma once

#include <atomic>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

/// The game's time: the last one the server told, and what has passed since by the machine's steady clock. From any
/// thread.
class ServerTimeManager : public Object {
public:
    /// Throws before the first sign-in.
    DateTime UtcNow() const;
    /// Throws without a time, and keeps the one before.
    void SetUtcNow(DateTime now);

private:
    /// The server's time when the steady clock started, so that one value is all there is to share.
    std::atomic<DateTime> _start = DateTime();
};

}
