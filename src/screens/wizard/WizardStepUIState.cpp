/*
 * Registers the fields of the tutorial step's state under their names, and implements the test for
 * whether a step needs the popup and the copying of a step.
 */
#include "screens/wizard/WizardStepUIState.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(WizardAnimationState, Object, FIELD(Name), FIELD(IntegerValue))
VANTREL_TYPE(WizardStepUIState, Object,
             FIELD(ResumePoint), FIELD(Text), FIELD(SoundTrack), FIELD(LockUi), FIELD(AllowBlockerAcceptClicks),
             FIELD(ShowFullShade), FIELD(ShowGirl), FIELD(ShowCloseButton), FIELD(CloseButtonAction),
             FIELD(ShowNextButton), FIELD(NextButtonAction), FIELD(ShowSkipButton), FIELD(ShowTooltip),
             FIELD(NotClosePopupAfterStep), FIELD(Arrow), FIELD(ShowPointingShade), FIELD(PointingShadeValue),
             FIELD(ShowPointer), FIELD(ShowArrow), FIELD(ExtraText), FIELD(ShowExtraText), FIELD(ShowLockedZone),
             FIELD(TooltipAlignmentType), FIELD(AnimationState))

bool WizardStepUIState::IsVisible() const noexcept {
    // Buttons, `ShowTooltip`, `ExtraText` and `SoundTrack` don't count: a step with only
    // `ShowNextButton` set gives false.
    return !String::IsNullOrEmpty(Text) || ShowFullShade || ShowLockedZone || ShowGirl || ShowArrow || ShowPointer ||
           LockUi || ShowPointingShade;
}

// Assigning a new `Text` to the copy leaves the key in this object unchanged.
Ref<WizardStepUIState> WizardStepUIState::MakeCopy() const { return New<WizardStepUIState>(*this); }

}
