#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

enum class FormType : int32_t;
/// Lets the player recommend the game to friends. The server decides which screens show these buttons.
class ViralitySharingContext : public SimpleContext {
    VANTREL_OBJECT(ViralitySharingContext)
    explicit ViralitySharingContext(FormType form) : _form(form) {}
    ViralitySharingContext() = default;

    /// True if there is a link to send.
    BoolProperty IsSharingEnabled;
    /// True if the device also supports the social network.
    BoolProperty IsFacebookInviteEnabled;

    void OnShareClick();
    void OnFacebookInviteClick();

protected:
    void OnEnabled() override;

private:
    const FormType _form{};
};

}
