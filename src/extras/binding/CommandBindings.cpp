#include "extras/binding/CommandBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/nodes/Waits.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(BoolArgOnClickBinding, OnClickBinding, FIELD(Argument))
VANTREL_TYPE(OnDoubleClickBinding, OnClickBinding, FIELD(Duration))
VANTREL_TYPE(OnDropBinding, CommandBinding, METHOD(OnDrop))
VANTREL_TYPE(OnLongPressBinding, BaseBinding,
    FIELD(PressedPass), FIELD(ClickPass), FIELD(LongPressPath), FIELD(DragPath), FIELD(LongPressThreshold))
VANTREL_TYPE(ObjectsEmitterTriggerBinding, TriggerBinding,
    FIELD(Template), FIELD(InstantiationPlace), FIELD(InstanceParent))
VANTREL_TYPE(UUIOnClickBinding, OnClickBinding)
VANTREL_TYPE(UUIOnClickEventBinding, UUIOnClickBinding, FIELD(BindingFirst), FIELD(WaitEndOfFrame), FIELD(Callback))
VANTREL_TYPE(UUIOnClickBindingWithIntArgument, IntArgOnClickBinding)
VANTREL_TYPE(UUIPropertyArgOnClickBinding, PropertyArgOnClickBinding)
VANTREL_TYPE(UUIOnDoubleClickBinding, OnDoubleClickBinding)
VANTREL_TYPE(UUIOnLongPressBinding, OnLongPressBinding)

void OnDoubleClickBinding::OnClick() {
    const double now = System::Clock().Elapsed().TotalMilliseconds();
    // Call the method only if this is the second tap within `Duration` milliseconds.
    if (const auto before = std::exchange(_tappedAt, now); before && now - *before < Duration) InvokeCommand();
}

void OnLongPressBinding::RegisterPaths() {
    for (auto* path : {&PressedPass, &ClickPass, &LongPressPath, &DragPath}) RegisterNotEmptyPath(*path);
}
void OnLongPressBinding::Bind() {
    const auto find = [this](const BindingPath& path) { return path.Empty() ? Command() : FindCommand(path); };
    _pressed = find(PressedPass);
    _click = find(ClickPass);
    _longPress = find(LongPressPath);
    _drag = find(DragPath);
}
void OnLongPressBinding::Unbind() { _pressed = _click = _longPress = _drag = {}; }
void OnLongPressBinding::Call(const Command& command) {
    // Executing the command can release this binding, so keep a copy of the command.
    if (const auto held = command) held.Execute();
}
float OnLongPressBinding::PressedSeconds() const { return TimeCore::Time() - _downAt; }

void OnLongPressBinding::OnPointerDown(PointerEvent&) {
    _downAt = TimeCore::Time();
    _isDown = true;
    _wasPressReported = false;
}
void OnLongPressBinding::OnPointerUp(PointerEvent&) {
    _isDown = false;
    Call(_drag);
}
void OnLongPressBinding::OnPointerClick(PointerEvent& event) {
    if (!event.dragging && PressedSeconds() < LongPressThreshold) Call(_click);
}
void OnLongPressBinding::OnBeginDrag(PointerEvent&) {
    _isDown = false;
    Call(_drag);
}

/// While the finger is down, calls the method at `PressedPass` after 0.3 seconds, and the method at `LongPressPath`
/// after `LongPressThreshold` seconds.
void OnLongPressBinding::EachFrame() {
    constexpr float PressSeconds = 0.3f;
    if (!_isDown || PressedSeconds() < PressSeconds) return;
    if (!_wasPressReported) {
        _wasPressReported = true;
        Call(_pressed);
    }
    if (PressedSeconds() < LongPressThreshold || !_longPress) return;
    // Ignore the rest of this press, so that the method is called only once.
    _isDown = false;
    Call(_longPress);
}

void ObjectsEmitterTriggerBinding::DoAction() {
    // If the template doesn't set `InstanceParent`, the new node becomes a child of this node, or a sibling of it.
    if (!InstanceParent) InstanceParent = InstantiationPlace == InstantiationType::AsChild ? Node() : Node()->Parent();
    Instance = Template->CloneStarted(InstanceParent, [](const Link<SceneNode>& node) {
        node->Transform()->SetLocalPosition({});
    });
}

void UUIOnClickEventBinding::OnClick() {
    if (WaitEndOfFrame)
        StartRoutine(InvokeLater());
    else
        Invoke();
}

void UUIOnClickEventBinding::Invoke() {
    // A subscriber of `Callback` can destroy this binding. Keep it alive until the end of the function.
    const Ref held(this);
    if (BindingFirst && IsEnabled()) InvokeCommand();
    Callback.Dispatch();
    if (!BindingFirst && IsEnabled()) InvokeCommand();
}

Routine UUIOnClickEventBinding::InvokeLater() {
    co_yield New<WaitForFrameEnd>();
    Invoke();
}

}
