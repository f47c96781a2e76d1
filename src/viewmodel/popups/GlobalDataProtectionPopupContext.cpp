#include "viewmodel/popups/GlobalDataProtectionPopupContext.h"

#include "base/Register.h"
#include "session/login/SignInCommands.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(GlobalDataProtectionPopupContext, PopupContextBase,
    FIELD(PopupState), METHOD(OnOpenPrivacyPolicy), METHOD(OnAccept))

void GlobalDataProtectionPopupContext::OnOpenPrivacyPolicy() { SupportUtility::OpenLegalPage("terms-of-use"); }

/// Reports to the server that the player has accepted the terms of use. If the server had refused a login because of
/// the missing consent, the login then continues.
void GlobalDataProtectionPopupContext::OnAccept() {
    // The popup stays open until the server has stored the consent, because the server refuses all requests without it.
    Do(New<AcceptUserAgreementCmd>(CurrentState()->Agreements), [this] {
        const auto state = CurrentState();
        CloseImmediately();
        state->Callback.SafeInvoke(ErrorDialogResult::Retry);
    });
}

}
