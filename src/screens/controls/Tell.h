#pragma once

#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

/// A message box with a text of the player's language.
template <class... Args>
void Tell(const String& key, const Args&... args) {
    AppViewModel::Dialogs()->OpenMessageBox(Localized(key, args...));
}
}
