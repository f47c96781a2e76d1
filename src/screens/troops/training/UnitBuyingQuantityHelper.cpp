/*
 * Finds the scarcest resource relative to the price of one item, which sets the affordable
 * quantity, and for construction blocks also caps that result by the number the player has left.
 */
#include "screens/troops/training/UnitBuyingQuantityHelper.h"

#include <algorithm>

#include "base/Number.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

/// Returns how many items the player can buy with these resources. `price` is the price of one item. Returns 0 if
/// `price` contains no resources.
int32_t UnitBuyingQuantityHelper::CalculateAvailableQuantity(const Resources& resources, const Resources& price) {
    // A resource missing from this list doesn't limit the quantity, even if the price contains it.
    static constexpr double Resources::*PaidResources[] = {
        &Resources::GoldMoney, &Resources::Money,         &Resources::Titanite,    &Resources::Uranium,
        &Resources::Biochips,  &Resources::BlackCrystals, &Resources::FuturePlasma};
    constexpr double Unlimited = std::numeric_limits<int32_t>::max();
    double quantity = Unlimited;
    // Skipping zero prices avoids a division by zero. With 100 Money at 30 each and 9 Titanite at
    // 2 each, the quotients 3 and 4 give 3.
    for (const auto resource : PaidResources)
        if (price.*resource > 0) quantity = std::min(quantity, std::trunc(resources.*resource / price.*resource));
    // A negative balance gives a negative quotient, which becomes 0.
    return quantity == Unlimited ? 0 : static_cast<int32_t>(std::max(quantity, 0.0));
}

int32_t UnitBuyingQuantityHelper::CalculateAvailableConstructionBlocksQuantity(const UserReadGuard& user,
                                                                               const Resources& resources,
                                                                               const Resources& price) {
    return std::max(
        std::min(CalculateAvailableQuantity(resources, price), user.Invitation().GetLeftConstructionBlocks()), 0);
}
}
