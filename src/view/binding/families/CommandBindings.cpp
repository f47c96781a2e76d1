#include "view/binding/families/CommandBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "core/TimeCore.h"
#include "engine/input/TapGuard.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/nodes/Waits.h"
#include "engine/widgets/Selectable.h"
#include "system/Clock.h"
#include "system/System.h"
#include "viewmodel/containers/IContextCollection.h"

namespace vantrel {

static constinit Logger Log("PropertyArgOnClickBinding");

VANTREL_TYPE(OnClickBinding, CommandBinding, "Assets.Core.Views.Binding.OnClickBinding",
    FIELD(EventType), FIELD(MovesRows), METHOD(OnClick))
VANTREL_TYPE(BoolArgOnClickBinding, OnClickBinding, "Assets.Core.Views.Binding.BoolArgOnClickBinding", FIELD(Argument))
VANTREL_TYPE(IntArgOnClickBinding, OnClickBinding, "Assets.Core.Views.Binding.IntArgOnClickBinding", FIELD(Argument))
VANTREL_TYPE(PropertyArgOnClickBinding, OnClickBinding, "Assets.Core.Views.Binding.PropertyArgOnClickBinding",
    FIELD(ArgPath))
VANTREL_TYPE(OnDoubleClickBinding, OnClickBinding, "Assets.Core.Views.Binding.OnDoubleClickBinding", FIELD(Duration))
VANTREL_TYPE(OnDropBinding, CommandBinding, "Assets.Core.Views.Binding.OnDropBinding", METHOD(OnDrop))
VANTREL_TYPE(OnLongPressBinding, BaseBinding, "Assets.Core.Views.Binding.OnLongPressBinding",
    FIELD(PressedPass), FIELD(ClickPass), FIELD(LongPressPath), FIELD(DragPath), FIELD(LongPressThreshold))
VANTREL_TYPE(TriggerBinding, Binding, "Assets.Core.Views.Binding.TriggerBinding", FIELD(OnCollectionChange))
VANTREL_TYPE(TapMeaningBinding, TriggerBinding, nullptr)
VANTREL_TYPE(ActivationTriggerBinding, TriggerBinding, "Assets.Core.Views.Binding.ActivationTriggerBinding",
    FIELD(Target), FIELD(Deactivate))
VANTREL_TYPE(DragonBattleHintBinding, TriggerBinding, "Assets.Core.Views.Binding.DragonBattleHintBinding",
    FIELD(FirstRunDelay), FIELD(Target))
VANTREL_TYPE(ObjectsEmitterTriggerBinding, TriggerBinding, "Assets.Core.Views.Binding.ObjectsEmitterTriggerBinding",
    FIELD(Template), FIELD(InstantiationPlace), FIELD(InstanceParent))

void OnClickBinding::RegisterPaths() {
    CommandBinding::RegisterPaths();
    if (Path.Empty()) return;
    // The button is disabled while the context is busy with the command. So this binding also needs the path of the
    // context's `IsBusy`: "Upgrade.OnClick" becomes "Upgrade.IsBusy".
    const int32_t end = Path.Text.LastIndexOf(".") + 1;
    _busyPath.Text = Path.Text.Substring(0, end) + "IsBusy";
    RegisterPath(_busyPath);
}
void OnClickBinding::Bind() {
    CommandBinding::Bind();
    if (IsBound()) _isBusy = Follow(_busyPath);
}
void OnClickBinding::Unbind() {
    CommandBinding::Unbind();
    _isBusy = {};
}
bool OnClickBinding::IsContextBusy() const { return PropertiesHelper::GetInt(_isBusy) != 0; }
void OnClickBinding::On(PointerAction action) {
    if (action != EventType || !IsEnabled()) return;
    if (const auto widget = Node()->Get<Selectable>(); widget && !widget->CanBeUsed()) return;
    // If the context isn't busy, this tap starts a command. Remember this, so that OnChange() disables this button.
    if (!IsContextBusy()) _hasStartedCommand = true;
    if (MovesRows) TapGuard::OnRowsMoved(Node());
    OnClick();
}
void OnClickBinding::OnChange() {
    const bool isBusy = IsContextBusy();
    // Disable the button that has started the command until the command has finished. Other buttons stay enabled.
    if (const auto widget = _hasStartedCommand ? Node()->Get<Selectable>() : nullptr) widget->SetWaiting(isBusy);
    _hasStartedCommand &= isBusy;
    CommandBinding::OnChange();
}

void PropertyArgOnClickBinding::RegisterPaths() {
    OnClickBinding::RegisterPaths();
    RegisterPath(ArgPath);
}
void PropertyArgOnClickBinding::Bind() {
    OnClickBinding::Bind();
    _property = FindProperty(ArgPath);
    if (!_property) Log.WarnFormat("Can't find property for NumericArgPath = '{0}'", ArgPath.ToString());
}
void PropertyArgOnClickBinding::Unbind() {
    OnClickBinding::Unbind();
    _property = {};
}
void PropertyArgOnClickBinding::OnClick() {
    if (_property) InvokeCommandWithArgs({_property->GetRawValue()});
}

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
    constexpr float pressSeconds = 0.3f;
    if (!_isDown || PressedSeconds() < pressSeconds) return;
    if (!_wasPressReported) {
        _wasPressReported = true;
        Call(_pressed);
    }
    if (PressedSeconds() < LongPressThreshold || !_longPress) return;
    // Ignore the rest of this press, so that the method is called only once.
    _isDown = false;
    Call(_longPress);
}

void TriggerBinding::Bind() {
    if (OnCollectionChange)
        FollowList(Path);
    else
        Follow(Path);
}
void TriggerBinding::OnChange() {
    DoAction();
    Binding::OnChange();
}

void TapMeaningBinding::DoAction() { TapGuard::OnNewEffect(Node()); }

void ActivationTriggerBinding::DoAction() { Target->SetActive(!Deactivate); }

void DragonBattleHintBinding::DoAction() {
    StopRoutines();
    (Target ? Target : Node())->SetActive(false);
    if (IsActive()) StartRoutine(ShowLater());
}
void DragonBattleHintBinding::WhenEnabled() {
    TriggerBinding::WhenEnabled();
    DoAction();
}
Routine DragonBattleHintBinding::ShowLater() {
    co_yield New<WaitForSeconds>(static_cast<float>(FirstRunDelay));
    if (Target) Target->SetActive(true);
}

void ObjectsEmitterTriggerBinding::DoAction() {
    // If the template doesn't set `InstanceParent`, the new node becomes a child of this node, or a sibling of it.
    if (!InstanceParent) InstanceParent = InstantiationPlace == InstantiationType::AsChild ? Node() : Node()->Parent();
    Instance = Template->CloneStarted(InstanceParent, [](const Link<SceneNode>& node) {
        node->Transform()->SetLocalPosition({});
    });
}

}
