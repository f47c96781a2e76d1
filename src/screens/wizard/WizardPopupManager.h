#pragma once

#include "core/EventNoExcept.h"
#include "engine/nodes/Link.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

class Popup;
class WizardStepUIState;

/// Opens and closes the popup in which the tutorial's assistant speaks. It lies above all screens and other popups. The
/// popup managers don't manage this popup, so they neither close it nor count it as open.
class WizardPopupManager : public Object {
public:
    /// Raised with the state of the shown step, or with null when the popup closes.
    const EventNoExcept<Ref<WizardStepUIState>> UIStateChanged{"WizardPopupManager.UIStateChanged"};

    const ReadProperty<bool>& PopupOpened() const noexcept { return _popupOpened; }

    // Open() and Close() take effect in the next frame, OpenSync() and CloseSync() at once.
    void Open(const Ref<WizardStepUIState>& state);
    void Close();

    void OpenSync(const Ref<WizardStepUIState>& state);
    void CloseSync();

    /// Closes the popup or continues the tutorial when the player presses the back key. Returns false if the popup
    /// ignores the key.
    bool TakeBackKey() const;

private:
    /// The open popup. Becomes null when the popup's node or the scene is destroyed.
    Link<vantrel::Popup> _popup;
    BoolProperty _popupOpened;
};

}
