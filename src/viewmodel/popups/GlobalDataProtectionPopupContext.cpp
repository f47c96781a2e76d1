#include "viewmodel/popups/GlobalDataProtectionPopupContext.h"

#include "base/Register.h"
#include "core/settings/BuildSettings.h"
#include "services/login/SignInCommands.h"
#include "services/settings/LanguageHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"

namespace vantrel {

VANTREL_TYPE(GlobalDataProtectionPopupContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Popups.GlobalDataProtectionPopupContext",
    FIELD(PopupState), METHOD(OnOpenPrivacyPolicy), METHOD(OnAccept))

void GlobalDataProtectionPopupContext::OnOpenPrivacyPolicy() {
    constexpr std::string_view translated[] = {"en", "ru", "de", "fr", "it", "es"};
    const auto locale = LanguageHelper::GetCurrentLocaleShortName();
    const bool has = std::find(std::begin(translated), std::end(translated), locale.ViewOrEmpty()) != std::end(translated);
    const auto site = BuildSettingsConfig::LegalUrl();
    if (!String::IsNullOrEmpty(site))
        AppViewModel::AppView()->OpenUrl(Format("{0}/{1}/legal/terms-of-use", site, has ? locale : String("en")));
}

void GlobalDataProtectionPopupContext::OnAccept() {
    const auto state = CurrentState();
    New<AcceptUserAgreementCmd>(state->Agreements)
        ->IfStarting([held = Ref(this)] { held->Close(true); })
        ->IfOk([state] { state->Callback.SafeInvoke(ErrorDialogResult::Retry); })
        ->Execute();
}

}
