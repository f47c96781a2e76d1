#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/math/RectOffset.h"
#include "engine/nodes/SceneNode.h"
#include "screens/wizard/WizardManager.h"
#include "view/binding/common/BaseBinding.h"
#include "view/layout/ClickHandler.h"

/// \file
/// Components that let screens take part in tutorials. Each one checks the current step and does something during its
/// own steps.
///
///     WizardPopupActiveElement: {RunOnSteps: [1003]}   # the assistant points at this node

/// Registers a component of this folder. Adds the prefix that the full names of all these components have in common.
#define VANTREL_WIZARD_CLIENT(Name, Base, ...) \
    VANTREL_TYPE(Name, Base, "Assets.Mobile.Views.Base.Controls.Wizard." #Name, __VA_ARGS__)

namespace vantrel {

class Animator;
class OnClickBinding;

/// Base class of components that depend on the current tutorial step. `WizardChanged` is called when the step changes
/// and when the node is enabled. The node can be enabled before the `WizardManager` exists.
class WizardClient : public Component {
    VANTREL_OBJECT(WizardClient)
protected:
    virtual void WizardChanged() = 0;
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}

    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    EventSubscriber _subscriber;
};

/// A component that does something during some steps of a tutorial. `RunOnSteps` lists the ids of these steps. By
/// default, it completes each step as soon as the step starts. Derived classes override `RunImplementation` to do more.
/// The id of a step is unique: it is the tutorial's id × 1000 + the number of the step.
class WizardStepClient : public WizardClient {
    VANTREL_OBJECT(WizardStepClient)
    List<int32_t> RunOnSteps;

protected:
    /// Called when one of the component's steps becomes active. Call `done` when the player has completed the step.
    virtual void RunImplementation(const Action<>& done) { done(); }
    /// Called when another step or no step is active.
    virtual void HandleWrongStep() {}
    virtual void ProcessIfNoWizards() {}
    void WizardChanged() override;

    static void OnRunFinished() { DoneWithStep()(); }
    /// Returns a callback that completes the current step. The callback does nothing if another step is active by then.
    static Action<> DoneWithStep();
    /// Returns the index of the current step in `RunOnSteps`, or -1 if the current step isn't in the list.
    int32_t ActiveStepIndex() const noexcept { return _activeStepIndex; }

private:
    int32_t _activeStepIndex = -1;
};

/// Shows a node or enables a component only during the steps in `RunOnSteps`.
class WizardActivityStepClient : public WizardStepClient {
    VANTREL_OBJECT(WizardActivityStepClient)
    Link<SceneNode> Target;
    Link<vantrel::Component> Component;
    bool Invert = false;

protected:
    void RunImplementation(const Action<>&) override { Apply(true); }
    void HandleWrongStep() override { Apply(false); }

private:
    void Apply(bool value) const;
};

/// Calls a method of the context with true while one of the steps in `RunOnSteps` is active, otherwise with false.
class WizardInvokeOnStepClient : public CommandBinding {
    VANTREL_OBJECT(WizardInvokeOnStepClient)
    List<int32_t> RunOnSteps;

protected:
    void Bind() override;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    void ReportStep();

    EventSubscriber _subscriber;
};

/// The assistant points at this node. A tap on the node completes the step, unless `DenyClick` is true.
class WizardPopupActiveElement : public Implements<WizardStepClient, IHandlesPointerClick> {
    VANTREL_OBJECT(WizardPopupActiveElement)
    /// If null, the assistant points at the component's own node.
    Link<SceneNode> Target;
    /// The key of a text that the tooltip shows at this node instead of the step's own text. Can be null.
    String Hint;
    bool AllowOnlyClick = false;
    bool DenyClick = false;
    /// A marker that is added to the target during the step.
    Link<SceneNode> PointerTemplate;
    /// The marker's children are arrows in different directions, except the first one. Only the arrow with this index
    /// is shown. If 0, the arrows stay as they are in the template.
    int32_t Arrow = 0;
    Ref<RectOffset> Paddings = New<RectOffset>();

    bool TargetSet() const noexcept { return _targetSet; }
    void OnPointerClick(PointerEvent& event) override;

protected:
    void RunImplementation(const Action<>&) override;
    void HandleWrongStep() override;
    void OnDisabled() override { _targetSet = false; }
    void WhenDestroyed() override { HandleWrongStep(); }

private:
    void AddPointer(const Link<SceneNode>& target);

    bool _targetSet = false;
    Link<SceneNode> _instance;
};

/// A button in the assistant's popup. `WizardStepUIState` uses the numbers of `ActionType`.
class WizardPopupClickHandler : public Implements<Component, IHandlesPointerClick> {
    VANTREL_OBJECT(WizardPopupClickHandler)
    VANTREL_NESTED_ENUM(ActionType, int32_t, CloseAndGoOn = 0, GoOn = 1, Skip = 2, Close = 3, CheckForm = 4)

    int32_t Action = 0;

    void OnClick() const;
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging && IsEnabled()) OnClick();
    }
};

/// Returns true if the current step is in the list.
bool IsWizardAtStep(const List<int32_t>& steps);

// The game doesn't use the classes below.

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
class WizardOnEventCancelerClient : public Component {
    VANTREL_OBJECT(WizardOnEventCancelerClient)
    VANTREL_NESTED_ENUM(PipelineStep, int32_t, Enabled = 0, Disabled = 1)

    List<int32_t> RunOnSteps;
    PipelineStep Stage = PipelineStep::Enabled;

protected:
    void WhenEnabled() override { CancelAt(PipelineStep::Enabled); }
    void WhenDisabled() override { CancelAt(PipelineStep::Disabled); }

private:
    void CancelAt(PipelineStep stage) const;
};

}
