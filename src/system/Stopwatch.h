#pragma once

#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

/// Measures the time since it was created, or since the last Restart().
class Stopwatch {
public:
    Stopwatch() : _start(System::Clock().Elapsed()) {}

    void Restart() { _start = System::Clock().Elapsed(); }
    TimeSpan Elapsed() const { return System::Clock().Elapsed() - _start; }
    int64_t ElapsedMilliseconds() const { return Elapsed().Ticks() / TimeSpan::TicksPerMillisecond; }

private:
    TimeSpan _start;
};

}
