#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

class LoginParams;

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
    IntProperty Type;
    StringProperty Count;

    void OnNewGame();
    void OnOpenLoginPopup();

protected:
    void OnEnabled() override;
};

}
