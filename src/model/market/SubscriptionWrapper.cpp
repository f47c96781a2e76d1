/*
 * Answers questions about the player's subscription from the game data, and applies its effects:
 * insurance and black market items. The checks build on Current(), which can be null, so they test
 * IsActive() before they read anything else. GivePrizeFor() and WithdrawPrizeFor() both look the
 * items up in the store offer by `SubscriptionId`.
 */
#include "model/market/SubscriptionWrapper.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ReadSubscriptionCmd.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

VANTREL_USER_PART(SubscriptionWrapper, SubscriptionData)

Ref<Subscription> SubscriptionWrapper::Current() const {
    const auto& data = GameData().SubscriptionData;
    return data ? data->CurrentSubscription : nullptr;
}

// Relies on the flag alone and doesn't compare the expiration date with the time.
bool SubscriptionWrapper::IsActive() const {
    const auto current = Current();
    return current && current->IsActive;
}

bool SubscriptionWrapper::IsMaxSubscription() const {
    const auto offers = AppModel::Payments().GetSortedSubscriptions();
    // The last offer counts as the best one, so this depends on the order of
    // GetSortedSubscriptions().
    return IsActive() && !offers.IsNullOrEmpty() && offers.Last()->Type == Current()->SubscriptionType;
}

bool SubscriptionWrapper::IsSubscriptionCancelled() const {
    return IsActive() && Current()->SuspensionReason == SubscriptionSuspensionReason::Cancel &&
           Current()->ExpirationDate > GameData().NormalizationTime;
}

bool SubscriptionWrapper::HasEnoughInsurance(double goldMoney) const {
    // With a limit of 100 and 30 already used, 70 is still enough, but 71 isn't.
    return IsActive() && goldMoney <= Current()->InsuranceLimit - Current()->InsuranceUsed;
}

// There must be a current subscription, because Current() is used without a null check. A negative
// amount gives insurance back, which is how UndoUseInsurance() works.
void SubscriptionWrapper::UseInsurance(double goldMoney) {
    Current()->InsuranceUsed += goldMoney;
    OnChanged.Enqueue();
}

/// Returns how many items of each type the subscription gives. If the store no longer offers the subscription, the
/// client doesn't know these items, so the result is empty.
static Dictionary<int32_t, int32_t> ItemsOf(const Subscription& subscription) {
    const auto offer = AppModel::Payments().GetSubscription(subscription.SubscriptionId);
    const auto prize = offer && offer->Prize ? offer->Prize->UserPrize : nullptr;
    return prize && prize->BlackMarketItems ? prize->BlackMarketItems : Dictionary<int32_t, int32_t>::New();
}

void SubscriptionWrapper::GivePrizeFor(const Subscription& subscription) {
    for (const auto& [typeId, count] : ItemsOf(subscription)) Owner().BlackMarket().ApplyItems(typeId, count);
}

void SubscriptionWrapper::WithdrawPrizeFor(const Subscription& subscription) {
    auto& market = Owner().BlackMarket();
    // Takes back no more than the player still has: if the prize gave 5 items and 3 are left,
    // removes 3.
    for (const auto& [typeId, count] : ItemsOf(subscription))
        market.RemoveActiveItem(typeId, std::min(market.GetItemsCount(typeId), count));
}

VANTREL_TYPE(ReadSubscriptionInput, Object,
    FIELD(SubscriptionId, "s"),
    FIELD(ExposureId, "e"))

}
