#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

class LoginParams;
enum class Language : int32_t;

/// The first screen for new players. They can start a new game or sign in.
class IntroSceneContext : public Context {
    VANTREL_OBJECT(IntroSceneContext)
    /// True while the game is loading. A progress bar then replaces the buttons.
    BoolProperty ShowProgress;
    BoolProperty ShowLanguageButton;
    IntProperty Language;
    StringProperty IntroText;
    StringProperty FirstString;
    StringProperty SecondString;
    StringProperty ThirdString;
    StringProperty NewGameButtonText;
    StringProperty OrvandiIdButtonText;
    // New players receive a gift. `Description` is the text about it, and `Count` is its amount.
    StringProperty Description;
    StringProperty Count;

    // If `CanUseFacebook` is true, the screen has a button for signing in with Facebook. If `IsViberUser` is true, it
    // has one for signing in with the messenger Viber.
    BoolProperty CanUseFacebook, IsViberUser;

    void OnNewGame();
    void OnOpenLoginPopup();
    void OnFacebookLogin();
    void OnViberClick();
    void OnLanguagePopup();

protected:
    void OnEnabled() override;

private:
    void ContinueLoading(const Ref<LoginParams>& params);
    void LanguageChanged(vantrel::Language language);
};

}
