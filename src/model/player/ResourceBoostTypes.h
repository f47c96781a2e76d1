#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
enum class BoostTypeId : int32_t;

/// A boost for the production of a resource that the shop sells. `Period` is in hours.
class ResourceMiningBoostType : public Object {
    VANTREL_OBJECT(ResourceMiningBoostType)
    vantrel::BoostTypeId BoostTypeId{};
    int32_t Percentage = 0;
    Ref<const Resources> Price;
    double Period = 0;

    /// Returns true if both boosts have the same type and percentage. Their prices and periods can differ.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// A boost that reduces the upkeep of troops and that the shop sells. `Period` is in hours.
class ResourceConsumptionBonusBoostType : public Object {
    VANTREL_OBJECT(ResourceConsumptionBonusBoostType)
    vantrel::BoostTypeId BoostTypeId{};
    int32_t Percentage = 0;
    Ref<const Resources> Price;
    double Period = 0;
};

}
