#include "view/layout/Swipes.h"

#include <cmath>
#include <utility>

#include "base/Register.h"
#include "engine/graphics/Canvas.h"

namespace vantrel {

VANTREL_TYPE(UUISwipeController, Component, FIELD(Movement), FIELD(MinDistanceForSwipe))
VANTREL_TYPE(UUISwipeMoveController, UUISwipeController, FIELD(Container), FIELD(Tweener))
VANTREL_TYPE(UUIMultiSwipeMoveController, UUISwipeMoveController,
    FIELD(LayoutTransform), FIELD(SwipeDistanceFactor))

float UUISwipeController::DeltaOf(const PointerEvent& event, bool isHorizontal) const {
    const auto* canvas = Canvas::Of(Node().Get());
    const float scale = canvas ? canvas->Root().ScaleFactor() : 1;
    return (isHorizontal ? event.delta.x : event.delta.y) / scale;
}
SwipeDirections UUISwipeController::Direction() const noexcept {
    if (Movement == Movements::Horizontal) return _distance > 0 ? SwipeDirections::Right : SwipeDirections::Left;
    return _distance > 0 ? SwipeDirections::Up : SwipeDirections::Down;
}
void UUISwipeController::OnDrag(PointerEvent& event) {
    _distance += DeltaOf(event);
    // Also measure the movement in the other direction, for example up and down during a horizontal swipe. If it is
    // larger, `OnEndDrag` doesn't count the movement as a swipe.
    _across += std::abs(DeltaOf(event, Movement != Movements::Horizontal));
}
void UUISwipeController::OnEndDrag(PointerEvent&) {
    if (std::abs(_distance) > std::max(GetMinDistanceForSwipe(), _across))
        OnSwiped(Direction());
    else
        OnNotSwiped();
}

void UUISwipeMoveController::OnBeginDrag(PointerEvent& event) {
    UUISwipeController::OnBeginDrag(event);
    _isDragged = true;
    if (Tweener) Tweener->Stop();  // the player has caught the moving content
}
void UUISwipeMoveController::OnEndDrag(PointerEvent& event) {
    _isDragged = false;
    UUISwipeController::OnEndDrag(event);
}
void UUISwipeMoveController::WhenDisabled() {
    if (std::exchange(_isDragged, false)) UpdatePosition(/*immediately=*/true);
}
bool UUISwipeMoveController::IsMoving() const {
    // The destination can change during a movement, for example when the selected page moves. The movement would then
    // end at the wrong place, so it no longer counts. `Place` then moves the node to the new destination at once.
    return (_isDragged || (Tweener && Tweener->Running())) && _destination == DestinationPosition();
}
void UUISwipeMoveController::OnDrag(PointerEvent& event) {
    UUISwipeController::OnDrag(event);
    if (!Container || Movement == Movements::Any) return;
    const float distance = DeltaOf(event);
    Container->SetLocalPosition(Container->LocalPosition() + (Movement == Movements::Horizontal
                                                                  ? Vector3{distance, 0, 0}
                                                                  : Vector3{0, distance, 0}));
}
/// Moves `Container` to its `DestinationPosition`, for example so that the selected page is visible. `Tweener` animates
/// the movement, unless `immediately` is true.
void UUISwipeMoveController::UpdatePosition(bool immediately) {
    if (!Container) return;
    const auto from = Container->LocalPosition(), to = DestinationPosition();
    _destination = to;
    if (from == to) return;
    if (!immediately && Tweener && Tweener->IsActive()) return Tweener->Play(from, to);
    if (Tweener) Tweener->Stop();
    Container->SetLocalPosition(to);
}

List<Link<SceneNode>> UUIMultiSwipeMoveController::Pages() const {
    auto pages = List<Link<SceneNode>>::New();
    for (int32_t i = 0; LayoutTransform && i < LayoutTransform->ChildCount(); ++i)
        if (const auto page = LayoutTransform->Child(i); page->IsActiveSelf()) pages.Add(page);
    return pages;
}
int32_t UUIMultiSwipeMoveController::ItemsCount() const { return Pages().Count(); }
const RectTransform* UUIMultiSwipeMoveController::Page() const {
    const auto pages = Pages();
    return pages.Count() > 0 ? RectTransform::Of(pages[SelectedItem()].Get()) : nullptr;
}
Vector3 UUIMultiSwipeMoveController::DestinationPosition() const {
    const auto* page = Page();
    return page ? Vector3{-page->LocalPosition().x, 0, 0} : Vector3();
}
float UUIMultiSwipeMoveController::GetMinDistanceForSwipe() const {
    const auto* page = Page();
    return page ? page->Width() * SwipeDistanceFactor : MinDistanceForSwipe;
}
void UUIMultiSwipeMoveController::SetActiveElement(int32_t index, bool immediately) {
    const bool wasShown = index == SelectedItem();
    _selected = index;
    if (!wasShown) UpdatePosition(immediately);
}
/// Selects the next page after a swipe to the left and the previous one after a swipe to the right.
void UUIMultiSwipeMoveController::OnSwiped(SwipeDirections direction) {
    // Pages may have been removed. `SelectedItem` limits the index to the existing pages.
    _selected = SelectedItem();
    if (direction == SwipeDirections::Left) ++_selected;
    if (direction == SwipeDirections::Right) --_selected;
    // If there is no next or previous page, stay on this page.
    _selected = SelectedItem();
    UpdatePosition(/*immediately=*/false);
    UUISwipeMoveController::OnSwiped(direction);
}

}
