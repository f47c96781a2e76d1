/*
 * Turns pointer and selection events into one of four widget states and shows that state by an
 * animation, a tint or another sprite. The event methods only set or clear flags and then ask for
 * the state to be shown. `State` derives the result from these flags each time, so no event has to
 * know about the others. A tint can change over several frames in a routine, and at most one such
 * routine may run for a widget.
 */
#include "engine/widgets/Selectable.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/input/Pointers.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Selectable, Component,
    FIELD(Look),
    FIELD(TargetGraphic),
    FIELD(NormalColor),
    FIELD(HighlightedColor),
    FIELD(PressedColor),
    FIELD(DisabledColor),
    FIELD(ColorMultiplier),
    FIELD(FadeSeconds),
    FIELD(HighlightedSprite),
    FIELD(PressedSprite),
    FIELD(DisabledSprite),
    FIELD(_isInteractable, "IsInteractable"))

bool Selectable::CanBeUsed() const {
    return _isInteractable && !_isWaiting && CanvasGroup::Of(Node().Get()).interactable;
}

void Selectable::SetInteractable(bool interactable) {
    if (interactable == _isInteractable) return;
    _isInteractable = interactable;
    // `_isInteractable` is already false here, so a deselection that leads to `OnDeselect` shows
    // the disabled look.
    if (!interactable && Pointers::Selected() == Node()) Pointers::Select(nullptr);
    ShowState();
}

void Selectable::SetWaiting(bool waiting) {
    // Unlike `SetInteractable`, this leaves the selection as it is, so a widget that waits for a
    // short time can stay selected.
    if (std::exchange(_isWaiting, waiting) != waiting) ShowState();
}

WidgetState Selectable::State() const {
    // The order decides which state wins. For example, a pressed widget that starts to wait is
    // `Disabled`, and is `Pressed` again if the waiting ends before the pointer goes up.
    if (!CanBeUsed()) return WidgetState::Disabled;
    if (_isPressed) return WidgetState::Pressed;
    return _isOver || _isSelected ? WidgetState::Highlighted : WidgetState::Normal;
}

void Selectable::Select() { Pointers::Select(Node()); }

void Selectable::OnPointerDown(PointerEvent&) {
    if (!CanBeUsed()) return;
    Select();
    _isPressed = true;
    ShowState();
}

void Selectable::OnPointerUp(PointerEvent&) {
    // Doesn't ask `CanBeUsed`, because a widget that was disabled during the press must lose this
    // flag too.
    _isPressed = false;
    ShowState();
}

void Selectable::OnPointerEnter(PointerEvent&) {
    _isOver = true;
    ShowState();
}

void Selectable::OnPointerExit(PointerEvent&) {
    _isOver = false;
    ShowState();
}

void Selectable::OnSelect() {
    _isSelected = true;
    ShowState();
}

void Selectable::OnDeselect() {
    _isSelected = false;
    ShowState();
}

void Selectable::WhenCreated() {
    if (!TargetGraphic) TargetGraphic = Node()->Get<Graphic>();
}

void Selectable::WhenEnabled() { Refresh(); }

void Selectable::WhenDisabled() {
    _isPressed = _isOver = _isSelected = false;
    if (Pointers::Selected() == Node()) Pointers::Select(nullptr);
    if (TargetGraphic && Look == WidgetLook::ColorTint) TargetGraphic->SetTint(Color::White());
}

/// Returns the colour that the graphic of the widget has in this state.
static Color ColorOf(const Selectable& widget, WidgetState state) {
    switch (state) {
    case WidgetState::Normal: return widget.NormalColor;
    case WidgetState::Highlighted: return widget.HighlightedColor;
    case WidgetState::Pressed: return widget.PressedColor;
    case WidgetState::Disabled: return widget.DisabledColor;
    }
    return widget.NormalColor;
}

/// Returns the sprite that the widget shows in this state instead of its normal sprite. Returns null if it shows the
/// normal sprite.
static Link<Sprite> SpriteOf(const Selectable& widget, WidgetState state) {
    switch (state) {
    case WidgetState::Normal: return nullptr;
    case WidgetState::Highlighted: return widget.HighlightedSprite;
    case WidgetState::Pressed: return widget.PressedSprite;
    case WidgetState::Disabled: return widget.DisabledSprite;
    }
    return nullptr;
}

/// Shows that the widget is pressed, disabled and so on: by an animation, a colour or another sprite. If `atOnce` is
/// false, the colour changes slowly.
void Selectable::ShowState(WidgetState state, bool atOnce) {
    // An inactive widget shows its state later, when `WhenEnabled` is called.
    if (!IsActive()) return;
    if (Look == WidgetLook::Animation) {
        const auto animator = Node()->Get<Animator>();
        const auto name = vantrel::ToString(state);
        // Several flags can lead to the same state, for example when the pointer enters a selected
        // widget. Without this check, the animation would be played again.
        if (animator && animator->CurrentState().Name != name) animator->Play(name);
        return;
    }
    if (!TargetGraphic) return;
    if (Look == WidgetLook::ColorTint) {
        const auto color = ColorOf(*this, state) * Color{ColorMultiplier, ColorMultiplier, ColorMultiplier, 1};
        // Stop the old fade first, even if the new colour is set at once. Otherwise its next step
        // would overwrite that colour.
        if (_fading) StopRoutine(_fading);
        _fading = {};
        if (atOnce || FadeSeconds <= 0) return TargetGraphic->SetTint(color);
        if (TargetGraphic->Tint() == color) return;
        _fading = FadeTo(color);
        StartRoutine(_fading);
    } else if (Look == WidgetLook::SpriteSwap) {
        if (const auto image = TargetGraphic.As<Image>()) image->SetOverrideSprite(SpriteOf(*this, state));
    }
}

/// Changes the tint of the graphic to `color` within `FadeSeconds`.
Routine Selectable::FadeTo(Color color) {
    // Starts from the tint that is visible now, so a fade that replaces an unfinished one doesn't
    // jump.
    const auto from = TargetGraphic->Tint();
    // With `FadeSeconds` 0.1, a channel that goes from 1 to 0.5 is at 0.8 after 0.04 seconds.
    for (float time = 0; time < FadeSeconds; time += EngineFrame::Current().UnscaledDeltaTime) {
        const float part = time / FadeSeconds;
        const auto mix = [part](float a, float b) { return a + (b - a) * part; };
        TargetGraphic->SetTint(
            {mix(from.r, color.r), mix(from.g, color.g), mix(from.b, color.b), mix(from.a, color.a)});
        co_yield nullptr;
        if (!TargetGraphic) co_return;  // it was destroyed in the meantime
    }
    // The loop ends without reaching the full part 1, so set the exact colour here.
    TargetGraphic->SetTint(color);
}

}
