#pragma once

#include "screens/wizard/views/WizardClients.h"

/// \file
/// Components that let elements of the main scene take part in tutorials.

namespace vantrel {

class VantrelActionPanel;

/// Closes offers before the player sees them if one of the tutorials in `Wizards` is running, because the offers would
/// disturb it.
class WizardOfferClose : public Component {
    VANTREL_OBJECT(WizardOfferClose)
    List<WizardKindId> Wizards;

protected:
    void WhenEnabled() override;
};

// The game doesn't use the classes below.

/// Teaches the player to open the action panel. Closes the panel when one of the steps in `RunOnSteps` starts, and
/// completes the step when the player opens the panel.
class WizardActionPanelHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardActionPanelHelper)
    Link<VantrelActionPanel> ActionPanel;

protected:
    void RunImplementation(const Action<>&) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnPanel(bool isOpened);
    const Action<bool> _onPanel{this, &WizardActionPanelHelper::OnPanel};
};

}
