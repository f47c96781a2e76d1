#pragma once

#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

/// Shows a message box with a localized text.
template <class... Args>
void ShowMessage(const String& key, const Args&... args) {
    AppViewModel::Dialogs()->OpenMessageBox(Localized(key, args...));
}
}
