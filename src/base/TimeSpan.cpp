/*
 * Turns fractional amounts of a unit into whole-millisecond ticks, and holds the throwing and
 * formatting parts.
 */
#include "base/TimeSpan.h"

#include <cmath>

#include "base/Exception.h"
#include "base/text/Format.h"

namespace vantrel {

TimeSpan TimeSpan::FromUnits(double value, double milliseconds) {
    if (std::isnan(value)) throw ArgumentException("TimeSpan does not accept floating point Not-a-Number values");
    // The cast below truncates, so this rounds halves away from zero: 1.5 becomes 2, and -1.5
    // becomes -2.
    const double total = value * milliseconds + (value >= 0 ? 0.5 : -0.5);
    // Checked before the cast and multiplication, which could otherwise overflow.
    constexpr double Most = static_cast<double>(INT64_MAX / TicksPerMillisecond);
    if (total > Most || total < -Most) ThrowOverflow();
    return TimeSpan(static_cast<int64_t>(total) * TicksPerMillisecond);
}

void TimeSpan::ThrowOverflow() { throw OverflowException("TimeSpan overflowed because the duration is too long"); }

String TimeSpan::ToString() const { return vantrel::ToString(*this, {}); }

}
