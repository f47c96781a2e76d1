/*
 * Registers the fields of both boost types under short names, and defines when two mining boosts
 * count as equal.
 */
#include "model/player/ResourceBoostTypes.h"

#include "base/Register.h"
#include "model/economy/BoostTypeId.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(ResourceMiningBoostType, Object,
    FIELD(BoostTypeId, "t"),
    FIELD(Percentage, "s"),
    FIELD(Price, "r"),
    FIELD(Period, "p"))

VANTREL_TYPE(ResourceConsumptionBonusBoostType, Object,
    FIELD(BoostTypeId, "t"),
    FIELD(Percentage, "s"),
    FIELD(Price, "r"),
    FIELD(Period, "p"))

bool ResourceMiningBoostType::Equals(const Object& other) const {
    // The exact type must match first, because the cast below is valid only then.
    if (&other.GetType() != &ThisType) return false;
    const auto& type = static_cast<const ResourceMiningBoostType&>(other);
    return BoostTypeId == type.BoostTypeId && Percentage == type.Percentage;
}

// Uses only fields that Equals() compares, so equal boosts get equal hashes. For id 2 and 10
// percent: 2 * 397 = 794, and 794 ^ 10 = 784.
int32_t ResourceMiningBoostType::GetHashCode() const { return static_cast<int32_t>(BoostTypeId) * 397 ^ Percentage; }

}
