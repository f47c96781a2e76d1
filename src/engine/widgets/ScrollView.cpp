#include "engine/widgets/ScrollView.h"

#include <cmath>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/input/ScreenPoint.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(ScrollView, Component,
    FIELD(Content),
    FIELD(Viewport),
    FIELD(Horizontal),
    FIELD(Vertical),
    FIELD(HoldsBottom),
    FIELD(Ends),
    FIELD(Elasticity),
    FIELD(Inertia),
    FIELD(DecelerationRate),
    FIELD(WheelStep),
    FIELD(HorizontalBar),
    FIELD(VerticalBar),
    FIELD(OnValueChanged))

namespace {

constexpr float SlowestSpeed = 1;  // units per second; slower movements stop
constexpr float GlidingSpeed = 200;  // units per second; the player can't aim at anything that moves faster

/// The player can pull elastic content past its end, but the content resists. Returns how far the content moves past
/// its end if the finger is `beyond` units past it. For example, if `size`, the size of the window, is 1000, a finger
/// that is 100 units past the end moves the content by 52 units. The result is always smaller than `size`.
float Stretched(float beyond, float size) noexcept {
    if (size <= 0) return 0;
    return (1 - 1 / (std::abs(beyond) * 0.55f / size + 1)) * size * (beyond < 0 ? -1.0f : 1.0f);
}

/// Returns the rectangle `other` in the coordinates of `rect`.
Rect AsSeenBy(const RectTransform& rect, const RectTransform& other) {
    const auto toRect = rect.ToLocal();
    const auto corners = other.WorldCorners();
    const auto a = toRect.Point(corners[0]), b = toRect.Point(corners[2]);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

}

const RectTransform& ScrollView::Window() const { return Viewport ? *Viewport : *RectTransform::Of(Node().Get()); }

Rect ScrollView::ContentBounds() const { return AsSeenBy(Window(), *Content); }
Rect ScrollView::SeenOf(const RectTransform& rect) const { return AsSeenBy(rect, Window()); }

Vector2 ScrollView::MissingMovement(Vector2 moved) const {
    if (Ends == ScrollEnds::Unrestricted) return {};
    const auto content = ContentBounds();
    const auto& window = Window().Rect();
    // Content that is smaller than the window can't fill it, so it is aligned to one side: to the left, and to the top
    // or the bottom (`HoldsBottom`).
    const auto moveBack = [](float low, float high, float windowLow, float windowHigh, bool alignsHigh) {
        if (high - low <= windowHigh - windowLow) return alignsHigh ? windowHigh - high : windowLow - low;
        if (low > windowLow) return windowLow - low;
        return high < windowHigh ? windowHigh - high : 0;
    };
    const bool alignsTop = !HoldsBottom;
    const auto min = content.Min() + moved, max = content.Max() + moved;
    return {Horizontal ? moveBack(min.x, max.x, window.Min().x, window.Max().x, /*alignsRight=*/false) : 0,
            Vertical ? moveBack(min.y, max.y, window.Min().y, window.Max().y, alignsTop) : 0};
}

void ScrollView::MoveTo(Vector2 position) {
    const auto now = Content->AnchoredPosition();
    Content->SetAnchoredPosition({Horizontal ? position.x : now.x, Vertical ? position.y : now.y});
}

Vector2 ScrollView::NormalizedPosition() const {
    const auto content = ContentBounds();
    const auto& window = Window().Rect();
    const auto position = [](float contentLow, float contentSize, float windowLow, float windowSize,
                             float positionIfAllIsVisible) {
        const float hidden = contentSize - windowSize;
        return hidden <= 0 ? positionIfAllIsVisible : (windowLow - contentLow) / hidden;
    };
    constexpr float Left = 0, Top = 1;
    return {position(content.x, content.width, window.x, window.width, Left),
            position(content.y, content.height, window.y, window.height, Top)};
}

/// Scrolls the content. {0, 0} shows its lower left corner and {1, 1} its upper right corner.
void ScrollView::SetNormalizedPosition(Vector2 position) {
    const auto content = ContentBounds();
    const auto& window = Window().Rect();
    const auto hidden = content.Size() - window.Size();
    const auto wanted = window.Min() - Vector2{std::max(hidden.x, 0.0f), std::max(hidden.y, 0.0f)} * position;
    const auto move = wanted - content.Min();
    // On an axis on which nothing is hidden, the content stays where it is.
    MoveTo(Content->AnchoredPosition() + Vector2{hidden.x > 0 ? move.x : 0, hidden.y > 0 ? move.y : 0});
}

/// Stops the gliding content when the player presses anything inside the view. This is called before the pressed widget
/// gets the event.
void ScrollView::OnGrip(PointerEvent& event) {
    // If the content was fast, the player only wanted to stop it and has hit a button by chance. So remove the button
    // from the event. The same press can still become a drag that scrolls the content.
    if (_velocity.Length() > GlidingSpeed) {
        event.pressed = event.clicked = nullptr;
        event.dragged = Node();
    }
    StopMoving();
}

/// Starts to move the content together with the finger.
void ScrollView::OnBeginDrag(PointerEvent& event) {
    const auto point = LocalPoint(Window(), event.position, event.pressCamera.Get());
    if (!Content || !point) return;
    _isDragging = true;
    _velocity = {};
    _dragPoint = *point;
    _dragStart = Content->AnchoredPosition();
}

/// Moves the content with the finger. Beyond the end, the content moves less than the finger.
void ScrollView::OnDrag(PointerEvent& event) {
    const auto point = LocalPoint(Window(), event.position, event.pressCamera.Get());
    if (!_isDragging || !Content || !point) return;
    const auto wanted = _dragStart + (*point - _dragPoint);
    // `wanted` follows the finger, even past the end of the content. `wayBack` leads from `wanted` to the end, so
    // `position` stops there.
    const auto wayBack = MissingMovement(wanted - Content->AnchoredPosition());
    auto position = wanted + wayBack;
    // Elastic content moves past its end too, but not as far as the finger.
    if (Ends == ScrollEnds::Elastic) {
        const auto size = Window().Size();
        position = position - Vector2{Stretched(wayBack.x, size.x), Stretched(wayBack.y, size.y)};
    }
    MoveTo(position);
}

void ScrollView::OnEndDrag(PointerEvent&) { _isDragging = false; }

void ScrollView::OnScroll(PointerEvent& event) {
    if (!Content) return;
    auto way = event.wheel * -WheelStep;
    // If only horizontal scrolling is possible, the normal mouse wheel scrolls to the side.
    if (Horizontal && !Vertical && way.x == 0) way = {-way.y, 0};
    MoveBy(way);
}

void ScrollView::MoveBy(Vector2 way) {
    const auto moved = Vector2{Horizontal ? way.x : 0, Vertical ? way.y : 0};
    MoveTo(Content->AnchoredPosition() + moved + MissingMovement(moved));
}

void ScrollView::Shift(Vector2 way) {
    MoveTo(Content->AnchoredPosition() + way);
    _dragStart = _dragStart + way;
    _lastPosition = _lastPosition + way;
}

void ScrollView::WhenEnabled() {
    if (HorizontalBar) HorizontalBar->OnValueChanged.Subscribe({this, &ScrollView::FollowBar});
    if (VerticalBar) VerticalBar->OnValueChanged.Subscribe({this, &ScrollView::FollowBar});
    if (Content) _lastPosition = Content->AnchoredPosition();
}

void ScrollView::WhenDisabled() {
    if (HorizontalBar) HorizontalBar->OnValueChanged.Unsubscribe({this, &ScrollView::FollowBar});
    if (VerticalBar) VerticalBar->OnValueChanged.Unsubscribe({this, &ScrollView::FollowBar});
    _isDragging = false;
    _velocity = {};
}

/// Elastic content that is past its end springs back. Other content glides on after a drag and becomes slower.
void ScrollView::Glide(float seconds) {
    const auto wayBackToEnd = MissingMovement({});
    const auto moveAlongAxis = [&](float& coordinate, float& speed, float wayBack) {
        // Ignore rounding errors. Otherwise the content would move back and forth forever.
        constexpr float RoundingError = 1e-3f;
        if (std::abs(wayBack) > RoundingError && Ends == ScrollEnds::Elastic) {
            // After `Elasticity` seconds, 95 percent of the way back are done, because exp(-3) is 0.05. The content
            // becomes slower and slower, so finish the last small distance at once.
            const bool isNear = std::abs(wayBack) < 0.05f;
            coordinate += isNear ? wayBack : wayBack * (1 - std::exp(-3 * seconds / std::max(Elasticity, 1e-3f)));
            speed = 0;
        } else if (Inertia && speed != 0) {
            speed *= std::pow(DecelerationRate, seconds);
            if (std::abs(speed) < SlowestSpeed) speed = 0;
            coordinate += speed * seconds;
        } else {
            speed = 0;
        }
    };
    auto position = Content->AnchoredPosition();
    moveAlongAxis(position.x, _velocity.x, wayBackToEnd.x);
    moveAlongAxis(position.y, _velocity.y, wayBackToEnd.y);
    if (Ends == ScrollEnds::Clamped) position = position + MissingMovement(position - Content->AnchoredPosition());
    MoveTo(position);
}

/// Called in each frame. During a drag, measures the speed of the finger. After a drag, lets the content glide on. Then
/// updates the scroll bars and raises `OnValueChanged` if the content has moved.
void ScrollView::EachFrameLate() {
    const float delta = EngineFrame::Current().UnscaledDeltaTime;
    if (!Content || delta <= 0) return;
    if (_isDragging) {
        // Fingers move unevenly, so use the average speed of about the last 0.1 seconds.
        const auto speed = (Content->AnchoredPosition() - _lastPosition) * (1 / delta);
        _velocity = _velocity + (speed - _velocity) * std::min(delta * 10, 1.0f);
    } else {
        Glide(delta);
    }
    _lastPosition = Content->AnchoredPosition();
    const auto value = NormalizedPosition();
    ShowBars();
    const auto lastValue = std::exchange(_lastValue, value);
    if (value == lastValue) return;
    // A subscriber can destroy the view, so keep it in memory until the end of the function.
    const Ref held(this);
    OnValueChanged.Dispatch(value);
}

Vector2 ScrollView::BarPosition() const {
    auto position = NormalizedPosition();
    if (HorizontalBar) position.x = HorizontalBar->Value();
    if (VerticalBar) position.y = VerticalBar->Value();
    return position;
}

/// Updates the scroll bars. Each changed bar calls `FollowBar`, which scrolls the content if the player has moved the
/// bar. `_isShowingBars` prevents this, because here the bar follows the content.
void ScrollView::ShowBars() {
    if (!HorizontalBar && !VerticalBar) return;
    const auto value = NormalizedPosition();
    const auto content = ContentBounds().Size(), window = Window().Size();
    const auto show = [](const Link<ScrollBar>& bar, float value, float window, float content) {
        if (!bar) return;
        bar->SetSize(content > 0 ? window / content : 1);
        bar->SetValue(value);
    };
    _isShowingBars = true;
    show(HorizontalBar, value.x, window.x, content.x);
    show(VerticalBar, value.y, window.y, content.y);
    _isShowingBars = false;
}

}
