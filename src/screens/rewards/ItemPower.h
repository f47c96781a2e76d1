#pragma once

#include <optional>

#include "base/TimeSpan.h"

namespace vantrel {

class BlackMarketItem;

/// What an item does: how much stronger it makes something, for how long, or how much is in it.
struct ItemPower {
    std::optional<double> Percent;
    TimeSpan Time;
    double Amount = 0;

    explicit ItemPower(const BlackMarketItem& item);
};

}
