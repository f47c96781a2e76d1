#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/layout/LayoutParts.h"
#include "engine/layout/RectTransform.h"
#include "view/fx/Tweener.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

VANTREL_ENUM(Movements, int32_t, Horizontal = 0, Vertical = 1, Any = 2)
VANTREL_ENUM(SwipeDirections, int32_t, Up = 0, Down = 1, Left = 2, Right = 3)

/// Tells of swipes over its node. Who scrolls a list never moves quite straight: that isn't one.
class UUISwipeController : public Implements<Component, ITakesBeginDrag, ITakesDrag, ITakesEndDrag> {
    VANTREL_OBJECT(UUISwipeController)
    Movements Movement = Movements::Horizontal;
    float MinDistanceForSwipe = 100;
    Notice<SwipeDirections> Swiped;

    SwipeDirections Direction() const noexcept;

    void OnBeginDrag(PointerEvent&) override { _distance = _across = 0; }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override;

protected:
    /// In units of the canvas.
    float DeltaOf(const PointerEvent& event) const { return DeltaOf(event, Movement == Movements::Horizontal); }
    virtual float GetMinDistanceForSwipe() const { return MinDistanceForSwipe; }
    virtual void OnSwiped(SwipeDirections direction) { Swiped.Raise(direction); }
    virtual void OnNotSwiped() {}

private:
    float DeltaOf(const PointerEvent& event, bool isHorizontal) const;

    float _distance = 0, _across = 0;
};

/// And drags a node along, which then returns.
class UUISwipeMoveController : public UUISwipeController {
    VANTREL_OBJECT(UUISwipeMoveController)
    Link<Transform> Container;
    /// Moves it; it jumps without.
    Link<vantrel::Tweener> Tweener;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void UpdatePosition(bool immediately);

protected:
    virtual Vector3 DestinationPosition() const { return {}; }
    void OnNotSwiped() override { UpdatePosition(false); }
    /// Under a finger, or on the way to where it belongs.
    bool IsMoving() const;
    /// The end of a drag isn't told to who can't be seen any more.
    void WhenDisabled() override;

private:
    bool _isDragged = false;
    Vector3 _destination;
};

/// Shows one of several pages, the active children of a node, and goes on to the next with a swipe.
class UUIMultiSwipeMoveController : public Implements<UUISwipeMoveController, ILayoutElement, ILayoutGroup> {
    VANTREL_OBJECT(UUIMultiSwipeMoveController)
    Link<SceneNode> LayoutTransform;
    /// A swipe is longer than this part of a page.
    float SwipeDistanceCoefficient = 0.25f;

    int32_t ItemsCount() const;
    int32_t SelectedItem() const { return std::clamp(_selected, 0, std::max(ItemsCount() - 1, 0)); }
    void SetActiveElement(int32_t index, bool immediately);
    LayoutSize SizeOn(int32_t) const override { return {}; }
    /// The pages have moved, or are others.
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

/// Passes drags of its node on to another one: to the nearest above that takes them, or to `Receiver`.
class UUIDragHandler : public Implements<Component, ITakesBeginDrag, ITakesDrag, ITakesEndDrag> {
    VANTREL_OBJECT(UUIDragHandler)
    Link<SceneNode> Receiver;
    /// Only what goes mostly this way.
    Movements Direction = Movements::Any;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void WhenStarted() override;
};
class UUISwipeDragHandler : public UUIDragHandler {
    VANTREL_OBJECT(UUISwipeDragHandler)
protected:
    void WhenStarted() override;
};

/// Goes back by a swipe from the screen's left edge, and closes the form by one down from the top.
class SwipeFormController : public Component {
    VANTREL_OBJECT(SwipeFormController)
    bool UseVerticalSwipe = false;
    int32_t ResponceSpaceInPercentage = 4;

protected:
    void EachFrame() override;

private:
    std::optional<Vector2> _start;  // of a touch that began at an edge
    bool _isFromTop = false;
};

}
