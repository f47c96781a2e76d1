#pragma once

#include "screens/wizard/views/WizardClients.h"

/// \file
/// By these, what lies over the main scene takes part in tutorials.

namespace vantrel {

class VantrelActionPanel;

/// Closes the action panel for its steps. They are done once the player opens it.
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

/// An offer that would disturb these tutorials goes before the player sees it.
class WizardOfferClose : public Component {
    VANTREL_OBJECT(WizardOfferClose)
    List<WizardKindId> Wizards;

protected:
    void WhenEnabled() override;
};

}
