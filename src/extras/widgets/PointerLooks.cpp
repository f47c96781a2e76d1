/*
 * Changes how nodes look, or whether they are active, in answer to the pointer. The mouse state
 * bindings get a `Look` from the event handlers of their base class, and their `Show` turns it
 * into a text colour or a lightness. They read the normal value once in `WhenCreated`, so that
 * must run before the first `Show`. The other components handle the pointer events themselves:
 * they switch a node on or off, shift the colours of an image, or pass a state on to
 * `StateController`.
 */
#include "extras/widgets/PointerLooks.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "extras/widgets/Images.h"

namespace vantrel {

static constinit Logger Log("PointerLooks");

VANTREL_TYPE(UUIMouseStateBinding, Component)
VANTREL_TYPE(UUIMouseStateTextColorBinding, UUIMouseStateBinding, FIELD(HoverColor), FIELD(PressedColor))
VANTREL_TYPE(UUITextColorMouseStateBinding, UUIMouseStateTextColorBinding)
VANTREL_TYPE(UUIMouseStateLightnessBinding, UUIMouseStateBinding, FIELD(HoverLightness), FIELD(PressedLightness))
VANTREL_TYPE(UUIEnterActivityBinding, Component, FIELD(Target))
VANTREL_TYPE(UUIExitActivityBinding, Component, FIELD(Target))
VANTREL_TYPE(UUIHoverActivityBinding, Component, FIELD(Target))
VANTREL_TYPE(UUIElementHoverHsv, Component, FIELD(TargetGraphic), FIELD(HSL), FIELD(Recursively), FIELD(IgnoreDisabled))
VANTREL_TYPE(ButtonPressHsv, Component, FIELD(Target), FIELD(Recursively), METHOD(Click))
VANTREL_TYPE(UUIButtonPressHsv, ButtonPressHsv)

void UUIMouseStateTextColorBinding::WhenCreated() {
    _text = Node()->Get<Text>();
    // Read only once, so a colour that other code sets later is lost at the next `Look::Normal`.
    if (_text) _normalColor = _text->Color();
}
void UUIMouseStateTextColorBinding::Show(Look look) {
    if (_text) _text->SetColor(look == Look::Hover ? HoverColor : look == Look::Pressed ? PressedColor : _normalColor);
}

void UUIMouseStateLightnessBinding::WhenCreated() {
    _image = Node()->Get<ImageWithHSL>();
    if (_image) _normalLightness = _image->HslWide().z;
}
void UUIMouseStateLightnessBinding::Show(Look look) {
    if (!_image) return;
    // Starts from the present values, so that hue and saturation survive and only the lightness in
    // `z` changes.
    auto hsl = _image->HslWide();
    hsl.z = look == Look::Hover ? HoverLightness : look == Look::Pressed ? PressedLightness : _normalLightness;
    _image->SetHslWide(hsl);
}

void UUIEnterActivityBinding::OnPointerEnter(PointerEvent&) {
    if (Target) Target->SetActive(true);
}
void UUIExitActivityBinding::OnPointerExit(PointerEvent& event) {
    if (!Target) return;
    // The pointer may have moved from this node to a child of `Target`, for example to a button in a menu. Then
    // `Target` stays active. It also stays active if the pointer is now over a node without a parent.
    if (event.hit && (!event.hit->Parent() || event.hit->Parent() == Target)) return;
    // Also reached when `hit` is null.
    Target->SetActive(false);
}
void UUIHoverActivityBinding::OnPointerEnter(PointerEvent&) {
    if (Target) Target->SetActive(true);
}
void UUIHoverActivityBinding::OnPointerExit(PointerEvent&) {
    if (Target) Target->SetActive(false);
}

void UUIElementHoverHsv::WhenCreated() {
    if (!TargetGraphic) TargetGraphic = Node()->Get<ImageWithHSL>();
    if (!TargetGraphic) Log.ErrorFormat("ImageWithHSL not found: {0}", *this);
}
void UUIElementHoverHsv::Change(bool isOver) {
    // `WhenDisabled` also comes through here. A return at this point skips the children too.
    if (!TargetGraphic || !(IsActive() || IgnoreDisabled)) return;
    TargetGraphic->SetHslWide(isOver ? HSL : Vector3());
    if (!Recursively) return;
    // Visits direct children only. Each one uses its own `HSL`, and goes deeper only if its own
    // `Recursively` is set.
    for (const auto& child : Node()->Children())
        if (const auto hover = child->Get<UUIElementHoverHsv>()) hover->Change(isOver);
}

void ButtonPressHsv::WhenCreated() {
    if (!Target) Target = Node()->Get<StateController>();
}
void ButtonPressHsv::Show(ChangeableState state) {
    if (Target) Target->SetStateAndForceTweenState(state, /*tween=*/true);
    // Starts with the children, so the controller of this node changes only through `Target`.
    if (Recursively) StateController::SetStateBelow(*Node(), state, /*tween=*/true);
}

}
