#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

enum class BoostTypeId : int32_t;

VANTREL_FLAGS(BoostSource, int32_t, BlackMarketItem = 1, GiftPointsProgram = 2, All = 3)

/// What another activation with the same percentage does.
VANTREL_ENUM(BoostBehaviorType, int32_t, Prolong = 0, Add = 1)

/// More mining of one resource for a while.
class ResourceMiningBoost : public Object {
    VANTREL_OBJECT(ResourceMiningBoost)
    BoostTypeId TypeId{};
    int32_t BoostPercentage = 0;
    DateTime Until;
    std::optional<int32_t> BlackMarketItemId;

    Ref<ResourceMiningBoost> Clone() const;
    /// Below 0 once it has ended.
    TimeSpan LeftTime() const;
};

/// Less upkeep of the troops for a while.
class ResourceConsumptionBonusBoost : public Object {
    VANTREL_OBJECT(ResourceConsumptionBonusBoost)
    BoostTypeId TypeId{};
    std::optional<BoostSource> Source;
    std::optional<BoostBehaviorType> BehaviorType;
    int32_t BoostPercentage = 0;
    DateTime Until;

    Ref<ResourceConsumptionBonusBoost> Clone() const;
    /// One that doesn't say where it came from is of any source, and so is an absent `source`.
    bool IsFrom(std::optional<BoostSource> source) const noexcept;
};

}
