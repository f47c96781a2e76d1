#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/math/RectOffset.h"
#include "engine/nodes/SceneNode.h"
#include "screens/wizard/WizardManager.h"
#include "view/binding/common/BaseBinding.h"
#include "view/layout/ClickHandler.h"

/// \file
/// By these, screens take part in tutorials: each looks at the current step, and does something when it is one of its
/// own.
///
///     WizardPopupActiveElement: {RunOnSteps: [1003]}   # the assistant points at this node

/// Registers one of them: `VANTREL_TYPE` with the full name that all have in common.
#define VANTREL_WIZARD_CLIENT(Name, Base, ...) \
    VANTREL_TYPE(Name, Base, "Assets.Mobile.Views.Base.Controls.Wizard." #Name, __VA_ARGS__)

namespace vantrel {

class Animator;
class OnClickBinding;

/// Looks at the current step whenever it changes, and when its node is shown. A manager that comes later is awaited.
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

/// By itself it tells that its steps are done as soon as they begin. Steps are named by their tutorial's id × 1000 +
/// their own.
class WizardStepClient : public WizardClient {
    VANTREL_OBJECT(WizardStepClient)
    List<int32_t> RunOnSteps;

protected:
    /// One of its steps is the current one. `done` tells that the player has done it.
    virtual void RunImplementation(const Action<>& done) { done(); }
    /// Another one is, or none.
    virtual void HandleWrongStep() {}
    virtual void ProcessIfNoWizards() {}
    void WizardChanged() override;

    static void OnRunFinished() { DoneWithStep()(); }
    /// Tells that the current step is done, unless it is over by the time that this is called.
    static Action<> DoneWithStep();
    /// The place of the current step among its own; -1 when that is another one.
    int32_t ActiveStepIndex() const noexcept { return _activeStepIndex; }

private:
    int32_t _activeStepIndex = -1;
};

/// Shows a node, or switches a component on, during its steps only.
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

/// Tells the context whether one of its steps is the current one: a method that takes a flag.
class WizardInvokeOnStepClient : public CommandBinding {
    VANTREL_OBJECT(WizardInvokeOnStepClient)
    List<int32_t> RunOnSteps;

protected:
    void Bind() override;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    void Tell();

    EventSubscriber _subscriber;
};

/// Tells the animator the value that stands for the step.
class WizardAnimationClient : public WizardStepClient {
    VANTREL_OBJECT(WizardAnimationClient)
    Link<vantrel::Animator> Animator;
    List<Ref<WizardAnimationState>> States;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Goes on with another tutorial.
class WizardTransitHelper : public WizardStepClient {
    VANTREL_OBJECT(WizardTransitHelper)
    int32_t RunStep = 0;

protected:
    void RunImplementation(const Action<>&) override;
};

/// Puts nodes in this order, the first at the back.
class WizardTargetSibling : public WizardStepClient {
    VANTREL_OBJECT(WizardTargetSibling)
    List<Link<SceneNode>> Targets;

protected:
    void RunImplementation(const Action<>&) override;
};

/// At which the assistant points. A tap on it ends the step where that waits for it.
class WizardPopupActiveElement : public Implements<WizardStepClient, ITakesPointerClick> {
    VANTREL_OBJECT(WizardPopupActiveElement)
    /// Its own node when it is absent.
    Link<SceneNode> Target;
    /// The key of a text that replaces the step's own hint at this node; null for none.
    String Hint;
    bool AllowOnlyClick = false;
    bool DenyClick = false;
    /// Lies over the target during the step.
    Link<SceneNode> PointerTemplate;
    /// Which of its children is shown beside the first; 0 for all.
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

/// Opens and closes screens in the course of a step: when it begins, or when its node is tapped.
class WizardPopupActionElement : public Implements<WizardStepClient, ITakesPointerClick> {
    VANTREL_OBJECT(WizardPopupActionElement)
    VANTREL_NESTED_ENUM(Code, int32_t, OpenForm = 0, CloseForms = 1, OpenPopup = 2, ClosePopup = 3, CloseAllPopups = 4,
                        OpenPreviousForm = 5, CancelWizard = 6)

    /// A code and what it is about for each of its steps.
    class ActionDescription : public Object {
        VANTREL_OBJECT(ActionDescription)
        List<int32_t> Actions;
    };
    List<Ref<ActionDescription>> Actions;
    /// Called before them; then the step is done.
    Link<OnClickBinding> ExternalCallback;
    bool OnlyOnClick = false;
    /// Not while the assistant points at this node.
    bool DoActionIfIsNotActiveElement = false;

    void OnPointerClick(PointerEvent& event) override;

protected:
    void RunImplementation(const Action<>&) override {
        if (!OnlyOnClick) DoAction();
    }

private:
    void DoAction() const;
};

/// A button of the assistant's popup. Its numbers are those of `WizardStepUIState`.
class WizardPopupClickHandler : public Implements<Component, ITakesPointerClick> {
    VANTREL_OBJECT(WizardPopupClickHandler)
    VANTREL_NESTED_ENUM(ActionType, int32_t, CloseAndGoOn = 0, GoOn = 1, Skip = 2, Close = 3, CheckForm = 4)

    int32_t Action = 0;

    void OnClick() const;
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging && IsEnabled()) OnClick();
    }
};

/// Ends the tutorial when its node is shown, or goes, during one of these steps.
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

/// Whether the current step is one of these. False when there is none.
bool IsWizardAtStep(const List<int32_t>& steps);

}
