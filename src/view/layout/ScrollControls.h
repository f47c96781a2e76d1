#pragma once

#include "view/binding/families/CommandBindings.h"
#include "view/fx/Tweens.h"
#include "view/layout/DragCamera.h"

namespace vantrel {

class ContextListBinding;

/// A wheel of equal items, which the player turns without end: the middle one of its column is chosen.
class UUIDiscreteScroll : public Implements<Component, ITakesBeginDrag, ITakesDrag, ITakesEndDrag> {
    VANTREL_OBJECT(UUIDiscreteScroll)
    /// Has the items in a column.
    Link<RectTransform> Container;
    Link<TweenPosition> Tween;
    /// Makes the items.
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
    /// Moves items from one end of the column to the other.
    void Turn(int32_t steps);
    void WhenItemsMade();
    void WhenArrived();

    int32_t _index = 0;
    int32_t _turned = 0;  // of the column, from the items' own order
    int32_t _steps = 0;   // on its way
};

/// Buttons that move a scroll view across by a step.
class UUIScrollRectButtonsController : public Component {
    VANTREL_OBJECT(UUIScrollRectButtonsController)
    Link<vantrel::ScrollView> ScrollRect;
    int32_t Step = 100;
    void MoveLeft() { ScrollRect->MoveBy({static_cast<float>(Step), 0}); }
    void MoveRight() { ScrollRect->MoveBy({static_cast<float>(-Step), 0}); }
};

/// Shows a scroll view from its beginning each time.
class ScrollRectUpdater : public Component {
    VANTREL_OBJECT(ScrollRectUpdater)
    Link<vantrel::ScrollView> Target;

protected:
    void WhenEnabled() override;
};

/// Lets a box be scrolled while it is higher than the node, as a popup with much to show, so that all its buttons can
/// be reached. It begins at its top.
class TallBoxScroll : public Component {
    VANTREL_OBJECT(TallBoxScroll)
    Link<RectTransform> Box;

protected:
    void EachFrameLate() override;

private:
    Link<vantrel::ScrollView> _scroll;
    Vector2 _place;  // of the box when it fits
    float _excess = 0;
    float _scale = 1;  // it grows when it appears
};

/// In a footer: shows one of its buttons while the content above is scrolled down by more than its window.
class WayToTop : public Component {
    VANTREL_OBJECT(WayToTop)
    Link<SceneNode> Button;

protected:
    void EachFrameLate() override;
};

/// Takes back by how much the upper edge of its node lies below its parent's.
class UUIResetViewportListenerBinding : public TriggerBinding {
    VANTREL_OBJECT(UUIResetViewportListenerBinding)
protected:
    void DoAction() override;
};

}
