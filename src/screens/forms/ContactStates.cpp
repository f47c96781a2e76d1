#include "screens/forms/ContactStates.h"

#include "core/AppModel.h"
#include "screens/forms/FeatureStates.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

void ChooseContact(UserContactGroupId group, bool isForHelp) {
    if (AppModel::Settings().Features()->UserContact->Enabled)
        AppViewModel::Forms()->Open(FormType::PvpContactsForm, New<PvpContactsState>(group, std::nullopt));
    else
        AppViewModel::Forms()->Open(FormType::MailFriendsForm, New<MailFriendsState>(isForHelp));
}

}
