#pragma once

#include "engine/layout/RectTransform.h"
#include "screens/wizard/WizardStepUIState.h"
#include "view/shell/Popup.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class Animator;
class Text;
class WizardPopupClickHandler;

/// Its template binds to the step as it is: "PopupState.Text".
class WizardPopupContext : public PopupContext<WizardStepUIState> {
    VANTREL_OBJECT(WizardPopupContext)
protected:
    void Set() override {}
};

/// In which the assistant speaks, points at something and keeps the player from everything else. It follows its target
/// wherever that goes. While a screen covers that, it points at the way out, and while it can't be seen at nothing;
/// then it says nothing either.
class WizardPopup : public Popup {
    VANTREL_OBJECT(WizardPopup)
    /// Lies over the target, with what marks it.
    Link<RectTransform> InternalPointer;
    /// Its size over what has none itself.
    Vector2 InternalPointerDefaultSize{200, 140};
    /// The four sides around the pointer.
    List<Link<RectTransform>> BlockerParts;
    Link<RectTransform> Tooltip;
    /// In it: what the step tells, and what brings the player back to it from elsewhere.
    Link<SceneNode> Hint, WayBack;
    /// In the tooltip: the `Hint` of the `WizardPopupActiveElement` at the target.
    Link<Text> TargetHint;
    Link<RectTransform> TopTooltipPointer, BottomTooltipPointer;
    // They do what the step tells.
    Link<WizardPopupClickHandler> NextButton, CloseButton, Blocker;
    /// The assistant's.
    Link<vantrel::Animator> Animator;

    /// Until the popup closes. It needn't be open yet.
    static void SetTarget(const Link<SceneNode>& target);
    /// The last one; or the one before that led to it, when the player has gone back from there.
    static const Link<SceneNode>& Target();

    /// While the assistant keeps the player from all else the back key does what her button does, if she has one. False
    /// when it is free.
    bool TakeBackKey() const;

protected:
    void TakeState(const Ref<Object>& state) override;
    void OnClosed() override;
    void EachFrameLate() override;

private:
    bool TryPlacePointer(const Link<SceneNode>& target, const RectTransform& canvas) const;
    void PlaceBlockers(const RectTransform& canvas, const Rect& hole) const;
    void PlaceTooltip(const RectTransform& canvas);
    void PlaceTooltipInHeader() const;
    void FindTooltipPlace(const RectTransform& canvas);
    float TooltipMiddle(float x) const;
    void PlaceTooltipPointer(const Link<RectTransform>& pointer, float x) const;

    /// Where the tooltip is, seen from what it tells of.
    struct TooltipPlace {
        bool isBelow = false;
        float distance = 0;
        /// Something in between can be tapped, too.
        bool isApart = false;
    };
    Ref<const WizardStepUIState> _step;
    TooltipPlace _place;
    float _untilSearch = 0;  // seconds
    float _covered = 0;  // seconds
};

}
