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

/// Returns true if a question or an error message is open. It covers everything else, so it gets the back key first.
inline bool IsQuestionOpen() {
    return AppViewModel::ErrorAlerts()->OpenedPopupType() || AppViewModel::Alerts()->OpenedPopupType() ||
           AppViewModel::ModalPopups()->OpenedPopupType();
}

/// Returns true if a popup or a screen is open. Popups that the player didn't ask for wait until this is false.
inline bool IsAnythingOpen() {
    return AppViewModel::Forms()->CurrentForm() || IsPopupOpen();
}

}
