/*
 * Holds one item as a type and an optional expiry date, compared by value.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

/// A single black market item that the player has.
class UserBmiData : public Object {
    VANTREL_OBJECT(UserBmiData)
    int32_t TypeId = 0;
    // If this is empty, the item never equals one that has a date.
    std::optional<DateTime> ExpiryDate;

    UserBmiData() = default;
    UserBmiData(int32_t typeId, std::optional<DateTime> expiryDate) : TypeId(typeId), ExpiryDate(expiryDate) {}
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
