#include "base/TimeSpan.h"

#include <cmath>
#include <cstdio>

#include "base/Exception.h"

namespace vantrel {

TimeSpan TimeSpan::FromUnits(double value, double milliseconds) {
    if (std::isnan(value)) throw ArgumentException("TimeSpan does not accept floating point Not-a-Number values");
    const double total = value * milliseconds + (value >= 0 ? 0.5 : -0.5);
    constexpr double Most = static_cast<double>(INT64_MAX / TicksPerMillisecond);
    if (total > Most || total < -Most) throw OverflowException("TimeSpan overflowed because the duration is too long");
    return TimeSpan(static_cast<int64_t>(total) * TicksPerMillisecond);
}

String TimeSpan::ToString() const {
    char text[48];
    const auto ticks = _ticks < 0 ? 0 - static_cast<uint64_t>(_ticks) : static_cast<uint64_t>(_ticks);
    int size = 0;
    if (_ticks < 0) text[size++] = '-';
    if (const auto days = ticks / TicksPerDay)
        size += std::snprintf(text + size, sizeof text - size, "%llu.", static_cast<unsigned long long>(days));
    const auto part = [&](uint64_t unit, unsigned count) { return static_cast<unsigned>(ticks / unit % count); };
    size += std::snprintf(text + size, sizeof text - size, "%02u:%02u:%02u", part(TicksPerHour, 24),
                          part(TicksPerMinute, 60), part(TicksPerSecond, 60));
    if (const auto fraction = static_cast<unsigned>(ticks % TicksPerSecond))
        std::snprintf(text + size, sizeof text - size, ".%07u", fraction);
    return text;
}

}
