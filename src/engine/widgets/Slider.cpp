#include "engine/widgets/Slider.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/input/Pointers.h"
#include "engine/input/ScreenPoint.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(HandleWidget, Selectable, FIELD(HandleRect), FIELD(Direction))
VANTREL_TYPE(Slider, HandleWidget,
    FIELD(FillRect),
    FIELD(OnValueChanged),
    FIELD(_minValue, "MinValue"),
    FIELD(_maxValue, "MaxValue"),
    FIELD(_wholeNumbers, "WholeNumbers"),
    FIELD(_value, "Value"))
VANTREL_TYPE(ScrollBar, HandleWidget,
    FIELD(Steps),
    FIELD(OnValueChanged),
    FIELD(_value, "Value"),
    FIELD(_size, "Size"))

void HandleWidget::Anchor(const Link<RectTransform>& rect, float from, float to) const {
    if (!rect) return;
    // If the widget is reversed, 0 is on the right or at the top.
    if (IsReversed()) std::tie(from, to) = std::pair(1 - to, 1 - from);
    auto min = rect->AnchorMin(), max = rect->AnchorMax();
    AlongAxis(min, Axis()) = from;
    AlongAxis(max, Axis()) = to;
    rect->SetAnchorMin(min);
    rect->SetAnchorMax(max);
}

/// Called when the player presses the widget. If the finger is on the handle, the handle stays where it is until the
/// finger moves. If the finger is on another part of the bar, the middle of the handle jumps to the finger.
void HandleWidget::OnPointerDown(PointerEvent& event) {
    _waitsForDrag = false;
    if (!CanBeUsed()) return;
    Selectable::OnPointerDown(event);
    // `_grip` is the distance between the finger and the middle of the handle. It stays the same during a drag.
    _grip = 0;
    _slip = {};
    const auto point = HandleRect ? LocalPoint(*HandleRect, event.position, event.pressCamera.Get()) : std::nullopt;
    if (point && HandleRect->Rect().Contains(*point)) {
        _grip = AlongAxis(*point - HandleRect->Rect().Center(), Axis());
        return;
    }
    // If the widget is inside a scroll view, the player may have touched it only to scroll. So don't move the handle
    // yet. It moves when the finger drags it along the bar, or when the finger is lifted without a drag.
    _waitsForDrag = static_cast<bool>(Pointers::FindHandler<IHandlesDrag>(Node()->Parent()));
    if (!_waitsForDrag) MoveHandleTo(event);
}

void HandleWidget::OnPointerClick(PointerEvent& event) {
    // `OnPointerDown` didn't move the handle, because the player could have wanted to scroll. The player has only
    // tapped, so move the handle to the finger now.
    if (_waitsForDrag && !event.dragging && CanBeUsed()) MoveHandleTo(event);
}

void HandleWidget::OnBeginDrag(PointerEvent& event) {
    const auto way = event.position - event.pressPosition;
    const float wayAlongBar = std::abs(AlongAxis(way, Axis())), wayAcrossBar = std::abs(AlongAxis(way, 1 - Axis()));
    // The player can drag along the bar to move the handle, or at a right angle to the bar to scroll the page. Choose
    // the direction in which the finger has moved further. A player who has touched the handle itself probably wants to
    // move it, so then scrolling needs twice the distance.
    const float scrollingRatio = _waitsForDrag ? 1 : 2;
    if (wayAcrossBar > scrollingRatio * wayAlongBar) Pointers::PassDragToParent(event);
    // The handle hasn't moved yet, but the finger has. Ignore this distance, or the handle would jump to the finger. A
    // quick finger can already be far away, so ignore at most the distance of a slip.
    if (!_waitsForDrag) _slip = way * std::min(1.0f, Pointers::Slip() / way.Length());
}

void HandleWidget::OnDrag(PointerEvent& event) {
    if (CanBeUsed()) MoveHandleTo(event);
}

