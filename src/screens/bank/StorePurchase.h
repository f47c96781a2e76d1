#pragma once

#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"
#include "model/payments/BillingHelper.h"

namespace vantrel {

/// Shows a message that purchases for real money aren't possible on this device, with a button for the support.
void TellPurchasesNotAllowed();

/// Returns true if the last purchase isn't completed yet. In this case, also asks the player to wait.
bool IsStoreBusy();

/// Buys something for real money and blocks the user interface until the purchase has ended:
///
///     BuyInStore([&] { return New<StartPayCmd>(product, info); });
///
/// If the device has no store, shows a message and doesn't call `make`.
template <class Make>
void BuyInStore(Make make) {
    if (!BillingHelper::HasStore()) return TellPurchasesNotAllowed();
    const auto setInterface = [](UserEditState state) {
        return [state] { StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state}); };
    };
    make()
        ->IfStarting(setInterface(UserEditState::Blocked))
        ->IfFinished(setInterface(UserEditState::Unblocked))
        ->Execute();
}

}
