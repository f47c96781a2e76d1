/*
 * Splits each step of the payment between two sources, chosen once by `_buy`: a purchase through
 * `_payment`, or the player's stock. Only Require() gives the price to `_payment`, so it has to
 * run before Pay() and Report().
 */
#include "model/market/ItemPayment.h"

#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBmiData.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"

namespace vantrel {

void ItemPayment::Require(const UserReadGuard& user, ErrorCode missingItem, const char* message) {
    const auto typeId = static_cast<int32_t>(_typeId);
    if (_buy)
        _payment.Require(user, user.Shop().GetBlackMarketItemPrice(typeId), "Not enought resources");
    else if (!user.BlackMarket().HasItems(typeId))
        throw ClientLogicException(missingItem, message);
}

Action<UserEditGuard&> ItemPayment::Pay(UserEditGuard& user) const {
    if (_buy) return _payment.Pay(user);
    return user.BlackMarket().UseItem(_typeId);
}

void ItemPayment::Report() const {
    if (_buy) _payment.Report();
}

}
