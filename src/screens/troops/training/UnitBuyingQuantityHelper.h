#pragma once

#include <cstdint>

namespace vantrel {

class Resources;
class UserReadGuard;

/// Calculates how many items the player can buy with the available resources.
class UnitBuyingQuantityHelper {
public:
    /// Returns the largest number that the player can pay for. Returns 0 if the price is 0.
    static int32_t CaltulateAvalaibelQuantity(const Resources& resources, const Resources& price);
    /// Like `CaltulateAvalaibelQuantity`, but also limited by the number of construction blocks that the player may
    /// still buy.
    static int32_t CaltulateAvalaibelConstructionBlocksQuantity(const UserReadGuard& user, const Resources& resources,
                                                                const Resources& price);
};

}
