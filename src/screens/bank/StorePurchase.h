#pragma once

#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"
#include "model/payments/BillingHelper.h"

namespace vantrel {

/// Tells the player that nothing can be bought for real money now, and offers the support.
void TellPurchasesNotAllowed();

/// Whether the last purchase isn't through yet. The player is told to wait for it.
bool IsStoreBusy();

/// Buys something for real money, and keeps the player from doing anything else meanwhile:
///
///     BuyInStore([&] { return New<StartPayCmd>(product, info); });
///
/// Where there is no store the player is told so, and the command isn't made.
template <class Make>
void BuyInStore(Make make) {
    if (!BillingHelper::HasStore()) return TellPurchasesNotAllowed();
    const auto tell = [](UserEditState state) {
        return [state] { StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state}); };
    };
    make()->IfStarting(tell(UserEditState::Blocked))->IfFinished(tell(UserEditState::Unblocked))->Execute();
}

}
