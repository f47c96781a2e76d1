#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

class LoginParams;
enum class Language : int32_t;

/// What a player sees whom the device doesn't know: he begins a new game or logs in.
class IntroSceneContext : public SimpleContext {
    VANTREL_OBJECT(IntroSceneContext)
    /// The game is being loaded: a bar in place of the buttons.
    BoolProperty ShowProgress;
    BoolProperty ShowLanguageButton;
    IntProperty Language;
    StringProperty IntroText;
    StringProperty FirstString;
    StringProperty SecondString;
    StringProperty ThirdString;
    StringProperty NewGameButtonText;
    StringProperty OrvandiIdButtonText;
    // The gift that waits for a new player.
    StringProperty Description;
    StringProperty Count;

    // The networks that the device has.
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
