#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/widgets/Image.h"

namespace vantrel {

VANTREL_ENUM(WidgetState, int32_t, Normal = 0, Highlighted = 1, Pressed = 2, Disabled = 3)
/// The way in which a widget shows its state. `Animation` changes the animator of its node to the state "Normal",
/// "Highlighted", "Pressed" or "Disabled".
VANTREL_ENUM(WidgetLook, int32_t, None = 0, ColorTint = 1, SpriteSwap = 2, Animation = 3)

/// The base class of widgets that can be pressed and selected.
class Selectable : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerEnter,
                                     IHandlesPointerExit, IHandlesSelect, IHandlesDeselect> {
    VANTREL_OBJECT(Selectable)
public:
    WidgetLook Look = WidgetLook::ColorTint;
    /// The graphic that shows the state. If null, the widget uses the graphic of its own node.
    Link<Graphic> TargetGraphic;
    Color NormalColor = Color::White();
    Color HighlightedColor{0.96f, 0.96f, 0.96f, 1};
    Color PressedColor{0.78f, 0.78f, 0.78f, 1};
    Color DisabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    /// The colour of each state is multiplied by this factor.
    float ColorMultiplier = 1;
    float FadeSeconds = 0.1f;
    Link<Sprite> HighlightedSprite;
    Link<Sprite> PressedSprite;
    Link<Sprite> DisabledSprite;

    bool IsInteractable() const noexcept { return _isInteractable; }
    void SetInteractable(bool interactable);
    /// While this is true, the widget is disabled. Buttons use it until their command has finished.
    void SetWaiting(bool waiting);
    /// Returns false if the widget is disabled, or if a `CanvasGroup` disables all widgets in it. Also returns false
    /// while `SetWaiting(true)` is in effect.
    bool CanBeUsed() const;
    WidgetState State() const;
    void Select();
    /// Shows the current state again. Call this after you have changed colours, sprites or other fields.
    virtual void Refresh() { ShowState(true); }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;

protected:
    /// Changes the look of the widget to this state. If `atOnce` is false, the colour changes slowly.
    virtual void ShowState(WidgetState state, bool atOnce);
    void ShowState(bool atOnce = false) { ShowState(State(), atOnce); }

    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenAnimated() override { Refresh(); }

private:
    Routine FadeTo(Color color);

    bool _isInteractable = true;
    bool _isWaiting = false;
    bool _isPressed = false;
    bool _isOver = false;
    bool _isSelected = false;
    Routine _fading;
};
}
