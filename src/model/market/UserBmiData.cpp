/*
 * Registers the fields of an item and compares items by value. Equals() and GetHashCode() use the
 * same two fields, so equal items have equal hashes.
 */
#include "model/market/UserBmiData.h"

#include "base/Equality.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserBmiData, Object,
    FIELD(TypeId, "i"),
    FIELD(ExpiryDate, "t"))

bool UserBmiData::Equals(const Object& other) const {
    if (&other.GetType() != &ThisType) return false;
    const auto& item = static_cast<const UserBmiData&>(other);
    return TypeId == item.TypeId && ExpiryDate == item.ExpiryDate;
}

int32_t UserBmiData::GetHashCode() const {
    // Without an expiry date, only the type counts: type 2 gives 794.
    return TypeId * 397 ^ (ExpiryDate ? static_cast<int32_t>(HashOf(ExpiryDate->Ticks())) : 0);
}

}
