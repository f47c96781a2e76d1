#pragma once

#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

/// One in which the player may be reading or choosing.
inline bool IsPopupOpen() {
    return AppViewModel::Popups()->OpenedPopupType() || AppViewModel::ModalPopups()->OpenedPopupType() ||
           AppViewModel::Alerts()->OpenedPopupType();
}

/// Also a screen: what comes by itself waits until there is none, as `PopupQueue` does.
inline bool IsAnythingOpen() {
    return AppViewModel::Forms()->CurrentForm() || IsPopupOpen();
}

}
