#pragma once

#include <cstdint>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

class ComplexSource;
class PeriodicQuestFilter;
enum class PeriodicQuestPrototypeId : int32_t;

struct PeriodicQuestFilters {
    /// Returns the number of points that a daily, weekly or monthly quest gives for an activity of the player. Returns
    /// an empty value if `filter` excludes the activity. `filter` can be null. Throws for kinds of activities that only
    /// the server counts, such as battles. `id` is the kind of activity, for example training troops. `source`
    /// describes the activity.
    static std::optional<int64_t> GetPoints(PeriodicQuestPrototypeId id, const ComplexSource& source,
                                            const Ref<PeriodicQuestFilter>& filter);
};

}
