/*
 * Changes, compares and hashes a pair of currency amounts. Change() and Scale() modify the object
 * in place and accept results below zero, which IsNegative() can detect.
 */
#include "model/alliance/AllianceResources.h"

#include <cmath>

#include "base/Equality.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceResources, Object,
    FIELD(Cash, "c"),
    FIELD(TechPoints, "p"))

Ref<AllianceResources> AllianceResources::Change(const AllianceResources& by, int32_t sign) {
    Cash += by.Cash * sign;
    TechPoints += by.TechPoints * sign;
    return this;
}

void AllianceResources::Scale(double factor) {
    // floor() rounds towards negative infinity: 5 * 0.5 becomes 2, but -5 * 0.5 becomes -3.
    Cash = std::floor(Cash * factor);
    TechPoints = std::floor(TechPoints * factor);
}

bool AllianceResources::Equals(const Object& other) const {
    // The cast below is only valid for exactly this type.
    if (&other.GetType() != &ThisType) return false;
    const auto& resources = static_cast<const AllianceResources&>(other);
    return Cash == resources.Cash && TechPoints == resources.TechPoints;
}

// Uses the same two amounts as Equals(), so that equal objects have equal hash codes.
int32_t AllianceResources::GetHashCode() const {
    return static_cast<int32_t>(HashOf(Cash) * 397 ^ HashOf(TechPoints));
}

}
