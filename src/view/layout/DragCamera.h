#pragma once

#include "engine/widgets/ScrollView.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// A vertical scroll view that can also scroll to an element on its own.
class UUIDragCamera : public ScrollView {
    VANTREL_OBJECT(UUIDragCamera)
    Notice<> DragStarted, DragFinished;

    UUIDragCamera() { Horizontal = false; }

    /// Scrolls back if the view shows empty space beyond the ends of the content. If `immediate` is false, the view
    /// springs back slowly.
    void ConstrainToBounds(bool immediate);
    /// Scrolls as little as possible to make the whole element visible.
    void MoveViewInstantlyTo(const RectTransform& rect) { MoveBy(WayTo(rect)); }
    void SetCameraPositionTop() { SetNormalizedPosition({0, 1}); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

private:
    Vector2 WayTo(const RectTransform& rect) const;
};

}
