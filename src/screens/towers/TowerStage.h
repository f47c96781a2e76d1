#pragma once

#include <optional>

#include "base/Ref.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Location;
class Resources;
enum class TowerFortificationTypeId : int32_t;

/// The progress of a tower or a fortification towards its next level. Members pay the price in several equal parts.
struct TowerStage {
    int32_t Level, MaxLevel;
    int32_t GivenParts, Parts;
    // The price of the upgrade to the next level, and how long the upgrade takes. `Price` is null at the highest level.
    Ref<const Resources> Price;
    TimeSpan Time;

    /// Returns the progress of a fortification, or of the tower if `fortification` is null. A fortification that isn't
    /// built yet has level 0.
    static TowerStage Of(const Location& tower, std::optional<TowerFortificationTypeId> fortification);
    /// Rounds a number down. Ignores small calculation errors: 100 * 0.57 is slightly less than 57, but the result is
    /// 57.
    static int32_t RoundDown(double share);
    /// Returns the defence bonus in percent that a fortification of this level gives to the troops that it protects.
    static int32_t GetDefenceBonus(TowerFortificationTypeId fortification, int32_t level);

    bool IsLast() const noexcept { return !Price; }
    bool IsPaid() const noexcept { return GivenParts >= Parts; }
    /// Returns the paid part of the price in percent.
    int32_t GetPercent() const noexcept { return Parts > 0 ? GivenParts * 100 / Parts : 0; }
};

}
