#include "view/binding/ScrollBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "engine/widgets/ScrollView.h"
#include "view/layout/DragCamera.h"

namespace vantrel {

VANTREL_TYPE(GlidingBinding, NumericBinding)
VANTREL_TYPE(UUIScrollToPosition, GlidingBinding,
    FIELD(DragCamera), FIELD(TriggerProperty), FIELD(MinPosition), FIELD(Offset))
VANTREL_TYPE(UUIScrollToPositionBinding, UUIScrollToPosition)
VANTREL_TYPE(ShowAbovePanelBinding, GlidingBinding, FIELD(PanelHeight))
VANTREL_TYPE(UUIDraggableCameraConstrainToBoundsBinding, MultiPropertiesBinding,
    FIELD(IsImmediate), FIELD(IsDelayed), FIELD(SetCameraPositionTop))
VANTREL_TYPE(UUIMultiSwipeBinding, NumericBinding, FIELD(Controller))
VANTREL_TYPE(SwipeBinding, BaseBinding, FIELD(Next), FIELD(Previous))
VANTREL_TYPE(ScrollMemoryBinding, NumericBinding)

void GlidingBinding::Run(const Routine& routine) {
    StopRoutine(std::exchange(_running, routine));
    StartRoutine(routine);
}

Routine GlidingBinding::Glide(Link<ScrollView> view, Vector2 way, float seconds) {
    view->StopMoving();
    for (float remainingSeconds = seconds; view && !view->IsDragging();) {
        const float step = std::min(TimeCore::UnscaledDeltaTime(), remainingSeconds);
        view->MoveBy(way * (seconds > 0 ? step / seconds : 1));
        remainingSeconds -= step;
        if (remainingSeconds <= 0) co_return;
        co_yield nullptr;
    }
}

static constexpr float GlideSeconds = 0.25f;

void UUIScrollToPosition::RegisterPaths() {
    NumericBinding::RegisterPaths();
    RegisterNotEmptyPath(TriggerProperty);
}
void UUIScrollToPosition::Bind() {
    NumericBinding::Bind();
    if (!TriggerProperty.Empty()) Follow(TriggerProperty);
    if (!DragCamera) DragCamera = Node()->GetInParents<ScrollView>(/*alsoInactive=*/true);
}
void UUIScrollToPosition::ApplyNewValue(double value) {
    if (value > MinPosition) ScrollTo(static_cast<int32_t>(value));
}

void UUIScrollToPosition::WhenEnabled() {
    NumericBinding::WhenEnabled();
    // Scroll now if this was requested while the node was inactive.
    if (const auto asked = std::exchange(_requestedIndex, {})) ScrollTo(*asked);
}

void UUIScrollToPosition::ScrollTo(int32_t index) {
    if (!IsActive()) _requestedIndex = index;
    if (DragCamera && IsActive()) Run(Scroll(index));
}
void UUIScrollToPosition::ScrollBack() {
    if (_previousPosition && DragCamera && IsActive())
        Run(Glide(DragCamera, *std::exchange(_previousPosition, {}) - DragCamera->Content->AnchoredPosition(),
                  GlideSeconds));
}

/// Scrolls until the item with this index is at the top.
Routine UUIScrollToPosition::Scroll(int32_t index) {
    co_yield nullptr;  // wait until the layout has placed the item
    const auto* item =
        index >= 0 && index < Node()->ChildCount() ? RectTransform::Of(Node()->Child(index).Get()) : nullptr;
    if (!item || !DragCamera) co_return;
    // Remember the old position for `ScrollBack`.
    _previousPosition = DragCamera->Content->AnchoredPosition();
    const auto visibleArea = DragCamera->SeenOf(*item);  // in the coordinates of the item
    Run(Glide(DragCamera, {0, visibleArea.Max().y - item->Rect().Max().y - Offset}, GlideSeconds));
}

void ShowAbovePanelBinding::ApplyNewValue(double value) {
    // Long lists use the node for another row while the player scrolls. This row may already be selected.
    if (value == 0 || ContextUpdating() || !IsActive()) return;
    const auto view = Node()->GetInParents<ScrollView>();
    const auto* row = RectTransform::Of(Node().Get());
    const float hiddenHeight = view && row ? view->SeenOf(*row).Min().y + PanelHeight - row->Rect().Min().y : 0;
    if (hiddenHeight > 0) Run(Glide(view, {0, hiddenHeight}, GlideSeconds));
}

/// With `SetCameraPositionTop`, scrolls to the top. Otherwise scrolls back if the view shows empty space beyond the
/// ends of its content, for example because the content has become shorter.
void UUIDraggableCameraConstrainToBoundsBinding::OnChange() {
    if (SetCameraPositionTop) {
        if (const auto view = Node()->GetInParents<ScrollView>(/*alsoInactive=*/true)) {
            view->StopMoving();
            view->SetNormalizedPosition({0, 1});
        }
        return;
    }
    const auto view = Node()->Get<UUIDragCamera>();
    if (!view) return;
    // With `IsDelayed`, wait one frame, so that the layout can place the new content. Inactive nodes can't wait.
    if (!IsDelayed || !IsActive()) {
        view->ConstrainToBounds(IsImmediate);
    } else {
        StartRoutine(ConstrainLater());
    }
}
Routine UUIDraggableCameraConstrainToBoundsBinding::ConstrainLater() {
    co_yield nullptr;
    if (const auto view = Node()->Get<UUIDragCamera>()) view->ConstrainToBounds(IsImmediate);
}

void UUIMultiSwipeBinding::WhenCreated() {
    if (!Controller) Controller = Node()->Get<UUIMultiSwipeMoveController>();
    if (Controller) Controller->Swiped.Subscribe({this, &UUIMultiSwipeBinding::HandleSwipe});
}
void UUIMultiSwipeBinding::ApplyNewValue(double value) {
    if (Controller) Controller->SetActiveElement(static_cast<int32_t>(value), true);
}

void SwipeBinding::RegisterPaths() {
    RegisterPath(Next);
    RegisterPath(Previous);
}

void SwipeBinding::WhenCreated() {
    BaseBinding::WhenCreated();
    Node()->GetOrAdd<UUISwipeController>()->Swiped.Subscribe({this, &SwipeBinding::OnSwiped});
}

void SwipeBinding::OnSwiped(SwipeDirections direction) {
    if (const auto command = FindCommand(direction == SwipeDirections::Left ? Next : Previous)) command.Execute({});
}

/// Stores the scroll position of the old page and restores the position that the new page had when it was last shown.
void ScrollMemoryBinding::ApplyNewValue(double value) {
    const auto view = Node()->Get<ScrollView>();
    if (!view || !view->Content) return;
    if (_shownPage >= 0) _scrollPositions[_shownPage] = view->Content->AnchoredPosition();
    _shownPage = static_cast<int32_t>(value);
    // Wait until the layout has computed the size of the new content.
    CallLater(0, [this, page = _shownPage] {
        const auto view = Node()->Get<ScrollView>();
        if (page == _shownPage && view && view->Content) view->Content->SetAnchoredPosition(_scrollPositions[page]);
    });
}

}
