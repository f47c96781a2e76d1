#pragma once

#include "view/binding/families/CommandBindings.h"
#include "view/fx/Tweens.h"
#include "view/layout/DragCamera.h"

namespace vantrel {

class ContextListBinding;

/// Makes a box scrollable if it is higher than the node, for example a popup with much text. The player can then reach
/// all its buttons. Shows the top first.
class TallBoxScroll : public Component {
    VANTREL_OBJECT(TallBoxScroll)
    Link<RectTransform> Box;

protected:
    void EachFrameLate() override;

private:
    Link<vantrel::ScrollView> _scroll;
    Vector2 _positionIfFits;  // the original position of the box
    float _excess = 0;
    float _scale = 1;  // the box grows when it appears
};

/// Shows a button in a footer when the player has scrolled down by more than the visible height.
class WayToTop : public Component {
    VANTREL_OBJECT(WayToTop)
    Link<SceneNode> Button;

protected:
    void EachFrameLate() override;
};

/// Scrolls to the beginning each time the bound property changes, for example when the player chooses other items for a
/// list. Its node must be the content of the scroll view.
class UUIResetViewportListenerBinding : public TriggerBinding {
    VANTREL_OBJECT(UUIResetViewportListenerBinding)
protected:
    void DoAction() override;
};

// The game doesn't use the classes below.

/// A wheel that the player can turn endlessly. All items have the same size. The item in the middle of the column is
/// selected.
class UUIDiscreteScroll : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag> {
    VANTREL_OBJECT(UUIDiscreteScroll)
    /// The parent of the items. They form a column.
    Link<RectTransform> Container;
    Link<TweenPosition> Tween;
    /// Creates the items.
    Link<ContextListBinding> Binding;
    Notice<int32_t> OnDragFinished;

    void SetIndex(int32_t index);
    int32_t GetCurrentIndex() const noexcept { return _index; }

    void OnBeginDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override;

protected:
    void WhenStarted() override;
    void WhenDisabled() override;
    void WhenDestroyed() override;

private:
    int32_t Count() const { return Container ? Container->Node()->ChildCount() : 0; }
    float Step() const;
    /// Turns the wheel by this many items. For this, moves items from one end of the column to the other end.
    void Turn(int32_t steps);
    void WhenItemsMade();
    void WhenArrived();

    int32_t _index = 0;
    int32_t _steps = 0;   // the number of items that the running animation moves
};

/// Scrolls horizontally by a fixed step when the player taps one of two buttons.
class UUIScrollRectButtonsController : public Component {
    VANTREL_OBJECT(UUIScrollRectButtonsController)
    Link<vantrel::ScrollView> ScrollRect;
    int32_t Step = 100;
    void MoveLeft() { ScrollRect->MoveBy({static_cast<float>(Step), 0}); }
    void MoveRight() { ScrollRect->MoveBy({static_cast<float>(-Step), 0}); }
};

/// Scrolls a view to its beginning each time the node becomes active.
class ScrollRectUpdater : public Component {
    VANTREL_OBJECT(ScrollRectUpdater)
    Link<vantrel::ScrollView> Target;

protected:
    void WhenEnabled() override;
};

}
