#pragma once

#include "engine/input/IHandlesGrip.h"
#include "engine/layout/LayoutParts.h"
#include "engine/widgets/Slider.h"

namespace vantrel {

/// The behaviour when the player scrolls beyond the end of the content. `Unrestricted` allows it. `Elastic` lets the
/// content spring back. `Clamped` stops the content at its end.
VANTREL_ENUM(ScrollEnds, int32_t, Unrestricted = 0, Elastic = 1, Clamped = 2)

/// Lets the player scroll content that is larger than the view.
class ScrollView : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag, IHandlesScroll,
                                      IHandlesGrip> {
    VANTREL_OBJECT(ScrollView)
public:
    Link<RectTransform> Content;
    /// The visible area. If null, the view uses the rectangle of its own node.
    Link<RectTransform> Viewport;
    bool Horizontal = true;
    bool Vertical = true;
    /// If true, content that is smaller than the visible area is at the bottom. Otherwise it is at the top.
    bool HoldsBottom = false;
    ScrollEnds Ends = ScrollEnds::Elastic;
    /// The time in which elastic content springs back to its end, in seconds.
    float Elasticity = 0.1f;
    /// If `Inertia` is true, the content glides on after a drag. `DecelerationRate` is the part of the speed that
    /// remains after one second.
    bool Inertia = true;
    float DecelerationRate = 0.135f;
    float WheelStep = 150;
    Link<ScrollBar> HorizontalBar;
    Link<ScrollBar> VerticalBar;
    NodeEvent<Vector2> OnValueChanged{"ScrollView.OnValueChanged"};

    /// (0, 0) shows the lower left end of the content, (1, 1) the upper right end. If all content is visible, there is
    /// nothing to scroll. Then the position is {0, 1}, as at the start of a list.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    Vector2 Velocity() const noexcept { return _velocity; }
    void StopMoving() noexcept { _velocity = {}; }
    /// Moves the content, but not beyond its ends.
    void MoveBy(Vector2 way);
    /// Moves the content, even during a drag. Use this if the content has grown or shrunk, so that the player still
    /// sees the same part of it. MoveBy() would be undone by the next movement of the finger.
    void Shift(Vector2 way);
    /// Returns the visible area in the coordinates of `rect`. For example, an item of a list can find out whether the
    /// player sees it.
    Rect SeenOf(const RectTransform& rect) const;
    bool IsDragging() const noexcept { return _isDragging; }

    void OnGrip(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    void EachFrameLate() override;

    /// The visible area: `Viewport`, or the rectangle of the view's own node.
    const RectTransform& Window() const;
    /// The rectangle of the content in the coordinates of `Window()`.
    Rect ContentBounds() const;
    /// Returns the correction that a movement of the content by `moved` needs, so that the view shows no empty space
    /// beyond the ends of the content. For example, returns {-30, 0} if the content would move 30 units too far to the
    /// right.
    Vector2 MissingMovement(Vector2 moved) const;
    void MoveTo(Vector2 position);
    /// Moves the content while no finger drags it. `seconds` is the time since the last frame.
    void Glide(float seconds);
    void ShowBars();
    void FollowBar(float) {
        if (!_isShowingBars) SetNormalizedPosition(BarPosition());
    }
    Vector2 BarPosition() const;

    Vector2 _velocity;
    Vector2 _dragPoint;       // the position of the finger in the window when the drag began
    Vector2 _dragStart;  // the position of the content when the drag began
    Vector2 _lastPosition;
    Vector2 _lastValue;
    bool _isDragging = false;
    bool _isShowingBars = false;
};

}
