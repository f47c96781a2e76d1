#pragma once

#include "engine/input/PointerEvent.h"
#include "screens/wizard/Wizard.h"

namespace vantrel {

class Form;
class UserReadGuard;

/// The question mark of a screen. It explains the current tab in a tutorial or with a short text.
///
///     WizardFormHelper: {Wizards: [QuestionMark_InstallingGems, QuestionMark_FusingGems]}
class WizardFormHelper : public Implements<Component, IHandlesPointerClick> {
    VANTREL_OBJECT(WizardFormHelper)
    /// The tutorials for the tabs of the screen. `WizardFormHelp.cpp` refers to them by their index.
    List<WizardKindId> Wizards;
    /// The key of the text for tabs without a tutorial. If empty, the screen's `HelpText` is shown.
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
