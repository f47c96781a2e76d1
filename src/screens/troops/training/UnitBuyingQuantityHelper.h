#pragma once

#include <cstdint>

namespace vantrel {

class Resources;
class UserReadGuard;

/// How many the player can buy with what he has.
class UnitBuyingQuantityHelper {
public:
    /// None of something that costs nothing.
    static int32_t CaltulateAvalaibelQuantity(const Resources& resources, const Resources& price);
    /// Not more than he may still get.
    static int32_t CaltulateAvalaibelConstructionBlocksQuantity(const UserReadGuard& user, const Resources& resources,
                                                                const Resources& price);
};

}
