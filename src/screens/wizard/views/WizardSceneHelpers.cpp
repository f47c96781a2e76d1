/*
 * One component ends its tutorial step from the panel's state event, not from the callback it is
 * given; the other checks once, on being enabled, whether to close the popup.
 */
#include "screens/wizard/views/WizardSceneHelpers.h"

#include "base/Register.h"
#include "screens/scene/actionpanel/ActionPanelView.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_WIZARD_CLIENT(WizardActionPanelHelper, WizardStepClient, FIELD(ActionPanel))
VANTREL_TYPE(WizardOfferClose, Component, "Assets.Mobile.Views.EngineUI.Controls.Wizard.UUIWizardOfferClose",
    FIELD(Wizards))

void WizardActionPanelHelper::RunImplementation(const Action<>&) { ActionPanel->ClosePanel(); }
void WizardActionPanelHelper::OnEnabled() { ActionPanel->OnStateChanged.Subscribe(_onPanel); }
void WizardActionPanelHelper::OnDisabled() {
    // The same `_onPanel` object is passed here as in `OnEnabled`, so the subscription lasts only
    // while the component is enabled.
    if (ActionPanel) ActionPanel->OnStateChanged.Unsubscribe(_onPanel);
}
void WizardActionPanelHelper::OnPanel(bool isOpened) {
    // Closing the panel, as `RunImplementation` does, arrives with false and finishes nothing.
    if (isOpened && ActiveStepIndex() >= 0) OnRunFinished();
}

void WizardOfferClose::WhenEnabled() {
    const auto& manager = WizardManager::Instance();
    // Without a list, no popup is closed.
    if (manager && manager->HasActiveWizard() && Wizards && Wizards.Contains(manager->ActiveWizardId()))
        AppViewModel::ModalPopups()->Close(PopupType::TriggerPopup);
}

}
