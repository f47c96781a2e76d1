#pragma once

#include <optional>

#include "base/TimeSpan.h"

namespace vantrel {

class BlackMarketItem;

/// The strength, duration or amount of an item's effect.
struct ItemPower {
    std::optional<double> Percent;
    TimeSpan Time;
    double Amount = 0;

    explicit ItemPower(const BlackMarketItem& item);
};

}
