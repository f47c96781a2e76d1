#include "engine/widgets/Button.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Button, Selectable, "Engine.Button", FIELD(OnClick))
VANTREL_TYPE(ToggleGroup, Component, "Engine.ToggleGroup", FIELD(CanBeOff))
VANTREL_TYPE(Toggle, Selectable, "Engine.Toggle",
    FIELD(Mark),
    FIELD(OnValueChanged),
    FIELD(_group, "Group"),
    FIELD(_isOn, "IsOn"))

const EventNoExcept<const Button&>& Button::Clicked() {
    static const auto& clicked = *new EventNoExcept<const Button&>("Button.Clicked");
    return clicked;
}

void Button::OnPointerClick(PointerEvent& event) {
    if (!event.dragging) OnSubmit();
}

void Button::OnSubmit() {
    if (!IsActive() || !CanBeUsed()) return;
    // Clicking a button often closes the screen, which would destroy the button. So keep it until the end of the
    // function.
    const Ref held(this);
    Clicked().Dispatch(*this);
    OnClick.Dispatch();
}

/// Makes the button a little smaller while it is pressed.
void Button::ShowState(WidgetState state, bool atOnce) {
    Selectable::ShowState(state, atOnce);
    const bool isPressed = state == WidgetState::Pressed;
    const auto* rectangle = RectTransform::Of(Node().Get());
    if (!rectangle || !IsActive()) return;
    // Continue only if the button was just pressed or released.
    const bool wasPressed = std::exchange(_isPressed, isPressed);
    if (wasPressed == isPressed) return;
    if (const auto areAnimated = FindHook<AreButtonsAnimated>(); areAnimated && !areAnimated()) return;
    if (_resizing) StopRoutine(_resizing);
    _resizing = {};
    // Return to the normal size immediately. After this call, `Pointers` checks whether the finger is still on the
    // button. If the button were still smaller, a click near its edge would be lost.
    if (!isPressed) return SetSize(1);
    // The button becomes 5 percent smaller, but its width changes by at most 16 units.
    static constexpr float SmallestSize = 0.95f, LargestChange = 16;
    _resizing = ChangeSize(std::max(SmallestSize, 1 - LargestChange / rectangle->Width()));
    StartRoutine(_resizing);
}

/// Changes the size smoothly. `size` is relative to the normal size.
Routine Button::ChangeSize(float size) {
    static constexpr float Seconds = 0.06f;
    const float startSize = _size;
    for (float time = 0; time < Seconds; time += EngineFrame::Current().UnscaledDeltaTime) {
        SetSize(startSize + (size - startSize) * time / Seconds);
        co_yield nullptr;
    }
    SetSize(size);
}

/// Changes the size of the button. `size` is relative to the normal size. Multiplies the current scale of the node
/// instead of replacing it, because other components can change the scale too.
void Button::SetSize(float size) {
    const auto transform = Node()->Transform();
    transform->SetLocalScale(transform->LocalScale() * (size / std::exchange(_size, size)));
}

void Button::WhenDisabled() {
    _isPressed = false;
    if (_size != 1) SetSize(1);
    Selectable::WhenDisabled();
}

bool ToggleGroup::IsAnyOn() const {
    return std::ranges::any_of(_toggles, [](const auto& toggle) { return toggle && toggle->IsOn(); });
}

void ToggleGroup::SwitchOffOthers(const Toggle& on) {
    for (const auto& toggle : std::vector(_toggles))
        if (toggle && toggle != &on) toggle->Set(false, true);
}

void Toggle::SetGroup(const Link<ToggleGroup>& group) {
    Leave();
    _group = group;
    if (IsActive()) Join();
}

void Toggle::Join() {
    if (!_group) return;
    _group->_toggles.emplace_back(this);
    if (_isOn) _group->SwitchOffOthers(*this);
}

void Toggle::Leave() {
    if (_group) std::erase(_group->_toggles, Link<Toggle>(this));
}

/// Switches the toggle on or off. In a group, only one toggle is on, so this switches off the others.
void Toggle::Set(bool on, bool raisesEvent) {
    if (on == _isOn) return;
    if (!on && _group && IsActive() && !_group->CanBeOff) {
        // One toggle of this group must always be on. So the last one only goes off when another one goes on.
        const auto isOtherOn = [this](const auto& toggle) { return toggle && toggle != this && toggle->IsOn(); };
        if (std::ranges::none_of(_group->_toggles, isOtherOn)) return;
    }
    // Keep the toggle until the end of the function, because a subscriber can destroy it.
    const Ref held(this);
    _isOn = on;
    if (on && _group && IsActive()) _group->SwitchOffOthers(*this);
    ShowMark();
    if (raisesEvent) OnValueChanged.Dispatch(_isOn);
}

void Toggle::ShowMark() const {
    if (Mark) Mark->SetTint(Color::White().WithAlpha(_isOn ? 1 : 0));
}

void Toggle::OnPointerClick(PointerEvent& event) {
    if (!event.dragging) OnSubmit();
}

void Toggle::OnSubmit() {
    if (IsActive() && CanBeUsed()) SetOn(!_isOn);
}

void Toggle::WhenEnabled() {
    Selectable::WhenEnabled();
    Join();
}

void Toggle::WhenDisabled() {
    Leave();
    Selectable::WhenDisabled();
}

void Toggle::Refresh() {
    Selectable::Refresh();
    ShowMark();
}

}
