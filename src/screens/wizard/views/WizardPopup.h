#pragma once

#include "engine/layout/RectTransform.h"
#include "screens/wizard/WizardStepUIState.h"
#include "view/shell/Popup.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class Animator;
class Text;
class WizardPopupClickHandler;

/// The context of `WizardPopup`. It has no fields, because the template binds directly to the fields of the step, for
/// example to "PopupState.Text".
class WizardPopupContext : public PopupContext<WizardStepUIState> {
    VANTREL_OBJECT(WizardPopupContext)
protected:
    void Set() override {}
};

/// The popup in which the assistant speaks and points at a target. It can block taps outside the target. The pointer
/// follows the target. If a screen covers the target, the popup points at the screen's close button. If the target
/// isn't visible, the popup hides its text and pointer.
class WizardPopup : public Popup {
    VANTREL_OBJECT(WizardPopup)
    /// The frame around the target.
    Link<RectTransform> InternalPointer;
    /// Size of the frame if the target has no size of its own.
    Vector2 InternalPointerDefaultSize{200, 140};
    /// Four rectangles around the target, which block taps.
    List<Link<RectTransform>> BlockerParts;
    Link<RectTransform> Tooltip;
    /// Two parts of the tooltip. `Hint` shows the text of the step. `WayBack` explains how to return to the target if a
    /// screen covers it.
    Link<SceneNode> Hint, WayBack;
    /// The part of the tooltip that shows `WizardPopupActiveElement::Hint` of the target.
    Link<Text> TargetHint;
    /// The tooltip's button that skips the tutorial.
    Link<SceneNode> Skip;
    Link<RectTransform> TopTooltipPointer, BottomTooltipPointer;
    // Buttons whose actions depend on the current step.
    Link<WizardPopupClickHandler> NextButton, CloseButton, Blocker;
    /// The animator of the assistant's figure.
    Link<vantrel::Animator> Animator;

    /// Sets the element that the popup points at. The element stays set until the popup closes. You can call this
    /// before the popup opens.
    static void SetTarget(const Link<SceneNode>& target);
    /// Returns the latest target. If it is hidden but the previous target is visible, returns the previous one. This
    /// happens if the player has undone a choice and must choose again. A target doesn't count as hidden if the player
    /// has only scrolled it out of the visible part of a list.
    static const Link<SceneNode>& Target();

    /// Handles the back key. If the assistant blocks the screen, the key does the same as the visible button. Returns
    /// false if the popup doesn't need the key.
    bool TakeBackKey() const;

protected:
    void SetState(const Ref<Object>& state) override;
    void OnClosed() override;
    void EachFrameLate() override;

private:
    bool TryPlacePointer(const Link<SceneNode>& target, const RectTransform& canvas) const;
    void ShowHint(const Link<SceneNode>& target, bool isCovered, bool isPointing) const;
    void PlaceBlockers(const RectTransform& canvas, const Rect& hole) const;
    void FitTooltip() const;
    void PlaceTooltip(const RectTransform& canvas);
    void PlaceTooltipInHeader() const;
    void FindTooltipPlace(const RectTransform& canvas);
    float ArrowReach() const;
    float TooltipMiddle(float target, float wanted) const;
    float ArrowPosition(float target, float middle) const;
    void PlaceTooltipPointer(const Link<RectTransform>& pointer, float target) const;

    /// The position of the tooltip relative to the target.
    struct TooltipPlace {
        bool isBelow = false;
        float distance = 0;
        float middle = 0;  // the horizontal centre of the tooltip
        /// True if there is a button between the tooltip and the target. The tooltip's arrow is then next to the
        /// target, because it would otherwise seem to point at this button.
        bool isApart = false;
    };
    Ref<const WizardStepUIState> _step;
    bool _isSpeaking = false;  // true while the assistant speaks and the player can continue
    TooltipPlace _place;
    float _untilSearch = 0;  // seconds until the next search for the tooltip's place
    float _coveredSeconds = 0;  // seconds since a screen has covered the target
};

}
