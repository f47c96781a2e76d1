/*
 * Fills in the intro's texts and gift whenever the scene is enabled, then turns the player's
 * choice into a login. A new game continues through `ILoginManager` without leaving the scene at
 * once, while a progress bar is shown. Logging in to an existing account goes to the loading scene
 * and opens the login form there. The gift comes from data that `LoginManager` requests before it
 * opens the intro.
 */
#include "viewmodel/login/IntroSceneContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "platform/analytics/AdvertisingManager.h"
#include "services/login/GetWelcomeScreenDataCmd.h"
#include "services/login/LoginParams.h"
#include "services/settings/SettingsManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/login/AuthorizationContext.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(IntroSceneContext, SimpleContext, "Assets.Mobile.ViewModel.Intro.NewIntroSceneContext",
    FIELD(ShowProgress), FIELD(ShowLanguageButton), FIELD(Language), FIELD(IntroText), FIELD(FirstString),
    FIELD(SecondString), FIELD(ThirdString), FIELD(NewGameButtonText), FIELD(OrvandiIdButtonText), FIELD(Description),
    FIELD(Type), FIELD(Count), METHOD(OnNewGame), METHOD(OnOpenLoginPopup))

void IntroSceneContext::OnEnabled() {
    AppModel::Advertising().Report(EAdvertisingEvent::WelcomeScreen);
    FirstString.SetLocalizedValue("introLoadingScene-mainText-firstLine");
    SecondString.SetLocalizedValue("introLoadingScene-mainText-secondLine");
    NewGameButtonText.SetLocalizedValue("introLoadingScene-buttons-newGame");
    OrvandiIdButtonText.SetLocalizedValue("introLoadingScene-buttons-orvandiId");
    Description.SetLocalizedValue("introLoadingScene-gift-description");
    // Without this data, the third line and the gift's type and count keep their previous values.
    if (const auto welcome = AppModel::Settings().WelcomeScreenData()) {
        ThirdString.SetLocalizedValue("introLoadingScene-mainText-thirdLine", welcome->UsersCount);
        Type.Set(welcome->GiftType);
        Count.Set(welcome->GiftCount);
    }
    Language.Set(static_cast<int32_t>(AppModel::GetCurrentLanguage()));
    // Reads the property set just above, so the order matters. The button stays hidden for the
    // language whose enum value is 0.
    ShowLanguageButton.Set(Language != 0);
}

void IntroSceneContext::OnNewGame() {
    ShowLanguageButton.Set(false);
    AppViewModelOf<ILoginManager>::Impl()->ContinueLogin(LoginParams::Default());
    ShowProgress.Set(true);
    IntroText.SetLocalizedValue("controls-firstIntroPopup-introStory");
}

void IntroSceneContext::OnOpenLoginPopup() {
    AppViewModel::SwitchToScene(SceneId::Loading, [] {
        // Created in the callback, so that the popup opens after the scene switch, not before it.
        auto state = New<AuthorizationState>();
        state->OrvandiIdMode = true;
        AppViewModel::Popups()->Open(PopupType::AuthorizationPopup, state);
    });
}

}
