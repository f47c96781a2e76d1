#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
enum class BoostTypeId : int32_t;

/// A boost that the shop sells. It increases the production of one resource, which `BoostTypeId` names. `Period` is in
/// hours.
class ResourceMiningBoostType : public Object {
    VANTREL_OBJECT(ResourceMiningBoostType)
    vantrel::BoostTypeId BoostTypeId{};
    int32_t Percentage = 0;
    Ref<const Resources> Price;
    double Period = 0;

    /// Returns true if both boosts increase the production of the same resource by the same percentage. Ignores their
    /// prices and periods.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// A boost that the shop sells. It reduces the upkeep of troops. `Period` is in hours.
class ResourceConsumptionBonusBoostType : public Object {
    VANTREL_OBJECT(ResourceConsumptionBonusBoostType)
    vantrel::BoostTypeId BoostTypeId{};
    int32_t Percentage = 0;
    Ref<const Resources> Price;
    double Period = 0;
};

}
