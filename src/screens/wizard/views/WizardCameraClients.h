#pragma once

#include "screens/wizard/views/WizardClients.h"
#include "view/binding/families/NumericBindings.h"

/// \file
/// These bring what the assistant is about to point at into sight.

namespace vantrel {

class BoxCollider;
class RectTransform;
class ScrollView;
class UUISectorBuildingView;
class VantrelSectorView;
class VirtualLayoutOnCameraBinding;

/// Leads the player to a slot or an object of his sector, which the assistant then points at.
class WizardStepSectorMoveClient : public WizardStepClient {
    VANTREL_OBJECT(WizardStepSectorMoveClient)
    Link<VantrelSectorView> SectorView;
    /// To the first of them that is empty, or to the only one.
    List<Link<UUISectorBuildingView>> Targets;
    /// In place of a slot.
    Link<SceneNode> TargetObject;
    bool TweenZoom = false;
    float TargetZoomValue = 1;
    /// So many frames after the step began.
    int32_t SkipFrames = 1;

protected:
    void RunImplementation(const Action<>& done) override;

private:
    Routine MoveLater(Action<> done);
    Link<UUISectorBuildingView> FindView() const;
};

/// Marks an object of the world.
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

/// Scrolls a list to a place: 0 is its end, 1 its beginning.
class WizardScrollRectSimpleHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardScrollRectSimpleHelper)
    Link<ScrollView> ScrollRect;
    float PercentOfScroll = 1;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Scrolls a list until the step's rectangle is at its upper edge.
class WizardScrollRectAdvancedHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardScrollRectAdvancedHelper)
    Link<ScrollView> ScrollRect;
    List<Link<RectTransform>> Rects;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Scrolls a long list to the item that the context tells, if that is one of `Steps`.
class WizardVirtualLayoutScrollHelperBinding : public NumericBinding {
    VANTREL_OBJECT(WizardVirtualLayoutScrollHelperBinding)
    List<int32_t> Steps;
    Link<VirtualLayoutOnCameraBinding> Layout;

protected:
    void ApplyNewValue(double value) override;
};

/// Ends the tutorial when the player has scrolled away from it.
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
