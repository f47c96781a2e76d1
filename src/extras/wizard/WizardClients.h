#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/nodes/SceneNode.h"
#include "screens/wizard/WizardManager.h"
#include "screens/wizard/views/WizardClients.h"

namespace vantrel {

class Animator;
class OnClickBinding;
class VantrelActionPanel;

/// Sets a parameter of an `Animator` when a step starts. `States` contains one value for each step.
class WizardAnimationClient : public WizardStepClient {
    VANTREL_OBJECT(WizardAnimationClient)
    Link<vantrel::Animator> Animator;
    List<Ref<WizardAnimationState>> States;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Starts another tutorial. `RunStep` is the unique id of its first step.
class WizardTransitHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardTransitHelper)
    int32_t RunStep = 0;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Changes the drawing order of nodes to their order in `Targets`. The first node is at the back.
class WizardTargetSibling : public WizardStepClient {
    VANTREL_OBJECT(WizardTargetSibling)
    List<Link<SceneNode>> Targets;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Opens and closes screens during a step. This happens when the step starts, or when the player taps the node.
class WizardPopupActionElement : public Implements<WizardStepClient, IHandlesPointerClick> {
    VANTREL_OBJECT(WizardPopupActionElement)
    VANTREL_NESTED_ENUM(Code, int32_t, OpenForm = 0, CloseForms = 1, OpenPopup = 2, ClosePopup = 3, CloseAllPopups = 4,
                        OpenPreviousForm = 5, CancelWizard = 6)

    /// The action for one step. It contains a `Code`, and for some codes the type of the screen or popup.
    class ActionDescription : public Object {
        VANTREL_OBJECT(ActionDescription)
        List<int32_t> Actions;
    };
    List<Ref<ActionDescription>> Actions;
    /// If set, the component first runs the command of this binding and completes the step, and then does its action.
    Link<OnClickBinding> ExternalCallback;
    bool OnlyOnClick = false;
    /// If true, this component ignores taps while the assistant points at its node, because `WizardPopupActiveElement`
    /// handles them.
    bool DoActionIfIsNotActiveElement = false;

    void OnPointerClick(PointerEvent& event) override;

protected:
    void RunImplementation(const Action<>&) override {
        if (!OnlyOnClick) DoAction();
    }

private:
    void DoAction() const;
};

/// Cancels the tutorial if the node is enabled or disabled during one of the steps in `RunOnSteps`. `Stage` selects
/// which of the two cancels it.
class WizardOnEventCancellerClient : public Component {
    VANTREL_OBJECT(WizardOnEventCancellerClient)
    VANTREL_NESTED_ENUM(PipelineStep, int32_t, Enabled = 0, Disabled = 1)

    List<int32_t> RunOnSteps;
    PipelineStep Stage = PipelineStep::Enabled;

protected:
    void WhenEnabled() override { CancelAt(PipelineStep::Enabled); }
    void WhenDisabled() override { CancelAt(PipelineStep::Disabled); }

private:
    void CancelAt(PipelineStep stage) const;
};

/// Teaches the player to open the action panel. Closes the panel when one of the steps in `RunOnSteps` starts, and
/// completes the step when the player opens the panel.
class WizardActionPanelHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardActionPanelHelper)
    Link<VantrelActionPanel> ActionPanel;

protected:
    void RunImplementation(const Action<>&) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnPanel(bool isOpened);
    const Action<bool> _onPanel{this, &WizardActionPanelHelper::OnPanel};
};

}
