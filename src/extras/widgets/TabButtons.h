#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/nodes/Component.h"
#include "engine/widgets/Button.h"
#include "view/widgets/Tabs.h"

namespace vantrel {

class Image;
class SceneNode;
class Sprite;

/// The button of a tab. One of its nodes is visible while the tab is selected, the other one at all other times.
class UUITabSpriteButton : public BaseTabButton {
    VANTREL_OBJECT(UUITabSpriteButton)
    Link<SceneNode> ActiveStateImage;
    Link<SceneNode> NormalStateImage;

protected:
    void ShowState(bool active) override;
};

/// A tab manager whose buttons are objects on the map, not widgets on a canvas. Each button needs a `BoxCollider`, so
/// that it can be tapped.
class TabManager : public BaseTabManager {
    VANTREL_OBJECT(TabManager)
protected:
    Link<TabButtonBehaviour> AddClick(SceneNode& button) override;
};

/// The sprites for the states of a button. If the sprite for a state is null, the button's images show their normal
/// sprite, which the template sets.
class ToggleSpriteState : public Object {
    VANTREL_OBJECT(ToggleSpriteState)
    Link<Sprite> HighlightedSprite;
    Link<Sprite> PressedSprite;
    Link<Sprite> DisabledSprite;
    Link<Sprite> ToggledSprite;
};

/// A button that shows other sprites while it is hovered, pressed or selected.
class BaseToggleButton : public Implements<Component, ITabBehaviour, IHandlesPointerEnter, IHandlesPointerExit,
                                           IHandlesPointerDown, IHandlesPointerClick> {
    VANTREL_OBJECT(BaseToggleButton)
    VANTREL_NESTED_ENUM(SelectionState, int32_t, Normal = 0, Highlighted = 1, Pressed = 2, Toggled = 3, Disabled = 4)

    Ref<ToggleSpriteState> SpriteState = New<ToggleSpriteState>();
    List<Link<Graphic>> TargetGraphics;

    bool IsSelected() const override { return _isSelected; }
    void SetSelected(bool selected) override;
    void DoStateTransition(SelectionState state);

    void OnPointerEnter(PointerEvent&) override;
    void OnPointerExit(PointerEvent&) override;
    void OnPointerDown(PointerEvent&) override { DoStateTransition(SelectionState::Pressed); }
    void OnPointerClick(PointerEvent&) override { SetSelected(_isSelected); }

private:
    bool _isSelected = false;
};

/// A button that is selected by one tap and deselected by the next one.
class UUIToggleButton : public BaseToggleButton {
    VANTREL_OBJECT(UUIToggleButton)
    void OnPointerClick(PointerEvent& event) override { SetSelected(event.dragging ? IsSelected() : !IsSelected()); }
};

/// The button of a tab. The tab manager selects and deselects it.
class UUIToggleTabButton : public BaseToggleButton {
    VANTREL_OBJECT(UUIToggleTabButton)
};

/// A button that is highlighted only while the pointer is over it. Other buttons also stay highlighted after a tap,
/// until the player selects something else.
class UUIHoverButton : public Button {
    VANTREL_OBJECT(UUIHoverButton)
    void OnSelect() override {}
};

/// A button that consists of several images. All of them show the sprite for the current state, for example
/// `PressedSprite`.
class UUIMultiSpriteButton : public UUIHoverButton {
    VANTREL_OBJECT(UUIMultiSpriteButton)
    List<Link<Image>> Targets;

protected:
    void ShowState(WidgetState state, bool atOnce) override;
};

}
