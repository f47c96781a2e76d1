/*
 * Passes drags from one node to another and turns swipes from the screen's edges into navigation.
 * The drag handlers look for a missing receiver once, at the start, and then send it the events.
 * The controller doesn't use these events: it polls the touches and remembers where a swipe began
 * until the finger is lifted.
 */
#include "extras/layout/Swipes.h"

#include <cmath>
#include <utility>

#include "base/Register.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(UUIDragHandler, Component, FIELD(Receiver), FIELD(Direction))
VANTREL_TYPE(UUISwipeDragHandler, UUIDragHandler)
VANTREL_TYPE(SwipeFormController, Component, FIELD(UseVerticalSwipe), FIELD(ResponseSpaceInPercentage))

void UUIDragHandler::WhenStarted() {
    // The search begins at the parent, because this component handles drags itself and would
    // otherwise find its own node.
    if (!Receiver) Receiver = Pointers::FindHandler<IHandlesDrag>(Node()->Parent());
}
void UUISwipeDragHandler::WhenStarted() {
    // This replaces the search of the base class, so without a `UUISwipeController` above,
    // `Receiver` stays null.
    if (const auto swipes = Receiver ? nullptr : Node()->Parent()->GetInParents<UUISwipeController>())
        Receiver = swipes->Node();
}
void UUIDragHandler::OnBeginDrag(PointerEvent& event) {
    Pointers::Send(Receiver, &IHandlesBeginDrag::OnBeginDrag, event);
}
void UUIDragHandler::OnEndDrag(PointerEvent& event) { Pointers::Send(Receiver, &IHandlesEndDrag::OnEndDrag, event); }
void UUIDragHandler::OnDrag(PointerEvent& event) {
    // With `Horizontal`, a movement of (3, -5) is dropped, but (5, 5) passes, because the
    // comparisons are strict.
    const float x = std::abs(event.delta.x), y = std::abs(event.delta.y);
    // Ignore movements that go mostly in another direction.
    if ((Direction == Movements::Horizontal && y > x) || (Direction == Movements::Vertical && x > y)) return;
    Pointers::Send(Receiver, &IHandlesDrag::OnDrag, event);
}

/// Opens the previous screen after a swipe from the left edge. Closes all screens after a swipe from the top edge. The
/// position y = 0 is at the bottom.
void SwipeFormController::EachFrame() {
    // A second finger also abandons the swipe.
    if (Input::TouchCount() != 1) return _start.reset();
    const auto& touch = Input::TouchAt(0);
    const Vector2 size{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    if (touch.phase == TouchPhase::Began) {
        // Both edges use a share of the width: at 4 percent of 1000 x 2000 pixels, a touch counts
        // if x < 40 or y > 1960.
        const float edgeWidth = size.x * static_cast<float>(ResponseSpaceInPercentage) / 100;
        const bool isFromLeft = touch.position.x < edgeWidth;
        _isFromTop = !isFromLeft && UseVerticalSwipe && touch.position.y > size.y - edgeWidth;
        if (isFromLeft || _isFromTop) _start = touch.position;
    } else if (touch.phase == TouchPhase::Ended && _start) {
        const auto movement = touch.position - *std::exchange(_start, {});
        // The finger must move across half of the screen.
        if (_isFromTop && -movement.y > size.y / 2) AppViewModel::Forms()->Close();
        if (!_isFromTop && movement.x > size.x / 2) AppViewModel::Forms()->OpenPrevious();
    } else if (touch.phase == TouchPhase::Cancelled) {
        _start.reset();
    }
}

}
