#include "view/binding/toolkit/ScrollBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/layout/Axis.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(GlidingBinding, NumericBinding, nullptr)
VANTREL_TYPE(UUIScrollToPosition, GlidingBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPosition",
    FIELD(DragCamera), FIELD(TriggerProperty), FIELD(MinPosition), FIELD(Offset))
VANTREL_TYPE(UUIScrollToPositionBinding, UUIScrollToPosition,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPositionBinding")
VANTREL_TYPE(UUIScrollToPositionFoldableBinding, UUIScrollToPosition,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPositionFoldableBinding")
VANTREL_TYPE(UUIScrollToPositionDynamicOffsetBinding, UUIScrollToPositionFoldableBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPositionDynamicOffsetBinding")
VANTREL_TYPE(ShowAbovePanelBinding, GlidingBinding, nullptr, FIELD(PanelHeight))
VANTREL_TYPE(UUIScrollToBooleanBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UUIScrollToBooleanBinding",
    FIELD(TargetCamera), FIELD(TargetElement), FIELD(CallOnNextFrame))
VANTREL_TYPE(UUIScrollToNumericCompareBinding, NumericPropertyCompareBaseBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUIScrollToNumericCompareBinding",
    FIELD(TargetCamera), FIELD(TargetElement), FIELD(CallOnNextFrame))
VANTREL_TYPE(UUIDraggableCameraConstrainToBoundsBinding, MultiPropertiesBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUIDraggableCameraConstrainToBoundsBinding",
    FIELD(IsImmediate), FIELD(IsDelayed), FIELD(SetCameraPositionTop))
VANTREL_TYPE(UUIHorizontalCenterItemBinding, GlidingBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIHorizontalCenterItemBinding", FIELD(ScrollView))
VANTREL_TYPE(UUIContextListItemSizeBinding, NumericBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIContextListItemSizeBinding", FIELD(RectSize), FIELD(ItemsContainer))
VANTREL_TYPE(UUIMultiSwipeBinding, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiSwipeBinding",
    FIELD(Controller))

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
    if (!DragCamera) DragCamera = Node()->GetInParents<ScrollView>(true);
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

void UUIScrollToPositionFoldableBinding::ApplyNewValue(double value) {
    const auto index = static_cast<int32_t>(value);
    if (std::exchange(_shown, index) != index) return UUIScrollToPosition::ApplyNewValue(value);
    // The same child was chosen twice in a row, which closes it. So scroll back to the position before the first
    // choice.
    _shown = -1;
    ScrollBack();
}

void ShowAbovePanelBinding::ApplyNewValue(double value) {
    // Long lists use the node for another row while the player scrolls. This row may already be selected.
    if (value == 0 || ContextUpdating() || !IsActive()) return;
    const auto view = Node()->GetInParents<ScrollView>();
    const auto* row = RectTransform::Of(Node().Get());
    const float hiddenHeight = view && row ? view->SeenOf(*row).Min().y + PanelHeight - row->Rect().Min().y : 0;
    if (hiddenHeight > 0) Run(Glide(view, {0, hiddenHeight}, GlideSeconds));
}

/// Scrolls to `element`. If `element` is null, only corrects the position: if the view shows empty space beyond an end
/// of its content, scrolls back to this end. If `later` is true, waits one frame, so that the layout can place all
/// elements.
static Routine ShowLater(Component& component, Link<UUIDragCamera> view, Link<RectTransform> element, bool later) {
    if (later) co_yield nullptr;
    if (!view) view = component.Node()->GetInParents<UUIDragCamera>(true);
    if (!view) co_return;
    if (element)
        view->MoveViewInstantlyTo(*element);
    else
        view->ConstrainToBounds(/*immediate=*/true);
}
void UUIScrollToBooleanBinding::ApplyNewValue(bool newValue) {
    if (newValue && IsActive()) StartRoutine(ShowLater(*this, TargetCamera, TargetElement, CallOnNextFrame));
}
void UUIScrollToNumericCompareBinding::OnCompareResultChange(bool result) {
    if (result && IsActive()) StartRoutine(ShowLater(*this, TargetCamera, TargetElement, CallOnNextFrame));
}

/// With `SetCameraPositionTop`, scrolls to the top. Otherwise scrolls back if the view shows empty space beyond the
/// ends of its content, for example because the content has become shorter.
void UUIDraggableCameraConstrainToBoundsBinding::OnChange() {
    if (SetCameraPositionTop) {
        if (const auto view = Node()->GetInParents<ScrollView>(true)) {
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

void UUIHorizontalCenterItemBinding::ApplyNewValue(double value) {
    if (!ScrollView) ScrollView = Node()->GetInParents<vantrel::ScrollView>(true);
    if (ScrollView && IsActive()) Run(Center(static_cast<int32_t>(value)));
}
/// Scrolls until the item is in the middle. The view shows item 0 immediately. The movement to another item takes
/// `SecondsPerItem` multiplied by its index, because items with a higher index are farther from the beginning.
Routine UUIHorizontalCenterItemBinding::Center(int32_t index) {
    for (int i = 0; i < 2; ++i) co_yield nullptr;  // wait until the layout has placed all items
    const auto& items = *ScrollView->Content->Node();
    const auto* item = index >= 0 && index < items.ChildCount() ? RectTransform::Of(items.Child(index).Get()) : nullptr;
    if (!item) co_return;
    const auto visibleArea = ScrollView->SeenOf(*item);  // in the coordinates of the item
    const float distance = visibleArea.Center().x - item->Rect().Center().x;
    constexpr float SecondsPerItem = 0.05f;
    Run(Glide(ScrollView, {distance, 0}, SecondsPerItem * static_cast<float>(index)));
}

/// Copies the size of the chosen item to the minimum size of this node. `RectSize` decides whether this includes the
/// width, the height or both. This happens in each frame, because the item can grow or shrink.
void UUIContextListItemSizeBinding::EachFrameLate() {
    const auto* item = ItemsContainer && _index >= 0 && _index < ItemsContainer->ChildCount()
                           ? RectTransform::Of(ItemsContainer->Child(_index).Get())
                           : nullptr;
    if (!item) return;
    const auto element = Node()->GetOrAdd<LayoutElement>();
    const auto includes = [this](vantrel::RectSize dimension) { return (RectSize & dimension) == dimension; };
    if (includes(vantrel::RectSize::Width)) element->SetMinSize(HorizontalAxis, item->Width());
    if (includes(vantrel::RectSize::Height)) element->SetMinSize(VerticalAxis, item->Height());
}

void UUIMultiSwipeBinding::WhenCreated() {
    if (!Controller) Controller = Node()->Get<UUIMultiSwipeMoveController>();
    if (Controller) Controller->Swiped.Subscribe({this, &UUIMultiSwipeBinding::HandleSwipe});
}
void UUIMultiSwipeBinding::ApplyNewValue(double value) {
    if (Controller) Controller->SetActiveElement(static_cast<int32_t>(value), true);
}

}
