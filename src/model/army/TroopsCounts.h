#pragma once

#include <cstdint>

#include "base/Dictionary.h"

namespace vantrel {

/// The number of troops of each type. Null means that there are no troops.
using TroopsCounts = Dictionary<int32_t, int64_t>;

// The following functions return a new dictionary. It is never null.

/// Returns how many troops of each type both arguments contain together.
TroopsCounts Sum(const TroopsCounts& first, const TroopsCounts& second);
/// Returns the troops that are left of `all` without those in `removed`. Leaves out types of which none are left.
TroopsCounts Difference(const TroopsCounts& all, const TroopsCounts& removed);

}
