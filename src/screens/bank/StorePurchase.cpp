/*
 * Stops a purchase for real money before a payment command is created: callers check for a pending
 * payment first, then `BuyInStore` checks for a store and falls back to the error dialog here.
 */
#include "screens/bank/StorePurchase.h"

#include "core/AppModel.h"
#include "model/payments/PaymentsManager.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/login/SupportUtility.h"
#include "viewmodel/popups/ErrorPopupContext.h"

namespace vantrel {

// Has a visible effect, so call it once per click: each call during a pending purchase shows the
// message again.
bool IsStoreBusy() {
    if (!AppModel::Payments().IsBusy()) return false;
    ShowMessage("popups-bank-subscriptionBusyAlert-buyProcessIsBusy");
    return true;
}

void TellPurchasesNotAllowed() {
    const auto error = New<ErrorPopupContextState>();
    error->Message = Localized("forms-bank-purchasesNotAllowed");
    error->Buttons = ErrorDialogResult::Continue | ErrorDialogResult::Support;
    // Captures nothing, so it stays valid after this function returns. Any result except `Support`
    // does nothing more here.
    error->OnDialogResult = [](ErrorDialogResult result) {
        if (result == ErrorDialogResult::Support) SupportUtility::OpenSupport(/*closeForms=*/true);
    };
    AppViewModel::ErrorAlerts()->Open(error);
}

}
