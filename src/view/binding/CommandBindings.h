#pragma once

#include "engine/input/PointerEvent.h"
#include "view/binding/BaseBinding.h"

namespace vantrel {

/// The pointer events that a binding can react to.
VANTREL_ENUM(PointerAction, int32_t, Enter = 0, Exit = 1, Down = 2, Up = 3, Click = 4)

/// Calls a method of the context when the node is tapped or after another pointer event. While the context is busy with
/// the command, the tapped button is disabled.
class OnClickBinding : public Implements<CommandBinding, IHandlesPointerEnter, IHandlesPointerExit, IHandlesPointerDown,
                                         IHandlesPointerUp, IHandlesPointerClick> {
    VANTREL_OBJECT(OnClickBinding)
    PointerAction EventType = PointerAction::Click;
    /// True if a tap removes the row of the button from a list, or moves it. The next rows then take its place. Taps on
    /// other buttons of the list are ignored for a moment, because they may still be meant for the old rows.
    bool MovesRows = false;

    virtual void OnClick() { InvokeCommand(); }
    /// Returns true while the context waits for the answer to an earlier tap. The context ignores further taps then.
    bool IsContextBusy() const;

    void OnPointerEnter(PointerEvent&) override { On(PointerAction::Enter); }
    void OnPointerExit(PointerEvent&) override { On(PointerAction::Exit); }
    void OnPointerDown(PointerEvent&) override { On(PointerAction::Down); }
    void OnPointerUp(PointerEvent&) override { On(PointerAction::Up); }
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) On(PointerAction::Click);  // a player who scrolls a list doesn't want to tap a row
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
    bool _hasStartedCommand = false;
};

class IntArgOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(IntArgOnClickBinding)
    int32_t Argument = 0;
    void OnClick() override { InvokeCommandWithArgs({Value::Of(Argument)}); }
};

/// Calls a method of the context after a tap. Passes the current value of the property at `ArgPath` to the method.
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

/// The base class of bindings that call `DoAction` each time a property or a list changes. `DoAction` isn't called for
/// the first value, after `Bind`.
class TriggerBinding : public Binding {
    VANTREL_OBJECT(TriggerBinding)
    bool OnCollectionChange = false;

protected:
    virtual void DoAction() = 0;

    bool CallOnChangeOnUpdateContext() const override { return false; }
    void Bind() override;
    void OnChange() override;
};

/// Prevents a quick tap on a button from starting a new action instead of the old one. Use this if the action depends
/// on a property or on the row of a list. If the action changes right after a tap, further taps are ignored for a
/// moment. If a tap removes its own row, call `TapGuard::IgnoreDoubleTap` instead, so that players can quickly remove
/// several rows.
class TapMeaningBinding : public TriggerBinding {
    VANTREL_OBJECT(TapMeaningBinding)
protected:
    void DoAction() override;
    /// If a row of the list is removed, the buttons below it get the contexts of other items. This is a change too.
    bool CallOnChangeOnUpdateContext() const override { return true; }
};

class ActivationTriggerBinding : public TriggerBinding {
    VANTREL_OBJECT(ActivationTriggerBinding)
    Link<SceneNode> Target;
    bool Deactivate = false;

protected:
    void DoAction() override;
};

/// Shows a hint in the battle against a dragon if the player hasn't attacked for `FirstRunDelay` seconds. Each attack
/// changes the property at `Path`. This hides the hint, and the time starts again.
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

}
