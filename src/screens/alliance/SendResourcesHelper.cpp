#include "screens/alliance/SendResourcesHelper.h"

#include "core/AppModel.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/BuildingStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

bool SendResourcesHelper::CheckAndOpenSendResources(const Ref<SendResourcesState>& state) {
    static constexpr int32_t Caravans = 1052;
    if (AppModel::ReadUserOrUseCurrent().Technologies().HasActiveTechnology(Caravans, 1)) {
        AppViewModel::Forms()->Open(FormType::SendResourcesForm, state);
        return true;
    }
    AppViewModel::Dialogs()->OpenMessageBox(Localized("popup-sendResources-notDevelopedTechnology"),
                                            DialogResult::Yes | DialogResult::No, [](DialogResult answer) {
                                                if (answer == DialogResult::Yes)
                                                    AppViewModel::Forms()->Open(FormType::TechInfoForm,
                                                                                New<TechInfoState>(Caravans, false));
                                            });
    return false;
}

}
