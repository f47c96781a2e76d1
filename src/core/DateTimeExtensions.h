#pragma once

#include <algorithm>
#include <cstdlib>

#include "base/DateTime.h"

namespace vantrel {

/// Returns the time in the middle between two times.
inline DateTime Average(DateTime self, DateTime data) {
    return DateTime(std::min(self, data).Ticks() + std::abs(self.Ticks() - data.Ticks()) / 2);
}
/// Cuts off the fraction of the second.
inline DateTime RoundToSecond(DateTime time) {
    return DateTime(time.Ticks() - time.Ticks() % TimeSpan::TicksPerSecond);
}

}
