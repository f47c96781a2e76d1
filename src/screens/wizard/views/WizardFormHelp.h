#pragma once

#include "engine/input/PointerEvent.h"
#include "screens/wizard/Wizard.h"

namespace vantrel {

class Form;
class UserReadGuard;

/// The question mark of a screen: it teaches what the tab that is shown is about, in a tutorial or with a few words.
///
///     WizardFormHelper: {Wizards: [QuestionMark_InstallingGems, QuestionMark_FusingGems]}
class WizardFormHelper : public Implements<Component, ITakesPointerClick> {
    VANTREL_OBJECT(WizardFormHelper)
    /// In the order in which the rules of the screen know them.
    List<WizardKindId> Wizards;
    /// The key of what tabs without a tutorial tell; otherwise it is the screen's `HelpText`.
    String Text;

    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) OnClick();
    }
    void OnClick() const;

private:
    void StartWizard(int32_t index) const;
    void ExplainForm() const;
    void ExplainTournament(const Form& form, int32_t tab) const;
    void ExplainMission(const Form& form, int32_t tab) const;
};

}
