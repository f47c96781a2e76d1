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

/// Says what happens if the player activates a second boost with an equal percentage: the first one lasts longer
/// (`Prolong`), or both are active (`Add`).
VANTREL_ENUM(BoostBehaviourType, int32_t, Prolong = 0, Add = 1)

/// A temporary increase of the production of one resource.
class ResourceMiningBoost : public Object {
    VANTREL_OBJECT(ResourceMiningBoost)
    BoostTypeId TypeId{};
    int32_t BoostPercentage = 0;
    DateTime Until;
    std::optional<int32_t> BlackMarketItemId;

    Ref<ResourceMiningBoost> Clone() const;
    /// Returns the remaining time, which is negative after the end.
    TimeSpan LeftTime() const;
};

/// A temporary reduction of the troops' upkeep.
class ResourceConsumptionBonusBoost : public Object {
    VANTREL_OBJECT(ResourceConsumptionBonusBoost)
    BoostTypeId TypeId{};
    std::optional<BoostSource> Source;
    std::optional<BoostBehaviourType> BehaviourType;
    int32_t BoostPercentage = 0;
    DateTime Until;

    Ref<ResourceConsumptionBonusBoost> Clone() const;
    /// Returns true if the player got the boost from one of the sources in `source`. Also returns true if `source` is
    /// null, or if the `Source` of the boost is null.
    bool IsFrom(std::optional<BoostSource> source) const noexcept;
};

}
