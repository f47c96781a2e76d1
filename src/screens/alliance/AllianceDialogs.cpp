/*
 * Shows localized message boxes, either to inform the player or to ask a question with Yes and No.
 */
#include "screens/alliance/AllianceDialogs.h"

#include "services/text/Localizer.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

void AllianceDialogs::Tell(const char* key) {
    AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize(key));
}

void AllianceDialogs::Ask(const char* key, Action<> onYes) {
    // The callback keeps its own copy of `onYes`, which is still needed when the player answers.
    AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize(key), DialogResult::Yes | DialogResult::No,
                                            [onYes](DialogResult answer) {
                                                // Any other answer drops the action, and the caller
                                                // isn't told.
                                                if (answer == DialogResult::Yes) onYes();
                                            });
}

}
