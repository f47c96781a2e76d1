#pragma once

#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

/// Returns true if a popup is open that needs the player's attention. Notifications and error messages don't count.
inline bool IsPopupOpen() {
    return AppViewModel::Popups()->OpenedPopupType() || AppViewModel::ModalPopups()->OpenedPopupType() ||
           AppViewModel::Alerts()->OpenedPopupType();
}

/// Returns true if a popup or a screen is open. Popups that the player didn't ask for wait until this is false.
inline bool IsAnythingOpen() {
    return AppViewModel::Forms()->CurrentForm() || IsPopupOpen();
}

}
