#include "view/binding/toolkit/StateBindings.h"

#include "base/Register.h"
#include "engine/widgets/Selectable.h"
#include "view/widgets/Images.h"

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
VANTREL_TYPE(UUIMultiHsvBindingWithEnabledParam, UUIMultiHsvBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiHsvBindingWithEnabledParam", FIELD(PathEnabled), FIELD(DisabledHsl))
VANTREL_TYPE(HsvColorBinding, BaseBinding, "Assets.Mobile.View.Common.HsvColorBinding",
    FIELD(PathH), FIELD(PathS), FIELD(PathV), FIELD(H), FIELD(S), FIELD(V), FIELD(Recursively))
VANTREL_TYPE(HsvBinding, BooleanBinding, "Assets.Mobile.View.Common.HsvBinding", FIELD(Target), FIELD(Recursively))

/// Makes a node look enabled or disabled. With `recursively`, does this for all nodes below it too.
static void Switch(const SceneNode& node, bool active, bool recursively) {
    if (const auto state = node.Get<IActivityStateSwitch>()) state->SwitchState(active);
    if (!recursively) return;
    for (const auto& child : node.Children()) Switch(*child, active, /*recursively=*/true);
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
    if (Target) Target->SetStateAndForceTweenState(state, /*tween=*/true);
    if (Recursively) StateController::SetStateBelow(*Node(), state, /*tween=*/true);
}

void UUIMultiHsvBindingWithEnabledParam::RegisterPaths() {
    UUIMultiHsvBinding::RegisterPaths();
    RegisterPath(PathEnabled);
}
void UUIMultiHsvBindingWithEnabledParam::Bind() {
    UUIMultiHsvBinding::Bind();
    _enabled = Follow(PathEnabled);
}
void UUIMultiHsvBindingWithEnabledParam::Unbind() {
    UUIMultiHsvBinding::Unbind();
    _enabled = {};
}
/// Changes the look of an image. Normally, `Controller` shows the preset with the index `value`, for example a red or a
/// green variant. While the property at `PathEnabled` is 0 or false, the image has the colours of `DisabledHsl`
/// instead. `Controller` is disabled during this time, so that it doesn't change them.
void UUIMultiHsvBindingWithEnabledParam::ApplyNewValue(double value) {
    const auto image = Node()->Get<ImageWithHSL>();
    const bool isDisabled = image && _enabled && PropertiesHelper::GetInt(_enabled) == 0;
    if (Controller) Controller->SetEnabled(!isDisabled);
    if (isDisabled)
        image->SetHsv(DisabledHsl);
    else
        UUIMultiHsvBinding::ApplyNewValue(value);
}

void HsvColorBinding::RegisterPaths() {
    for (auto* path : {&PathH, &PathS, &PathV}) RegisterNotEmptyPath(*path);
}
void HsvColorBinding::Bind() {
    const auto follow = [this](const BindingPath& path) { return path.Empty() ? FoundProperty() : Follow(path); };
    _h = follow(PathH);
    _s = follow(PathS);
    _v = follow(PathV);
}
/// Changes the hue, the saturation and the brightness. Each of them comes from a property or is fixed.
void HsvColorBinding::OnChange() {
    const auto valueOf = [](const FoundProperty& property, int32_t fixedValue) {
        return static_cast<float>(property ? PropertiesHelper::GetInt(property) : fixedValue);
    };
    const Vector3 hsv{valueOf(_h, H), valueOf(_s, S), valueOf(_v, V)};
    if (Recursively) {
        for (const auto& target : Node()->GetAllBelow<IHsvChangeable>(true)) target->SetHsv(hsv);
    } else if (const auto target = Node()->Get<IHsvChangeable>()) {
        target->SetHsv(hsv);
    }
    BaseBinding::OnChange();
}

}
