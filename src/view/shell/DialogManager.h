/*
 * Passes messages on to the game's popups or the system's message boxes and keeps no state of its
 * own.
 */
#pragma once

#include "viewmodel/IDialogManager.h"

namespace vantrel {

class DialogManager : public Implements<Object, IDialogManager> {
public:
    using IDialogManager::OpenMessageBox;
    /* Without the `using` above, this override would hide the inherited overloads. */
    void OpenMessageBox(const Ref<AlertPopupContextState>& box) override;
    void OpenNativeMessageBox(const String& caption, const String& message, DialogResult buttons,
                              Action<DialogResult> onClose) override;
    void OpenNativeMessageBox(const String& caption, const String& message, ErrorDialogResult buttons,
                              Action<ErrorDialogResult> onClose) override;
};

}
