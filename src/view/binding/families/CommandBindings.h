#pragma once

#include "engine/input/PointerEvent.h"
#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

/// The player's finger on a node, as far as bindings react to it.
VANTREL_ENUM(PointerAction, int32_t, Enter = 0, Exit = 1, Down = 2, Up = 3, Click = 4)

/// Calls a method of the context when the node is clicked, or touched in another way. The button that was clicked is
/// grey as long as what it asked for is on its way.
class OnClickBinding : public Implements<CommandBinding, ITakesPointerEnter, ITakesPointerExit, ITakesPointerDown,
                                         ITakesPointerUp, ITakesPointerClick> {
    VANTREL_OBJECT(OnClickBinding)
    PointerAction EventType = PointerAction::Click;

    virtual void OnClick() { InvokeCommand(); }

    void OnPointerEnter(PointerEvent&) override { On(PointerAction::Enter); }
    void OnPointerExit(PointerEvent&) override { On(PointerAction::Exit); }
    void OnPointerDown(PointerEvent&) override { On(PointerAction::Down); }
    void OnPointerUp(PointerEvent&) override { On(PointerAction::Up); }
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) On(PointerAction::Click);  // who scrolls a list means none of its rows
    }

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;

private:
    void On(PointerAction action);

    BindingPath _busyPath;
    FoundProperty _isBusy;
    bool _hasAsked = false;
};

class BoolArgOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(BoolArgOnClickBinding)
    bool Argument = false;
    void OnClick() override { InvokeCommandWithArgs({Value::Of(Argument)}); }
};

class IntArgOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(IntArgOnClickBinding)
    int32_t Argument = 0;
    void OnClick() override { InvokeCommandWithArgs({Value::Of(Argument)}); }
};

/// Passes what another property holds at that moment.
class PropertyArgOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(PropertyArgOnClickBinding)
    BindingPath ArgPath;
    void OnClick() override;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;

private:
    FoundProperty _property;
};

/// Two clicks, one soon after the other.
class OnDoubleClickBinding : public OnClickBinding {
    VANTREL_OBJECT(OnDoubleClickBinding)
    /// Milliseconds between them, at most.
    float Duration = 400;
    void OnClick() override;

private:
    std::optional<double> _tappedAt;
};

/// Calls a method of the context when something is dragged here and let go.
class OnDropBinding : public Implements<CommandBinding, ITakesDrop> {
    VANTREL_OBJECT(OnDropBinding)
    void OnDrop() { InvokeCommand(); }
    void OnDropped(PointerEvent&) override { OnDrop(); }
};

/// Tells a click, a press, a long press and a drag apart, each with its own method.
class OnLongPressBinding : public Implements<BaseBinding, ITakesPointerDown, ITakesPointerUp, ITakesPointerClick,
                                             ITakesBeginDrag> {
    VANTREL_OBJECT(OnLongPressBinding)
    BindingPath PressedPass;
    BindingPath ClickPass;
    BindingPath LongPressPath;
    /// At the beginning of a drag, and when the finger leaves.
    BindingPath DragPath;
    /// Seconds.
    float LongPressThreshold = 0;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void EachFrame() override;

private:
    static void Call(const Command& command);
    float Held() const;

    Command _pressed, _click, _longPress, _drag;
    float _downAt = 0;
    bool _isDown = false;
    bool _toldPressed = false;
};

/// Does something each time a property fires or a list changes, but not when it is found.
class TriggerBinding : public Binding {
    VANTREL_OBJECT(TriggerBinding)
    bool OnCollectionChange = false;

protected:
    virtual void DoAction() = 0;

    bool CallOnChangeOnUpdateContext() const override { return false; }
    void Bind() override;
    void OnChange() override;
};

/// A button that does something else whenever the property changes: who has just tapped it doesn't mean that.
class TapMeaningBinding : public TriggerBinding {
    VANTREL_OBJECT(TapMeaningBinding)
protected:
    void DoAction() override;
};

class ActivationTriggerBinding : public TriggerBinding {
    VANTREL_OBJECT(ActivationTriggerBinding)
    Link<SceneNode> Target;
    bool Deactivate = false;

protected:
    void DoAction() override;
};

/// A hint that comes back after a while, and that long after its screen opened.
class DragonBattleHintBinding : public TriggerBinding {
    VANTREL_OBJECT(DragonBattleHintBinding)
    int32_t FirstRunDelay = 5;
    Link<SceneNode> Target;

protected:
    void DoAction() override;
    void WhenEnabled() override;

private:
    Routine ShowLater();
};

/// Makes a copy of a template each time, as an effect.
class ObjectsEmitterTriggerBinding : public TriggerBinding {
    VANTREL_OBJECT(ObjectsEmitterTriggerBinding)
    VANTREL_NESTED_ENUM(InstantiationType, int32_t, AsChild = 0, NearSelf = 1)
    Link<SceneNode> Template;
    InstantiationType InstantiationPlace = InstantiationType::AsChild;
    Link<SceneNode> InstanceParent;
    Link<SceneNode> Instance;

protected:
    void DoAction() override;
};

}
