/*
 * Routes the choice of a player to one of two screens, depending on a feature setting, and hands
 * over its purpose.
 */
#include "screens/forms/ContactStates.h"

#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

void ChooseContact(UserContactGroupId group, bool isForHelp) {
    if (!Features()->UserContact->Enabled) return AppViewModel::Forms()->Open(New<MailFriendsState>(isForHelp));
    // No contact is preselected, and this constructor selects the tab `Notes`.
    const auto state = New<PvpContactsState>(group, std::nullopt);
    state->NeedRequestAttack = isForHelp;
    state->IsForLetter = !isForHelp;
    AppViewModel::Forms()->Open(state);
}

}
