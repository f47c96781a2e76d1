#include "view/layout/DragCamera.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UUIDragCamera, ScrollView, METHOD(SetCameraPositionTop))

void UUIDragCamera::OnBeginDrag(PointerEvent& event) {
    ScrollView::OnBeginDrag(event);
    DragStarted.Raise();
}
void UUIDragCamera::OnEndDrag(PointerEvent& event) {
    ScrollView::OnEndDrag(event);
    DragFinished.Raise();
}

void UUIDragCamera::ConstrainToBounds(bool immediate) {
    StopMoving();
    // `MoveBy` never leaves empty space beyond the ends of the content. So it removes this space at once, even if it is
    // called with a distance of 0. Without this call, `ScrollView` removes the space slowly.
    if (immediate) MoveBy({});
}

/// Returns how far the content must move so that this rectangle becomes visible.
Vector2 UUIDragCamera::WayTo(const RectTransform& rect) const {
    const auto visibleArea = SeenOf(rect);
    const auto& wanted = rect.Rect();
    // Along one axis, the rectangle reaches from `low` to `high`, and the visible area from `seenLow` to `seenHigh`.
    // Returns the smallest movement that shows the whole rectangle. If it is too large, shows its upper or right end.
    const auto moveIntoView = [](float low, float high, float seenLow, float seenHigh) {
        if (high > seenHigh) return seenHigh - high;
        return low < seenLow ? std::min(seenLow - low, seenHigh - high) : 0;
    };
    return {moveIntoView(wanted.Min().x, wanted.Max().x, visibleArea.Min().x, visibleArea.Max().x),
            moveIntoView(wanted.Min().y, wanted.Max().y, visibleArea.Min().y, visibleArea.Max().y)};
}

}
