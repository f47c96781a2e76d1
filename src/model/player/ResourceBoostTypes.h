#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
enum class BoostTypeId : int32_t;

/// A boost of a resource's mining that the shop sells, for `Period` hours.
class ResourceMiningBoostType : public Object {
    VANTREL_OBJECT(ResourceMiningBoostType)
    vantrel::BoostTypeId BoostTypeId{};
    int32_t Percentage = 0;
    Ref<const Resources> Price;
    double Period = 0;

    /// Price and period don't count.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// The same for the troops' upkeep.
class ResourceConsumptionBonusBoostType : public Object {
    VANTREL_OBJECT(ResourceConsumptionBonusBoostType)
    vantrel::BoostTypeId BoostTypeId{};
    int32_t Percentage = 0;
    Ref<const Resources> Price;
    double Period = 0;
};

}
