#pragma once

#include <cstdint>

namespace vantrel {

class Resources;
class UserReadGuard;

/// Calculates how many items the player can buy with the available resources.
class UnitBuyingQuantityHelper {
public:
    /// Returns the largest number of items that the player can pay for. `price` is the price of one item. Returns 0 if
    /// it contains no resources.
    static int32_t CalculateAvailableQuantity(const Resources& resources, const Resources& price);
    /// Like `CalculateAvailableQuantity`, but for construction blocks. They are only useful for the logistics centre,
    /// so the player can't buy more of them than its remaining levels cost.
    static int32_t CalculateAvailableConstructionBlocksQuantity(const UserReadGuard& user, const Resources& resources,
                                                                const Resources& price);
};

}
