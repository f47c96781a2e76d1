#include "screens/wizard/WizardPopupManager.h"

#include "screens/wizard/WizardStepUIState.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

void WizardPopupManager::Open(const Ref<WizardStepUIState>& state) {
    AppViewModel::CallOnNextFrame([self = Ref(this), state] { self->OpenSync(state); }, "WizardPopup.Open");
}

void WizardPopupManager::Close() {
    AppViewModel::CallOnNextFrame({this, &WizardPopupManager::CloseSync}, "WizardPopup.Close");
}

void WizardPopupManager::OpenSync(const Ref<WizardStepUIState>& state) {
    _popupOpened.Set(true);
    UIStateChanged.Dispatch(state);
}

void WizardPopupManager::CloseSync() {
    _popupOpened.Set(false);
    UIStateChanged.Dispatch(nullptr);
}

}
