#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

enum class FormType : int32_t;
/// Lets the player tell friends of the game, on the screens that the server has chosen for it.
class ViralitySharingContext : public SimpleContext {
    VANTREL_OBJECT(ViralitySharingContext)
    explicit ViralitySharingContext(FormType form) : _form(form) {}
    ViralitySharingContext() = default;

    /// There is a link to send.
    BoolProperty IsSharingEnabled;
    /// And a social network with friends.
    BoolProperty IsFacebookInviteEnabled;

    void OnShareClick();
    void OnFacebookInviteClick();

protected:
    void OnEnabled() override;

private:
    const FormType _form{};
};

}
