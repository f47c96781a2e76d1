#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// A value for a parameter of the assistant's `Animator`.
class WizardAnimationState : public Object {
    VANTREL_OBJECT(WizardAnimationState)
    String Name;  // name of the parameter
    int32_t IntegerValue = 0;
};

/// Describes how the assistant's popup shows a step of a tutorial. The popup's template binds to the fields by name.
class WizardStepUIState : public StateFor<PopupType::WizardPopup> {
    VANTREL_OBJECT(WizardStepUIState)
    /// If true, the tutorial continues at this step after a restart of the game.
    bool ResumePoint = false;
    /// The key of the text that the assistant says. The popup gets a copy of this object, in which `Text` is the
    /// localized text itself.
    String Text;
    /// The name of the voice recording.
    String SoundTrack;
    bool LockUi = false;
    bool AllowBlockerAcceptClicks = false;
    bool ShowFullShade = false;
    /// If true, the assistant's figure speaks the text. Otherwise, a tooltip shows the text.
    bool ShowGirl = false;
    bool ShowCloseButton = false;
    // The numbers of a `WizardPopupClickHandler::ActionType`: 3 closes the popup, and 1 continues the tutorial.
    int32_t CloseButtonAction = 3;
    bool ShowNextButton = false;
    int32_t NextButtonAction = 1;
    bool ShowSkipButton = false;
    bool ShowTooltip = false;
    /// If true, the popup stays open after this step, even if the next step shows nothing.
    bool NotClosePopupAfterStep = false;
    int32_t Arrow = 0;
    /// If true, the screen is darkened except for the element that the assistant points at.
    bool ShowPointingShade = false;
    float PointingShadeValue = 0.75f;
    bool ShowPointer = false;
    bool ShowArrow = false;
    /// An additional text that is already localized.
    String ExtraText;
    bool ShowExtraText = false;
    /// If true, taps outside the element that the assistant points at are blocked.
    bool ShowLockedZone = false;
    /// The position of the tooltip relative to the element that it explains. 0: automatic, 1: above, 2: below.
    int32_t TooltipAlignmentType = 0;
    Ref<WizardAnimationState> AnimationState;

    /// Returns false if the step doesn't need the popup.
    bool IsVisible() const noexcept;
    Ref<WizardStepUIState> MakeCopy() const;
};

}
