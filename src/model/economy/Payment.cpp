/*
 * Takes a price from the player's resources and corrects it once the charged amount is known.
 * `Require` stores the price that the later steps share, so it comes before `Pay`, and `Settle`
 * comes after it.
 */
#include "model/economy/Payment.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

static constinit Logger Log("Payment");

void Payment::Require(const UserReadGuard& user, Ref<const Resources> price, const char* message) {
    // Throw before storing, so that a failed check leaves the old `_price` in place.
    if (!user.Resources().IsEnough(price)) throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, message);
    _price = std::move(price);
}

Action<UserEditGuard&> Payment::Pay(UserEditGuard& user) const {
    return Pay(user, _price ? _price : Resources::Empty());
}

Action<UserEditGuard&> Payment::Pay(UserEditGuard& user, Ref<const Resources> price) {
    user.Resources().Subtract(*price);
    // The returned action undoes the payment by adding the same price back.
    return [price = std::move(price)](UserEditGuard& user) { user.Resources().Add(*price); };
}

void Payment::Settle(UserEditGuard& user, const Ref<Resources>& charged) {
    if (!charged) return;
    if (_price && !charged->Equals(_price))
        Log.ErrorFormat("The client took a wrong price: {0} in place of {1} ({2})", _price, charged,
                        _category ? ToString(*_category) : String("no category"));
    // If 50 was taken but 40 charged, this returns 10. If 60 was charged, it takes 10 more.
    user.Resources().Add(*(_price - charged));
    _price = charged;
}

void Payment::Report() const {
    if (_category) AppModel::Advertising().FirebaseVirtualCurrency(*_category, _price, _itemId);
}

}
