#include "extras/binding/ScrollBindings.h"

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(UUIScrollToPositionFoldableBinding, UUIScrollToPosition)
VANTREL_TYPE(UUIScrollToPositionDynamicOffsetBinding, UUIScrollToPositionFoldableBinding)
VANTREL_TYPE(UUIScrollToBooleanBinding, BooleanBinding,
    FIELD(TargetCamera), FIELD(TargetElement), FIELD(CallOnNextFrame))
VANTREL_TYPE(UUIScrollToNumericCompareBinding, NumericPropertyCompareBaseBinding,
    FIELD(TargetCamera), FIELD(TargetElement), FIELD(CallOnNextFrame))
VANTREL_TYPE(UUIHorizontalCenterItemBinding, GlidingBinding, FIELD(ScrollView))
VANTREL_TYPE(UUIContextListItemSizeBinding, NumericBinding, FIELD(RectSize), FIELD(ItemsContainer))

void UUIScrollToPositionFoldableBinding::ApplyNewValue(double value) {
    const auto index = static_cast<int32_t>(value);
    if (std::exchange(_shown, index) != index) return UUIScrollToPosition::ApplyNewValue(value);
    // The player has tapped the open child again, which closes it. So scroll back to the position before it was opened.
    _shown = -1;
    ScrollBack();
}

/// Scrolls to `element`. If `element` is null, only corrects the position: if the view shows empty space beyond an end
/// of its content, scrolls back to this end. If `later` is true, waits one frame, so that the layout can place all
/// elements.
static Routine ShowLater(Component& component, Link<UUIDragCamera> view, Link<RectTransform> element, bool later) {
    if (later) co_yield nullptr;
    if (!view) view = component.Node()->GetInParents<UUIDragCamera>(/*alsoInactive=*/true);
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

void UUIHorizontalCenterItemBinding::ApplyNewValue(double value) {
    if (!ScrollView) ScrollView = Node()->GetInParents<vantrel::ScrollView>(/*alsoInactive=*/true);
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

}
