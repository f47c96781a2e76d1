#pragma once

#include <cstdint>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

class ComplexSource;
class PeriodicQuestFilter;
enum class PeriodicQuestPrototypeId : int32_t;

struct PeriodicQuestFilters {
    /// What a deed is worth for a quest with that filter, which may be absent; nothing when it doesn't count. Throws
    /// for what only the server counts.
    static std::optional<int64_t> GetPoints(PeriodicQuestPrototypeId id, const ComplexSource& source,
                                            const Ref<PeriodicQuestFilter>& filter);
};

}
