/*
 * Shows the state of tab, toggle and multi-image buttons by switching nodes or sprites. Toggle
 * buttons send pointer events and changes of the selection through `DoStateTransition`, which
 * picks a sprite from `SpriteState` and passes it to `Show`. Their flag `_isSelected` keeps
 * hovering from replacing the toggled sprite. `UUIMultiSpriteButton` works in a similar way, but
 * with the states and sprites of `Button`.
 */
#include "extras/widgets/TabButtons.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "engine/input/Colliders.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"

namespace vantrel {

VANTREL_TYPE(UUITabSpriteButton, BaseTabButton, FIELD(ActiveStateImage), FIELD(NormalStateImage))
VANTREL_TYPE(TabManager, BaseTabManager)
VANTREL_TYPE(ToggleSpriteState, Object,
    FIELD(HighlightedSprite), FIELD(PressedSprite), FIELD(DisabledSprite), FIELD(ToggledSprite))
VANTREL_TYPE(BaseToggleButton, Component, FIELD(SpriteState), FIELD(TargetGraphics))
VANTREL_TYPE(UUIToggleButton, BaseToggleButton)
VANTREL_TYPE(UUIToggleTabButton, BaseToggleButton)
VANTREL_TYPE(UUIHoverButton, Button)
VANTREL_TYPE(UUIMultiSpriteButton, UUIHoverButton, FIELD(Targets))

void UUITabSpriteButton::ShowState(bool active) {
    if (NormalStateImage) NormalStateImage->SetActive(!active);
    if (ActiveStateImage) ActiveStateImage->SetActive(active);
}

Link<TabButtonBehaviour> TabManager::AddClick(SceneNode& button) {
    // This check comes first, so a button without a collider causes an exception before a
    // component is added to it.
    if (!button.Get<BoxCollider>())
        throw ArgumentException("TabManager. Objects in Buttons must contain a box collider.");
    return button.Add<TabButtonBehaviour>();
}

static void Show(const Link<Graphic>& graphic, const Link<Sprite>& sprite) {
    if (const auto image = graphic.As<Image>()) image->SetOverrideSprite(sprite);
}

/// Shows the sprite for this state in all `TargetGraphics`. If there are none, shows it in the image of this node.
void BaseToggleButton::DoStateTransition(SelectionState state) {
    Link<Sprite> sprite;  // with null, the image shows its normal sprite
    switch (state) {
    case SelectionState::Normal: break;
    case SelectionState::Highlighted: sprite = SpriteState->HighlightedSprite; break;
    case SelectionState::Pressed: sprite = SpriteState->PressedSprite; break;
    case SelectionState::Toggled: sprite = SpriteState->ToggledSprite; break;
    case SelectionState::Disabled: sprite = SpriteState->DisabledSprite; break;
    }
    if (!TargetGraphics) return Show(Node()->Get<Image>(), sprite);
    for (const auto& graphic : TargetGraphics) Show(graphic, sprite);
}

void BaseToggleButton::SetSelected(bool selected) {
    // This must also run when the value stays the same. `OnPointerClick` passes the current
    // `_isSelected` to replace the pressed sprite with the toggled or the normal one. With an
    // early return for equal values, the button would still look pressed after the tap.
    _isSelected = selected;
    DoStateTransition(selected ? SelectionState::Toggled : SelectionState::Normal);
}
void BaseToggleButton::OnPointerEnter(PointerEvent&) {
    if (!_isSelected) DoStateTransition(SelectionState::Highlighted);
}
// This also ends the pressed look if the pointer leaves an unselected button before the click.
void BaseToggleButton::OnPointerExit(PointerEvent&) {
    if (!_isSelected) DoStateTransition(SelectionState::Normal);
}

/// Shows the sprite for this state of the button in all images.
void UUIMultiSpriteButton::ShowState(WidgetState state, bool) {
    Link<Sprite> sprite;  // with null, the image shows its normal sprite
    switch (state) {
    case WidgetState::Normal: break;
    case WidgetState::Highlighted: sprite = HighlightedSprite; break;
    case WidgetState::Pressed: sprite = PressedSprite; break;
    case WidgetState::Disabled: sprite = DisabledSprite; break;
    }
    // Unlike `BaseToggleButton`, this button doesn't fall back to the image of its own node.
    if (!Targets) return;
    for (const auto& image : Targets) Show(image, sprite);
}

}
