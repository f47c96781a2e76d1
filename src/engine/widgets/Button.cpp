#include "engine/widgets/Button.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Button, Selectable, FIELD(OnClick))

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

}
