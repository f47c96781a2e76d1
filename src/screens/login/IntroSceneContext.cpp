/*
 * Fills the welcome screen and turns its buttons into a login, a restart or a change of scene. A
 * new game, Facebook and Viber all end in ContinueLoading(), which shows the progress and then
 * passes the login parameters to the login manager. The two social ways get there only after their
 * own sign-in has succeeded. Choosing another language requests a restart with default parameters
 * instead.
 */
#include "screens/login/IntroSceneContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/analytics/AdvertisingManager.h"
#include "screens/forms/AccountStates.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/ViberHelper.h"
#include "services/accounts/LoginParams.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizerWrapper.h"
#include "session/login/GetWelcomeScreenDataCmd.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/AuthorizationState.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(IntroSceneContext, Context,
    FIELD(ShowProgress), FIELD(ShowLanguageButton), FIELD(IntroText), FIELD(FirstString),
    FIELD(SecondString), FIELD(ThirdString), FIELD(NewGameButtonText), FIELD(OrvandiIdButtonText), FIELD(Description),
    FIELD(Count), FIELD(CanUseFacebook), FIELD(IsViberUser), METHOD(OnNewGame),
    METHOD(OnOpenLoginPopup), METHOD(OnFacebookLogin), METHOD(OnViberClick), METHOD(OnLanguagePopup))

/// Fills the welcome screen, which new players see first. Shows only the sign-in methods that the device supports.
void IntroSceneContext::OnEnabled() {
    // This is reported each time OnEnabled() runs, not once per player.
    AppModel::Advertising().Report(EAdvertisingEvent::WelcomeScreen);
    FirstString.SetLocalizedValue("introLoadingScene-mainText-firstLine");
    SecondString.SetLocalizedValue("introLoadingScene-mainText-secondLine");
    NewGameButtonText.SetLocalizedValue("introLoadingScene-buttons-newGame");
    OrvandiIdButtonText.SetLocalizedValue("introLoadingScene-buttons-orvandiId");
    Description.SetLocalizedValue("introLoadingScene-gift-description");
    // The welcome data can be missing. `ThirdString` and `Count` then keep the values they had.
    if (const auto welcome = AppModel::Settings().WelcomeScreenData()) {
        ThirdString.SetLocalizedValue("introLoadingScene-mainText-thirdLine", welcome->UsersCount);
        // A gift of 0 leaves `Count` unchanged instead of showing a zero.
        if (welcome->GiftCount > 0) Count.Set(welcome->GiftCount);
    }
    // LanguageChanged() later compares the player's choice with this value.
    Language.Set(AppModel::GetCurrentLanguage());
    constexpr int32_t UnknownLanguage = 0;
    ShowLanguageButton.Set(Language != UnknownLanguage);
    CanUseFacebook.Set(FacebookHelper::CanUse());
    // The Viber manager is asked only if the helper reports that Viber is available.
    IsViberUser.Set(ViberHelper::IsAvailable() && AppModel::Social().Viber->IsViberUser());
}

void IntroSceneContext::ContinueLoading(const Ref<LoginParams>& params) {
    // A language change requests a restart, so its button disappears before the login continues.
    ShowLanguageButton.Set(false);
    ShowProgress.Set(true);
    IntroText.SetLocalizedValue("controls-firstIntroPopup-introStory");
    // Wait for the next frame, so that the loading progress is already visible.
    AppViewModel::CallOnNextFrame([params] { Service<ILoginManager>()->ContinueLogin(params); }, "Login");
}

void IntroSceneContext::OnNewGame() { ContinueLoading(LoginParams::Default()); }

void IntroSceneContext::OnFacebookLogin() {
    // `self` keeps this context alive until the sign-in ends. The credentials are created inside
    // the callback, because they depend on the finished sign-in. No error callback is passed, so
    // after a failure the screen stays as it is.
    FacebookHelper::Login([self = Ref(this)] {
        self->ContinueLoading(
            LoginParams::Facebook(AuthOption::Default, AppModel::Social().Facebook->CreateCredentials()));
    });
}

void IntroSceneContext::OnViberClick() {
    Service<ViberHelper>()->Login([self = Ref(this)] {
        self->ContinueLoading(LoginParams::Viber(AuthOption::Default, AppModel::Social().Viber->CreateCredentials()));
    });
}

void IntroSceneContext::OnLanguagePopup() {
    const Action<vantrel::Language> onChosen(this, &IntroSceneContext::LanguageChanged);
    // The popup changes the language in its own state at each click, so it gets a copy. `Language`
    // here keeps the old value for the comparison in LanguageChanged().
    AppViewModel::Popups()->Open(PopupType::ChooseLanguagePopup,
                                 New<ChooseLanguageState>(vantrel::Language{Language.Value()}, onChosen));
}

void IntroSceneContext::LanguageChanged(vantrel::Language language) {
    // Applying the language that is already in use does nothing, which avoids a needless restart.
    if (static_cast<int32_t>(language) == Language) return;
    // The locale must be saved before the restart is requested, so that the restart finds the new
    // choice.
    AppModel::Settings().SaveDeviceLocale(LanguageHelper::ToLocale(language));
    LocalizerWrapper::Install(nullptr);
    Service<ILoginManager>()->RequestRestart(LoginParams::Default());
}

void IntroSceneContext::OnOpenLoginPopup() {
    // The popup is opened in the callback of the scene switch, so it belongs to the loading scene
    // and not to this one.
    AppViewModel::SwitchToScene(SceneId::Loading, [] {
        auto state = New<AuthorizationState>();
        state->OrvandiIdMode = true;
        AppViewModel::Popups()->Open(state);
    });
}

}
