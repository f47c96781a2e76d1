#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

enum class FormType : int32_t;
/// Buttons for recommending the game to friends. The server decides which screens have these buttons.
class ViralitySharingContext : public Context {
    VANTREL_OBJECT(ViralitySharingContext)
    explicit ViralitySharingContext(FormType form) : _form(form) {}
    ViralitySharingContext() = default;

    /// True if this screen has the button for sharing a link to the game.
    BoolProperty IsSharingEnabled;
    /// True if the player can also invite friends on Facebook.
    BoolProperty IsFacebookInviteEnabled;

    void OnShareClick();
    void OnFacebookInviteClick();

protected:
    void OnEnabled() override;

private:
    const FormType _form{};
};

}
