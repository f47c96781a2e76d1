#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/layout/RectTransform.h"
#include "view/layout/Swipes.h"

namespace vantrel {

/// Passes drags of its node to `Receiver`. If that is null, passes them to the nearest node above that accepts drags.
class UUIDragHandler : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag> {
    VANTREL_OBJECT(UUIDragHandler)
    Link<SceneNode> Receiver;
    /// If this is `Horizontal` or `Vertical`, movements that go mostly in the other direction aren't passed on.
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

/// Opens the previous screen when the player swipes from the left edge. If `UseVerticalSwipe` is true, closes all
/// screens when the player swipes down from the top edge.
class SwipeFormController : public Component {
    VANTREL_OBJECT(SwipeFormController)
    bool UseVerticalSwipe = false;
    int32_t ResponseSpaceInPercentage = 4;

protected:
    void EachFrame() override;

private:
    std::optional<Vector2> _start;  // the start of a touch that began at an edge; otherwise null
    bool _isFromTop = false;
};

}
