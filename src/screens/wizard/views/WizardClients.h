#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/math/RectOffset.h"
#include "engine/nodes/SceneNode.h"
#include "screens/wizard/WizardManager.h"
#include "view/binding/BaseBinding.h"
#include "view/widgets/Tabs.h"

/// \file
/// Components that let screens take part in tutorials. Each one checks the current step and does something during its
/// own steps.
///
///     WizardPopupActiveElement: {RunOnSteps: [1003]}   # the assistant points at this node

namespace vantrel {

class UUISectorBuildingView;
class VantrelSectorView;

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

/// Moves the camera to a building slot or another object in the player's base. The assistant then points at it.
class WizardStepSectorMoveClient : public WizardStepClient {
    VANTREL_OBJECT(WizardStepSectorMoveClient)
    Link<VantrelSectorView> SectorView;
    /// Building slots. The camera moves to the first empty one, so that the player can build there. If the list has
    /// only one slot, the camera moves there even if the slot has a building. If no slot is found, the camera moves to
    /// `TargetObject`.
    List<Link<UUISectorBuildingView>> Targets;
    Link<SceneNode> TargetObject;
    bool TweenZoom = false;
    float TargetZoomValue = 1;
    /// The number of frames between the start of the step and the start of the camera's movement.
    int32_t SkipFrames = 1;

protected:
    void RunImplementation(const Action<>& done) override;

private:
    Routine MoveLater(Action<> done);
    Link<UUISectorBuildingView> FindView() const;
};

/// Switches to another tab when a step starts. If `Action` isn't `SwitchTab`, hides the assistant or cancels the
/// tutorial when the player leaves `TargetTab`.
class WizardTabClient : public WizardStepClient {
    VANTREL_OBJECT(WizardTabClient)
    VANTREL_NESTED_ENUM(ActionType, int32_t, SwitchTab = 0, HideWizard = 1, ShowOnlyForCurrentTab = 2, CancelWizard = 3)

    Link<BaseTabManager> TabManager;
    ActionType Action = ActionType::SwitchTab;
    int32_t TargetTab = 0;
    int32_t TabToSwitch = 0;

protected:
    void RunImplementation(const vantrel::Action<>&) override;
    void OnEnabled() override { TabManager->OnSelectedIndexChanged.Subscribe(_onTab); }
    void OnDisabled() override;

private:
    void HandleTab() const;

    const vantrel::Action<> _onTab{this, &WizardTabClient::HandleTab};
};

/// Closes offers before the player sees them if one of the tutorials in `Wizards` is running, because the offers would
/// disturb it.
class WizardOfferClose : public Component {
    VANTREL_OBJECT(WizardOfferClose)
    List<WizardKindId> Wizards;

protected:
    void WhenEnabled() override;
};

}
