/*
 * Registers the fields of a unit's note under short keys and defines when two notes are equal.
 */
#include "model/army/UnitNote.h"

#include "base/Equality.h"
#include "base/Register.h"
#include "model/map/MapPos.h"

namespace vantrel {

VANTREL_TYPE(UnitNote, Object,
    FIELD(UnitId, "i"),
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "t"),
    FIELD(From, "f"),
    FIELD(To, "p"),
    FIELD(Departure, "d"),
    FIELD(Arrival, "a"),
    FIELD(Kind, "k"),
    FIELD(Deleted, "x"))

bool UnitNote::Equals(const Object& other) const {
    if (&other.GetType() != &ThisType) return false;
    const auto& note = static_cast<const UnitNote&>(other);
    return Key() == note.Key() && Deleted == note.Deleted && AreEqual(From, note.From) && AreEqual(To, note.To) &&
           Departure == note.Departure;
}

// Uses only values that Equals() compares too, so equal notes get the same hash. The
// multiplication is done before the `^`.
int32_t UnitNote::GetHashCode() const { return Key().GetHashCode() * 397 ^ static_cast<int32_t>(HashOf(Departure)); }

}
