#pragma once

#include "core/EventNoExcept.h"
#include "engine/nodes/Link.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

class Popup;
class WizardStepUIState;

/// The one popup in which the assistant speaks. It lies over all screens and popups, and isn't one of those that their
/// managers tell of.
class WizardPopupManager : public Object {
public:
    /// With what is shown, absent once it is closed.
    const EventNoExcept<Ref<WizardStepUIState>> UIStateChanged{"WizardPopupManager.UIStateChanged"};

    const ReadProperty<bool>& PopupOpened() const noexcept { return _popupOpened; }

    // In the next frame.
    void Open(const Ref<WizardStepUIState>& state);
    void Close();

    void OpenSync(const Ref<WizardStepUIState>& state);
    void CloseSync();

    /// False when what lies below may have it.
    bool TakeBackKey() const;

private:
    /// Its node goes with it, and with the scene.
    Link<vantrel::Popup> _popup;
    BoolProperty _popupOpened;
};

}
