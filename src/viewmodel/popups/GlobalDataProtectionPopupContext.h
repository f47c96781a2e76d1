#pragma once

#include "services/errors/ErrorManager.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

enum class UserAgreement : int32_t;

class GlobalDataProtectionPopupState : public StateFor<PopupType::GlobalDataProtectionPopup> {
public:
    /// Called with `Retry` after the player has accepted the terms. A login then continues. In the running game,
    /// nothing happens: the refused action was undone, so the player must repeat it.
    Action<ErrorDialogResult> Callback;
    List<UserAgreement> Agreements;
};

/// Asks the player to accept the terms of use.
class GlobalDataProtectionPopupContext : public PopupContext<GlobalDataProtectionPopupState> {
    VANTREL_OBJECT(GlobalDataProtectionPopupContext)
    void OnOpenPrivacyPolicy();
    void OnAccept();

protected:
    void Set() override {}
};

}
