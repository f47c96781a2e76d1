#pragma once

#include <optional>

#include "base/Ref.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Location;
class Resources;
enum class TowerFortificationTypeId : int32_t;

/// How far a tower, or one of its fortifications, is on the way to its next level, whose price members give in equal
/// parts.
struct TowerStage {
    int32_t Level, MaxLevel;
    int32_t GivenParts, Parts;
    // Of the next level; null and nothing at the highest.
    Ref<const Resources> Price;
    TimeSpan Time;

    /// One that isn't begun has level 0.
    static TowerStage Of(const Location& tower, std::optional<TowerFortificationTypeId> fortification);
    /// Of a share that doesn't come out exactly: 100 * 0.57 is less than 57.
    static int32_t WholeOf(double share);
    /// For the troops that the fortification protects, in percent.
    static int32_t GetDefenceBonus(TowerFortificationTypeId fortification, int32_t level);

    bool IsLast() const noexcept { return !Price; }
    bool IsPaid() const noexcept { return GivenParts >= Parts; }
    /// How much of the price is there.
    int32_t GetPercent() const noexcept { return Parts > 0 ? GivenParts * 100 / Parts : 0; }
};

}
