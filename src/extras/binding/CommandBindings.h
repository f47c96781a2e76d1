#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/nodes/NodeEvent.h"
#include "view/binding/CommandBindings.h"

namespace vantrel {

class BoolArgOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(BoolArgOnClickBinding)
    bool Argument = false;
    void OnClick() override { InvokeCommandWithArgs({Value::Of(Argument)}); }
};

/// Calls a method of the context when the player taps the node twice in quick succession.
class OnDoubleClickBinding : public OnClickBinding {
    VANTREL_OBJECT(OnDoubleClickBinding)
    /// The longest time between the two taps, in milliseconds.
    float Duration = 400;
    void OnClick() override;

private:
    std::optional<double> _tappedAt;
};

/// Calls a method of the context when the player drops a dragged object on the node.
class OnDropBinding : public Implements<CommandBinding, IHandlesDrop> {
    VANTREL_OBJECT(OnDropBinding)
    void OnDrop() { InvokeCommand(); }
    void OnDropped(PointerEvent&) override { OnDrop(); }
};

/// Calls different methods for a tap, a press, a long press and a drag.
class OnLongPressBinding : public Implements<BaseBinding, IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerClick,
                                             IHandlesBeginDrag> {
    VANTREL_OBJECT(OnLongPressBinding)
    BindingPath PressedPass;
    BindingPath ClickPass;
    BindingPath LongPressPath;
    /// The path of the method that is called each time the player lifts the finger. It is also called when the player
    /// begins to drag.
    BindingPath DragPath;
    /// The time after which a press counts as a long press, in seconds.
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
    float PressedSeconds() const;

    Command _pressed, _click, _longPress, _drag;
    float _downAt = 0;
    bool _isDown = false;
    bool _wasPressReported = false;
};

/// Creates a copy of the node `Template` each time the bound property changes, for example to show an explosion.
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

class UUIOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(UUIOnClickBinding)
};

/// Calls a method of the context when the node is tapped, and raises `Callback`. A template can connect methods of
/// other components to `Callback`.
class UUIOnClickEventBinding : public UUIOnClickBinding {
    VANTREL_OBJECT(UUIOnClickEventBinding)
    /// If true, the method is called before `Callback` is raised. Otherwise it is called afterwards.
    bool BindingFirst = false;
    /// If true, the method and `Callback` wait until the end of the frame. Other components that react to the same tap
    /// then come first.
    bool WaitEndOfFrame = false;
    NodeEvent<> Callback{"UUIOnClickEventBinding.Callback"};

    void OnClick() override;

private:
    void Invoke();
    Routine InvokeLater();
};

class UUIOnClickBindingWithIntArgument : public IntArgOnClickBinding {
    VANTREL_OBJECT(UUIOnClickBindingWithIntArgument)
};
class UUIPropertyArgOnClickBinding : public PropertyArgOnClickBinding {
    VANTREL_OBJECT(UUIPropertyArgOnClickBinding)
};
class UUIOnDoubleClickBinding : public OnDoubleClickBinding {
    VANTREL_OBJECT(UUIOnDoubleClickBinding)
};
class UUIOnLongPressBinding : public OnLongPressBinding {
    VANTREL_OBJECT(UUIOnLongPressBinding)
};

}
