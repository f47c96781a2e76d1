#include "screens/troops/training/UnitBuyingQuantityHelper.h"

#include <algorithm>

#include "base/Number.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

/// Returns how many pieces the resources can pay for. Returns 0 if the price is empty.
int32_t UnitBuyingQuantityHelper::CaltulateAvalaibelQuantity(const Resources& resources, const Resources& price) {
    static constexpr double Resources::*Counted[] = {
        &Resources::GoldMoney, &Resources::Money,         &Resources::Titanite,    &Resources::Uranium,
        &Resources::Biochips,  &Resources::BlackCrystals, &Resources::FuturePlasma};
    constexpr double None = std::numeric_limits<int32_t>::max();
    double quantity = None;
    for (const auto kind : Counted)
        if (price.*kind > 0) quantity = std::min(quantity, std::trunc(resources.*kind / price.*kind));
    return quantity == None ? 0 : static_cast<int32_t>(std::max(quantity, 0.0));
}

int32_t UnitBuyingQuantityHelper::CaltulateAvalaibelConstructionBlocksQuantity(const UserReadGuard& user,
                                                                               const Resources& resources,
                                                                               const Resources& price) {
    return std::max(
        std::min(CaltulateAvalaibelQuantity(resources, price), user.Invitation().GetLeftConstructionBlocks()), 0);
}
}
