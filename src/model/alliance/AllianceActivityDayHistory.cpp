/*
 * Compares and hashes measured days by their content, so separately loaded copies of a day can be
 * equal.
 */
#include "model/alliance/AllianceActivityDayHistory.h"

#include "base/Equality.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceActivityDayHistory, Object,
    FIELD(Date, "d"),
    FIELD(AllianceSize, "s"),
    FIELD(ActivityPercent, "a"),
    FIELD(Closed, "c"))

bool AllianceActivityDayHistory::Equals(const Object& other) const {
    // The types must match exactly, which makes the cast below valid.
    if (&other.GetType() != &ThisType) return false;
    const auto& day = static_cast<const AllianceActivityDayHistory&>(other);
    return Date == day.Date && AllianceSize == day.AllianceSize && ActivityPercent == day.ActivityPercent;
}

// Leaves out `Closed`, as Equals() does, because equal days must have equal hash codes.
int32_t AllianceActivityDayHistory::GetHashCode() const {
    return (static_cast<int32_t>(HashOf(Date.Ticks())) * 397 ^ AllianceSize) * 397 ^ ActivityPercent;
}

}
