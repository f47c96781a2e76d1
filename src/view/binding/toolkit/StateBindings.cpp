#include "view/binding/toolkit/StateBindings.h"

#include "base/Register.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

VANTREL_TYPE(UUIDisableHsvBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIDisableHsvBinding",
    FIELD(TargetForDisable), FIELD(Recursively))
VANTREL_TYPE(UUIButtonDisableHsvBinding, UUIDisableHsvBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIButtonDisableHsvBinding")
VANTREL_TYPE(UUIDisableBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIDisableBinding",
    FIELD(UuiDisableControl))
VANTREL_TYPE(UUIMultiDisableBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiDisableBinding",
    FIELD(UuiDisableControl))
VANTREL_TYPE(UUIMultiHsvBinding, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiHsvBinding",
    FIELD(Controller))
VANTREL_TYPE(HsvBinding, BooleanBinding, "Assets.Mobile.View.Common.HsvBinding", FIELD(Target), FIELD(Recursively))

static void Switch(const SceneNode& node, bool active, bool recursively) {
    if (const auto state = node.Get<IActivityStateSwitch>()) state->SwitchState(active);
    if (!recursively) return;
    for (const auto& child : node.Children()) Switch(*child, active, true);
}

void UUIDisableHsvBinding::ApplyNewValue(bool newValue) {
    Switch(*Node(), newValue, Recursively);
    if (TargetForDisable) TargetForDisable->SetEnabled(newValue);
}
void UUIButtonDisableHsvBinding::ApplyNewValue(bool newValue) {
    UUIDisableHsvBinding::ApplyNewValue(newValue);
    if (const auto widget = Node()->Get<Selectable>()) widget->SetInteractable(newValue);
}
void UUIDisableBinding::ApplyNewValue(bool newValue) {
    if (UuiDisableControl) UuiDisableControl->SwitchState(newValue);
}
void UUIMultiDisableBinding::ApplyNewValue(bool newValue) {
    if (UuiDisableControl) UuiDisableControl->SetState(newValue);
}

void UUIMultiHsvBinding::ApplyNewValue(double value) {
    if (Controller) Controller->SetPreset(static_cast<int32_t>(value));
}

void HsvBinding::ApplyNewValue(bool newValue) {
    const auto state = newValue ? ChangableState::Active : ChangableState::Normal;
    if (Target) Target->SetStateAndForceTweenState(state, true);
    if (Recursively) StateController::SetStateBelow(*Node(), state, true);
}

}
