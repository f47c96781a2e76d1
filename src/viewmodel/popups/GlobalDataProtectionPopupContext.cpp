#include "viewmodel/popups/GlobalDataProtectionPopupContext.h"

#include "base/Register.h"
#include "services/login/SignInCommands.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(GlobalDataProtectionPopupContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Popups.GlobalDataProtectionPopupContext",
    FIELD(PopupState), METHOD(OnOpenPrivacyPolicy), METHOD(OnAccept))

void GlobalDataProtectionPopupContext::OnOpenPrivacyPolicy() { SupportUtility::OpenLegalPage("terms-of-use"); }

void GlobalDataProtectionPopupContext::OnAccept() {
    const auto state = CurrentState();
    New<AcceptUserAgreementCmd>(state->Agreements)
        ->IfStarting([held = Ref(this)] { held->Close(true); })
        ->IfOk([state] { state->Callback.SafeInvoke(ErrorDialogResult::Retry); })
        ->Execute();
}

}
