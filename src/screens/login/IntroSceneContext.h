#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

class LoginParams;
enum class Language : int32_t;

/// The first screen for new players. They can start a new game or sign in.
class IntroSceneContext : public SimpleContext {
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
    // The text about the gift for new players, and the amount of the gift.
    StringProperty Description;
    StringProperty Count;

    // `CanUseFacebook` is true if the device supports Facebook. `IsViberUser` is true if the player uses Viber on it.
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
