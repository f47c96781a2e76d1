#pragma once

#include "screens/wizard/views/WizardClients.h"
#include "view/binding/families/NumericBindings.h"

/// \file
/// Components that scroll or move a camera so that the player can see what the assistant will point at.

namespace vantrel {

class BoxCollider;
class RectTransform;
class ScrollView;
class UUISectorBuildingView;
class VantrelSectorView;
class VirtualLayoutOnCameraBinding;

/// Moves the camera to a slot or an object in the player's base. The assistant then points at it.
class WizardStepSectorMoveClient : public WizardStepClient {
    VANTREL_OBJECT(WizardStepSectorMoveClient)
    Link<VantrelSectorView> SectorView;
    /// The camera moves to the first of these slots that is empty. If the list has only one slot, the camera moves
    /// there even if the slot is occupied. If no slot is found, the camera moves to `TargetObject`.
    List<Link<UUISectorBuildingView>> Targets;
    Link<SceneNode> TargetObject;
    bool TweenZoom = false;
    float TargetZoomValue = 1;
    /// The number of frames to wait after the step has started.
    int32_t SkipFrames = 1;

protected:
    void RunImplementation(const Action<>& done) override;

private:
    Routine MoveLater(Action<> done);
    Link<UUISectorBuildingView> FindView() const;
};

/// Shows a marker above an object on the map while a step of the tutorial explains it.
class WizardGlobalMapStepClient : public WizardStepClient {
    VANTREL_OBJECT(WizardGlobalMapStepClient)
    Link<SceneNode> PointerTemplate;
    Link<BoxCollider> Target;

protected:
    void RunImplementation(const Action<>&) override;
    void HandleWrongStep() override;

private:
    Link<SceneNode> _pointerInstance;
};

/// Scrolls a list to the position `PercentOfScroll`. 0 is the end of the list and 1 is its start.
class WizardScrollRectSimpleHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardScrollRectSimpleHelper)
    Link<ScrollView> ScrollRect;
    float PercentOfScroll = 1;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Scrolls a list until the element for the current step is at the top. `Rects` contains one element for each step.
class WizardScrollRectAdvancedHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardScrollRectAdvancedHelper)
    Link<ScrollView> ScrollRect;
    List<Link<RectTransform>> Rects;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Scrolls a long list to the item whose index the context provides. Does nothing if `Steps` doesn't contain this
/// index.
class WizardVirtualLayoutScrollHelperBinding : public NumericBinding {
    VANTREL_OBJECT(WizardVirtualLayoutScrollHelperBinding)
    List<int32_t> Steps;
    Link<VirtualLayoutOnCameraBinding> Layout;

protected:
    void ApplyNewValue(double value) override;
};

/// Cancels the tutorial during one of the steps in `RunOnSteps` if the player has scrolled further than `Threshold` in
/// total.
class WizardScrollHelper : public Component {
    VANTREL_OBJECT(WizardScrollHelper)
    Link<ScrollView> ScrollRect;
    float Threshold = 100;
    List<int32_t> RunOnSteps;

    void OnScrolled(Vector2 value);

private:
    float _totalOffset = 0;
};

}
