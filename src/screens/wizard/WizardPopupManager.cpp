/*
 * Creates the assistant's popup on demand, passes it the state of each step and destroys it on
 * closing. The deferred calls only queue the synchronous ones, which do the work. Both directions
 * update `_popupOpened` before they raise `UIStateChanged`, so handlers of that event already see
 * the new value.
 */
#include "screens/wizard/WizardPopupManager.h"

#include "engine/nodes/SceneNode.h"
#include "screens/wizard/WizardStepUIState.h"
#include "screens/wizard/views/WizardPopup.h"
#include "view/shell/AppView.h"
#include "view/shell/LayerManager.h"
#include "view/shell/Popup.h"
#include "view/shell/ScreenTemplates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

void WizardPopupManager::Open(const Ref<WizardStepUIState>& state) {
    AppViewModel::CallOnNextFrame([self = Ref(this), state] { self->OpenSync(state); }, "WizardPopup.Open");
}

void WizardPopupManager::Close() {
    AppViewModel::CallOnNextFrame({this, &WizardPopupManager::CloseSync}, "WizardPopup.Close");
}

/// Shows a step of the tutorial in the assistant's popup. If the popup is still open from an earlier step, uses it
/// again.
void WizardPopupManager::OpenSync(const Ref<WizardStepUIState>& state) {
    if (const auto view = AppView::Current(); view && !_popup) {
        _popup =
            view->Layers()->AddObject(LayerId::Wizard, *ScreenTemplates::Load(PopupType::WizardPopup))->Get<Popup>();
        // Only a new popup attaches the layer. A reused one skips this, which matches the single
        // detach in `CloseSync`.
        view->Layers()->AttachElementToLayer(LayerId::Wizard);
    }
    _popupOpened.Set(true);
    // The callback holds a weak reference, so it doesn't keep the manager alive and does nothing
    // once the manager is gone.
    if (_popup) _popup->Open(state, [self = Weak<WizardPopupManager>(this)] {
        if (const auto manager = self.Lock()) manager->CloseSync();
    });
    UIStateChanged.Dispatch(state);
}

bool WizardPopupManager::TakeBackKey() const {
    const auto popup = _popup.As<WizardPopup>();
    return popup && popup->TakeBackKey();
}

/// Closes the assistant's popup.
void WizardPopupManager::CloseSync() {
    _popupOpened.Set(false);
    // Clears `_popup` before closing, so a nested `CloseSync` from the popup's callback finds null
    // and doesn't destroy the node twice.
    const auto popup = std::exchange(_popup, nullptr);
    if (popup) {
        popup->Close();
        popup->Node()->Destroy();
        if (const auto view = AppView::Current()) view->Layers()->DetachElementFromLayer(LayerId::Wizard);
    }
    UIStateChanged.Dispatch(nullptr);
}

}
