#include "view/binding/toolkit/ScrollBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(UUIScrollToPosition, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPosition",
    FIELD(DragCamera), FIELD(TriggerProperty), FIELD(MinPosition), FIELD(Offset))
VANTREL_TYPE(UUIScrollToPositionBinding, UUIScrollToPosition,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPositionBinding")
VANTREL_TYPE(UUIScrollToPositionFoldableBinding, UUIScrollToPosition,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPositionFoldableBinding")
VANTREL_TYPE(UUIScrollToPositionDynamicOffsetBinding, UUIScrollToPositionFoldableBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIScrollToPositionDynamicOffsetBinding")
VANTREL_TYPE(UUIScrollToBooleanBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UUIScrollToBooleanBinding",
    FIELD(TargetCamera), FIELD(TargetElement), FIELD(CallOnNextFrame))
VANTREL_TYPE(UUIScrollToNumericCompareBinding, NumericPropertyCompareBaseBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUIScrollToNumericCompareBinding",
    FIELD(TargetCamera), FIELD(TargetElement), FIELD(CallOnNextFrame))
VANTREL_TYPE(UUIDraggableCameraConstrainToBoundsBinding, MultiPropertiesBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUIDraggableCameraConstrainToBoundsBinding",
    FIELD(IsImmediate), FIELD(IsDelayed), FIELD(SetCameraPositionTop))
VANTREL_TYPE(UUIHorizontalCenterItemBinding, NumericBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIHorizontalCenterItemBinding", FIELD(ScrollView))
VANTREL_TYPE(UUIContextListItemSizeBinding, NumericBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIContextListItemSizeBinding", FIELD(RectSize), FIELD(ItemsContainer))
VANTREL_TYPE(UUIMultiSwipeBinding, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiSwipeBinding",
    FIELD(Controller))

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
    if (const auto asked = std::exchange(_asked, {})) ScrollTo(*asked);
}

void UUIScrollToPosition::ScrollTo(int32_t index) {
    if (!IsActive()) _asked = index;
    if (!DragCamera || !IsActive()) return;
    StopRoutine(_scrolling);
    StartRoutine(Routine(_scrolling = Scroll(index)));
}
void UUIScrollToPosition::ScrollBack() {
    if (!_before || !DragCamera || !IsActive()) return;
    StopRoutine(_scrolling);
    StartRoutine(Routine(_scrolling = Glide(*std::exchange(_before, {}) - DragCamera->Content->AnchoredPosition())));
}

Routine UUIScrollToPosition::Scroll(int32_t index) {
    co_yield nullptr;  // until it has its place
    const auto* item =
        index >= 0 && index < Node()->ChildCount() ? RectTransform::Of(Node()->Child(index).Get()) : nullptr;
    if (!item || !DragCamera) co_return;
    _before = DragCamera->Content->AnchoredPosition();
    co_yield StartRoutine(Glide({0, DragCamera->SeenOf(*item).Max().y - item->Rect().Max().y - Offset}));
}

Routine UUIScrollToPosition::Glide(Vector2 way) {
    constexpr float seconds = 0.25f;
    DragCamera->StopMoving();
    for (float time = 0; time < seconds && DragCamera && !DragCamera->IsDragging();) {
        const float step = std::min(TimeCore::UnscaledDeltaTime(), seconds - time);
        DragCamera->MoveBy(way * (step / seconds));
        time += step;
        co_yield nullptr;
    }
}

void UUIScrollToPositionFoldableBinding::ApplyNewValue(double value) {
    const auto index = static_cast<int32_t>(value);
    if (std::exchange(_shown, index) != index) return UUIScrollToPosition::ApplyNewValue(value);
    _shown = -1;
    ScrollBack();
}

/// On a component of its own so that it ends with it.
static Routine ShowLater(Component& component, Link<UUIDragCamera> view, Link<RectTransform> element, bool later) {
    if (later) co_yield nullptr;
    if (!view) view = component.Node()->GetInParents<UUIDragCamera>(true);
    if (!view) co_return;
    if (element)
        view->MoveViewInstantlyTo(*element);
    else
        view->ConstrainToBounds(true);
}
void UUIScrollToBooleanBinding::ApplyNewValue(bool newValue) {
    if (newValue && IsActive()) StartRoutine(ShowLater(*this, TargetCamera, TargetElement, CallOnNextFrame));
}
void UUIScrollToNumericCompareBinding::OnCompareResultChange(bool result) {
    if (result && IsActive()) StartRoutine(ShowLater(*this, TargetCamera, TargetElement, CallOnNextFrame));
}

void UUIDraggableCameraConstrainToBoundsBinding::OnChange() {
    if (SetCameraPositionTop) {
        if (const auto view = Node()->Get<ScrollView>()) {
            view->StopMoving();
            view->SetNormalizedPosition({0, 1});
        }
        return;
    }
    const auto view = Node()->Get<UUIDragCamera>();
    if (!view) return;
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
    if (!ScrollView || !IsActive()) return;
    StopRoutine(_centering);
    StartRoutine(Routine(_centering = Center(static_cast<int32_t>(value))));
}
Routine UUIHorizontalCenterItemBinding::Center(int32_t index) {
    for (int i = 0; i < 2; ++i) co_yield nullptr;  // until all items have their places
    const auto& items = *ScrollView->Content->Node();
    const auto* item = index >= 0 && index < items.ChildCount() ? RectTransform::Of(items.Child(index).Get()) : nullptr;
    if (!item) co_return;
    ScrollView->StopMoving();
    ScrollView->MoveBy({ScrollView->SeenOf(*item).Center().x - item->Rect().Center().x, 0});
}

void UUIContextListItemSizeBinding::EachFrameLate() {
    const auto* item = ItemsContainer && _index >= 0 && _index < ItemsContainer->ChildCount()
                           ? RectTransform::Of(ItemsContainer->Child(_index).Get())
                           : nullptr;
    if (!item) return;
    const auto element = Node()->GetOrAdd<LayoutElement>();
    const auto has = [this](vantrel::RectSize part) { return (RectSize & part) == part; };
    if (has(vantrel::RectSize::Width)) element->SetMinSize(0, item->Width());
    if (has(vantrel::RectSize::Height)) element->SetMinSize(1, item->Height());
}

void UUIMultiSwipeBinding::WhenCreated() {
    if (!Controller) Controller = Node()->Get<UUIMultiSwipeMoveController>();
    if (Controller) Controller->Swiped.Subscribe({this, &UUIMultiSwipeBinding::HandleSwipe});
}
void UUIMultiSwipeBinding::ApplyNewValue(double value) {
    if (Controller) Controller->SetActiveElement(static_cast<int32_t>(value), true);
}

}
