#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/layout/LayoutParts.h"
#include "engine/layout/RectTransform.h"
#include "view/fx/Tweener.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

VANTREL_ENUM(Movements, int32_t, Horizontal = 0, Vertical = 1, Any = 2)
VANTREL_ENUM(SwipeDirections, int32_t, Up = 0, Down = 1, Left = 2, Right = 3)

/// Detects swipes over its node. A horizontal swipe must be more horizontal than vertical, because a player who scrolls
/// a list also moves the finger a little sideways.
class UUISwipeController : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag> {
    VANTREL_OBJECT(UUISwipeController)
    Movements Movement = Movements::Horizontal;
    float MinDistanceForSwipe = 100;
    Notice<SwipeDirections> Swiped;

    SwipeDirections Direction() const noexcept;

    void OnBeginDrag(PointerEvent&) override { _distance = _across = 0; }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override;

protected:
    /// Returns how far the finger has moved, in units of the canvas.
    float DeltaOf(const PointerEvent& event) const { return DeltaOf(event, Movement == Movements::Horizontal); }
    virtual float GetMinDistanceForSwipe() const { return MinDistanceForSwipe; }
    virtual void OnSwiped(SwipeDirections direction) { Swiped.Raise(direction); }
    virtual void OnNotSwiped() {}

private:
    float DeltaOf(const PointerEvent& event, bool isHorizontal) const;

    float _distance = 0, _across = 0;
};

/// Like `UUISwipeController`, but moves `Container` with the finger. If the movement doesn't count as a swipe,
/// `Container` returns to its place afterwards.
class UUISwipeMoveController : public UUISwipeController {
    VANTREL_OBJECT(UUISwipeMoveController)
    Link<Transform> Container;
    /// Animates the movement. If null, the node jumps to its position.
    Link<vantrel::Tweener> Tweener;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void UpdatePosition(bool immediately);

protected:
    virtual Vector3 DestinationPosition() const { return {}; }
    void OnNotSwiped() override { UpdatePosition(false); }
    /// Returns true while the player drags the node or while it returns to its position.
    bool IsMoving() const;
    /// If the player was dragging the node, ends the drag, because a deactivated node doesn't receive the end of the
    /// drag.
    void WhenDisabled() override;

private:
    bool _isDragged = false;
    Vector3 _destination;
};

/// Shows one of several pages. A swipe to the left shows the next page, and a swipe to the right the previous one. The
/// pages are the active children of `LayoutTransform`.
class UUIMultiSwipeMoveController : public Implements<UUISwipeMoveController, ILayoutElement, ILayoutGroup> {
    VANTREL_OBJECT(UUIMultiSwipeMoveController)
    Link<SceneNode> LayoutTransform;
    /// A swipe must be longer than this part of the page's width.
    float SwipeDistanceFactor = 0.25f;

    int32_t ItemsCount() const;
    int32_t SelectedItem() const { return std::clamp(_selected, 0, std::max(ItemsCount() - 1, 0)); }
    void SetActiveElement(int32_t index, bool immediately);
    LayoutSize SizeOn(int32_t) const override { return {}; }
    /// Called when the pages have moved or changed. Moves the selected page to its place again.
    void Place(int32_t) override {
        if (!IsMoving()) UpdatePosition(true);
    }

protected:
    Vector3 DestinationPosition() const override;
    float GetMinDistanceForSwipe() const override;
    void OnSwiped(SwipeDirections direction) override;

private:
    List<Link<SceneNode>> Pages() const;
    const RectTransform* Page() const;

    int32_t _selected = 0;
};

}
