#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// What the assistant's animator is told.
class WizardAnimationState : public Object {
    VANTREL_OBJECT(WizardAnimationState)
    String Name;  // of a parameter
    int32_t IntegerValue = 0;
};

/// How a step of a tutorial is shown. The popup gets a copy of it, and its template binds to the fields by their names.
class WizardStepUIState : public Object {
    VANTREL_OBJECT(WizardStepUIState)
    /// The tutorial goes on from here after a restart.
    bool ResumePoint = false;
    /// The text's key; in the popup's copy the text itself.
    String Text;
    /// The name of the voice.
    String SounTrack;
    bool LockUi = false;
    bool AllowBlockerAcceptClicks = false;
    bool ShowFullShade = false;
    bool ShowGirl = false;
    bool ShowCloseButton = false;
    // Of the buttons, numbered as `WizardPopupClickHandler` does.
    int32_t CloseButtonAction = 3;
    bool ShowNextButton = false;
    int32_t NextButtonAction = 1;
    bool ShowSkipButton = false;
    bool ShowTooltip = false;
    /// For a next step that shows nothing of its own.
    bool NotClosePopupAfterStep = false;
    int32_t Arrow = 0;
    /// A shade with a hole where the player is to look.
    bool ShowPointingShade = false;
    float PointingShadeValue = 0.75f;
    bool ShowPointer = false;
    bool ShowArrow = false;
    /// Shown as it is.
    String ExtraText;
    bool ShowExtraText = false;
    /// Only the target can be touched.
    bool ShowLockedZone = false;
    /// Of the tooltip: 1 above the target, 2 below it, 0 where there is room.
    int32_t TooltipAligmentTipe = 0;
    Ref<WizardAnimationState> AnimationState;

    bool BlocksScreen() const noexcept { return LockUi || ShowFullShade || ShowPointingShade || ShowLockedZone; }
    /// Whether there is anything to open the popup for.
    bool IsVisible() const noexcept;
    Ref<WizardStepUIState> MakeCopy() const;
};

}