/// Moves the handle to the finger. `_grip` and `_slip` stay the same during a drag.
void HandleWidget::MoveHandleTo(const PointerEvent& event) {
    const auto* bar = HandleRect ? HandleRect->ParentRect() : RectTransform::Of(Node().Get());
    const auto point = bar ? LocalPoint(*bar, event.position - _slip, event.pressCamera.Get()) : std::nullopt;
    if (!point) return;
    const float length = AlongAxis(bar->Size(), Axis()), handle = HandlePart() * length;
    // If the handle fills the whole bar, it can't move.
    if (length - handle <= 0) return;
    // The start of the handle can be anywhere between 0 and `length - handle`.
    const float handleStart = AlongAxis(*point - bar->Rect().Min(), Axis()) - _grip - handle / 2;
    const float position = std::clamp(handleStart / (length - handle), 0.0f, 1.0f);
    SetPart(IsReversed() ? 1 - position : position);
}

void HandleWidget::OnMove(MoveEvent& event) {
    const float way = AlongAxis(event.direction, Axis());
    if (way != 0 && CanBeUsed()) Step((way > 0) != IsReversed() ? 1 : -1);
}

void Slider::SetMinValue(float value) {
    _minValue = value;
    Set(_value, /*raisesEvent=*/true);
    Show();
}

void Slider::SetMaxValue(float value) {
    _maxValue = value;
    Set(_value, /*raisesEvent=*/true);
    Show();
}

void Slider::SetWholeNumbers(bool whole) {
    _wholeNumbers = whole;
    Set(_value, /*raisesEvent=*/true);
}

/// Limits the value to the allowed range, rounds it if only whole numbers are allowed, and moves the handle.
void Slider::Set(float value, bool raisesEvent) {
    value = _maxValue > _minValue ? std::clamp(value, _minValue, _maxValue) : _minValue;
    if (_wholeNumbers) value = std::nearbyint(value);
    if (value == _value) return;
    // A subscriber can destroy the slider, so keep it in memory until the end of the function.
    const Ref held(this);
    _value = value;
    Show();
    if (raisesEvent) OnValueChanged.Dispatch(value);
}

float Slider::Part() const {
    return _maxValue > _minValue ? std::clamp((_value - _minValue) / (_maxValue - _minValue), 0.0f, 1.0f) : 0;
}

void Slider::SetPart(float part) { Set(_minValue + (_maxValue - _minValue) * part, /*raisesEvent=*/true); }

void Slider::Step(int32_t direction) {
    // An arrow key changes the value by 1, or by a tenth of the range if fractions are allowed.
    const float step = _wholeNumbers ? 1 : (_maxValue - _minValue) * 0.1f;
    Set(_value + step * static_cast<float>(direction), /*raisesEvent=*/true);
}

void Slider::Show() const {
    Anchor(HandleRect, Part(), Part());
    Anchor(FillRect, 0, Part());
}

void Slider::Refresh() {
    HandleWidget::Refresh();
    Set(_value, /*raisesEvent=*/false);
    Show();
}

void ScrollBar::SetSize(float size) {
    size = std::clamp(size, 0.0f, 1.0f);
    if (size == _size) return;
    _size = size;
    Show();
}

/// Limits the value to the allowed range, rounds it to the nearest step if there are steps, and moves the handle.
void ScrollBar::Set(float value, bool raisesEvent) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (Steps > 1) value = std::nearbyint(value * static_cast<float>(Steps - 1)) / static_cast<float>(Steps - 1);
    if (value == _value) return;
    // A subscriber can destroy the scroll bar, so keep it in memory until the end of the function.
    const Ref held(this);
    _value = value;
    Show();
    if (raisesEvent) OnValueChanged.Dispatch(value);
}

void ScrollBar::Step(int32_t direction) {
    const float step = Steps > 1 ? 1 / static_cast<float>(Steps - 1) : 0.1f;
    Set(_value + step * static_cast<float>(direction), /*raisesEvent=*/true);
}

void ScrollBar::Show() const {
    const float from = _value * (1 - _size);
    Anchor(HandleRect, from, from + _size);
}

void ScrollBar::Refresh() {
    HandleWidget::Refresh();
    Show();
}

}
