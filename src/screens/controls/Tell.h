#pragma once

#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

/// A message box with a text of the player's language.
template <class... Args>
void Tell(const char* key, const Args&... args) {
    AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize(key, args...));
}

}
