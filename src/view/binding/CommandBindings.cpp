/*
 * Turns pointer events into calls of context methods, and changes of a property or list into
 * actions on nodes. A pointer event goes through On(), which drops it if the type doesn't match or
 * the button can't be used, and otherwise ends in the virtual OnClick(). OnChange() then uses the
 * busy property that Bind() has followed to block and release the tapped button. In trigger
 * bindings, OnChange() leads to DoAction() instead.
 */
#include "view/binding/CommandBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/input/TapGuard.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "engine/widgets/Selectable.h"
#include "view/binding/PropertiesHelper.h"

namespace vantrel {

static constinit Logger Log("PropertyArgOnClickBinding");

VANTREL_TYPE(OnClickBinding, CommandBinding, FIELD(EventType), FIELD(MovesRows), METHOD(OnClick))
VANTREL_TYPE(IntArgOnClickBinding, OnClickBinding, FIELD(Argument))
VANTREL_TYPE(PropertyArgOnClickBinding, OnClickBinding, FIELD(ArgPath))
VANTREL_TYPE(TriggerBinding, Binding, FIELD(OnCollectionChange))
VANTREL_TYPE(TapMeaningBinding, TriggerBinding)
VANTREL_TYPE(ActivationTriggerBinding, TriggerBinding, FIELD(Target), FIELD(Deactivate))
VANTREL_TYPE(DragonBattleHintBinding, TriggerBinding, FIELD(FirstRunDelay), FIELD(Target))

void OnClickBinding::RegisterPaths() {
    CommandBinding::RegisterPaths();
    if (Path.Empty()) return;
    // The button is disabled while the context is busy with the command. So this binding also needs the path of the
    // context's `IsBusy`: "Upgrade.OnClick" becomes "Upgrade.IsBusy".
    const int32_t end = Path.Text.LastIndexOf(".") + 1;
    // In a path without a dot, `end` is 0, so the path is just "IsBusy".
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
    // Once the context is no longer busy, this button has been released above. Clearing the flag
    // keeps it enabled when another button starts a command later.
    _hasStartedCommand &= isBusy;
    CommandBinding::OnChange();
}

void PropertyArgOnClickBinding::RegisterPaths() {
    OnClickBinding::RegisterPaths();
    RegisterPath(ArgPath);
}
void PropertyArgOnClickBinding::Bind() {
    OnClickBinding::Bind();
    // The value is read at each tap, so its changes needn't be followed.
    _property = FindProperty(ArgPath);
    if (!_property) Log.WarnFormat("Can't find property for NumericArgPath = '{0}'", ArgPath.ToString());
}
void PropertyArgOnClickBinding::Unbind() {
    OnClickBinding::Unbind();
    _property = {};
}
// Without the property, the command isn't called at all, not even with a default value.
void PropertyArgOnClickBinding::OnClick() {
    if (_property) InvokeCommandWithArgs({_property->GetRawValue()});
}

void TriggerBinding::Bind() {
    // The results aren't kept, because DoAction() needs only the change and not the value.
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
    // Ends the running countdown. With a delay of 5, a change after 4 seconds starts a full 5
    // seconds again.
    StopRoutines();
    (Target ? Target : Node())->SetActive(false);
    if (IsActive()) StartRoutine(ShowLater());
}
void DragonBattleHintBinding::WhenEnabled() {
    TriggerBinding::WhenEnabled();
    // The first value doesn't trigger DoAction(), so this starts the first countdown.
    DoAction();
}
Routine DragonBattleHintBinding::ShowLater() {
    co_yield New<WaitForSeconds>(static_cast<float>(FirstRunDelay));
    if (Target) Target->SetActive(true);
}

}
