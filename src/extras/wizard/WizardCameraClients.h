#pragma once

#include "screens/wizard/views/WizardClients.h"
#include "view/binding/NumericBindings.h"

namespace vantrel {

class BoxCollider;
class RectTransform;
class ScrollView;
class VirtualLayoutOnCameraBinding;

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

/// Scrolls a long list to an item. The index of the item is the bound value. Despite its name, `Steps` contains the
/// allowed indexes. Other indexes are ignored.
class WizardVirtualLayoutScrollHelperBinding : public NumericBinding {
    VANTREL_OBJECT(WizardVirtualLayoutScrollHelperBinding)
    List<int32_t> Steps;
    Link<VirtualLayoutOnCameraBinding> Layout;

protected:
    void ApplyNewValue(double value) override;
};

/// Cancels the tutorial if the player scrolls a lot during one of the steps in `RunOnSteps`. "A lot" means that the sum
/// of all values that `OnScrolled` gets is more than `Threshold`.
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
