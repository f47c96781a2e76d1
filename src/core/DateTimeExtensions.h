#pragma once

#include <algorithm>
#include <cstdlib>

#include "base/DateTime.h"

namespace vantrel {

/// Halfway between the two.
inline DateTime Average(DateTime self, DateTime data) {
    return DateTime(std::min(self, data).Ticks() + std::abs(self.Ticks() - data.Ticks()) / 2);
}
/// Cut down to the whole second.
inline DateTime RoundToSecond(DateTime time) {
    return DateTime(time.Ticks() - time.Ticks() % TimeSpan::TicksPerSecond);
}

}
