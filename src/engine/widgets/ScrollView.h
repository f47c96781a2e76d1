#pragma once

#include "engine/input/ITakesGrip.h"
#include "engine/layout/LayoutParts.h"
#include "engine/widgets/Slider.h"

namespace vantrel {

/// How content behaves at its ends: goes on for ever, springs back, or stops.
VANTREL_ENUM(ScrollEnds, int32_t, Unrestricted = 0, Elastic = 1, Clamped = 2)

/// Moves a content that is larger than its window. For parts of a screen; whole lists are scrolled by their camera.
class ScrollView : public Implements<Component, ITakesBeginDrag, ITakesDrag, ITakesEndDrag, ITakesScroll,
                                      ITakesGrip> {
    VANTREL_OBJECT(ScrollView)
public:
    Link<RectTransform> Content;
    /// The window; its own rectangle if absent.
    Link<RectTransform> Viewport;
    bool Horizontal = true;
    bool Vertical = true;
    /// Where content lies that is smaller than the window; otherwise at the top.
    bool HoldsBottom = false;
    ScrollEnds Ends = ScrollEnds::Elastic;
    /// Seconds that springing back takes, about.
    float Elasticity = 0.1f;
    /// Whether it glides on when it is let go, and what is left of its speed after a second.
    bool Inertia = true;
    float DecelerationRate = 0.135f;
    float WheelStep = 150;
    Link<ScrollBar> HorizontalBar;
    Link<ScrollBar> VerticalBar;
    NodeEvent<Vector2> OnValueChanged{"ScrollView.OnValueChanged"};

    /// (0, 0) shows the lower left end of the content, (1, 1) the upper right.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    Vector2 Velocity() const noexcept { return _velocity; }
    void StopMoving() noexcept { _velocity = {}; }
    /// Moves the content, as far as its ends let it.
    void MoveBy(Vector2 way);
    /// The content has changed and lies elsewhere; a drag that is under way goes on with it.
    void Shift(Vector2 way);
    /// What can be seen, in the space of a rectangle within the content.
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

    const RectTransform& Window() const;
    /// The content's rectangle as the window sees it.
    Rect ContentBounds() const;
    /// By how much the content would have to move so that no gap is left, once it had moved so far.
    Vector2 Overhang(Vector2 moved) const;
    void MoveTo(Vector2 position);
    void ShowBars();
    void FollowBar(float) {
        if (!_isShowingBars) SetNormalizedPosition(BarPosition());
    }
    Vector2 BarPosition() const;

    Vector2 _velocity;
    Vector2 _grip;       // where the finger took it, in the window
    Vector2 _dragStart;  // where the content was then
    Vector2 _lastPosition;
    Vector2 _lastValue;
    bool _isDragging = false;
    bool _isShowingBars = false;
};

}
