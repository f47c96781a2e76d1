#include "viewmodel/popups/GlobalDataProtectionPopupContext.h"

#include "base/Register.h"
#include "session/login/SignInCommands.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(GlobalDataProtectionPopupContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Popups.GlobalDataProtectionPopupContext",
    FIELD(PopupState), METHOD(OnOpenPrivacyPolicy), METHOD(OnAccept))

void GlobalDataProtectionPopupContext::OnOpenPrivacyPolicy() { SupportUtility::OpenLegalPage("terms-of-use"); }

/// Sends the player's consent to the server and then repeats the request that needed it.
void GlobalDataProtectionPopupContext::OnAccept() {
    // The popup stays open until the server has stored the answer, because the player can't continue without it.
    Do(New<AcceptUserAgreementCmd>(CurrentState()->Agreements), [this] {
        const auto state = CurrentState();
        CloseImmediately();
        state->Callback.SafeInvoke(ErrorDialogResult::Retry);
    });
}

}
