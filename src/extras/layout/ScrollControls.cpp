#include "extras/layout/ScrollControls.h"

#include "base/Number.h"
#include "base/Register.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/LayoutGroup.h"
#include "view/binding/ContextListBinding.h"

namespace vantrel {

VANTREL_TYPE(UUIDiscreteScroll, Component, FIELD(Container), FIELD(Tween), FIELD(Binding))
VANTREL_TYPE(UUIScrollRectButtonsController, Component,
    FIELD(ScrollRect), FIELD(Step), METHOD(MoveLeft), METHOD(MoveRight))
VANTREL_TYPE(ScrollRectUpdater, Component, FIELD(Target))

/// Subscribes to changes of the items. Also subscribes to the end of the animation that moves the wheel to the nearest
/// item.
void UUIDiscreteScroll::WhenStarted() {
    if (Binding) Binding->Views().Updated.Subscribe({this, &UUIDiscreteScroll::WhenItemsMade});
    if (Tween) {
        // By default, a tweener removes its subscribers when its node is deactivated. The wheel subscribes only once,
        // so prevent this.
        Tween->ResetOnDisable = false;
        Tween->AddOnFinished({this, &UUIDiscreteScroll::WhenArrived}, /*oneShot=*/false);
    }
    WhenItemsMade();
}
void UUIDiscreteScroll::WhenDisabled() {
    if (!Tween || !Tween->Running()) return;
    Tween->Stop();
    WhenArrived();  // finish the movement at once
}
void UUIDiscreteScroll::WhenDestroyed() {
    if (Binding) Binding->Views().Updated.Unsubscribe({this, &UUIDiscreteScroll::WhenItemsMade});
}

/// Returns the distance from one item to the next.
float UUIDiscreteScroll::Step() const {
    const auto group = Container->Node()->Get<LinearLayoutGroup>();
    return (Container->Height() + (group ? group->Spacing() : 0)) / static_cast<float>(Count());
}

void UUIDiscreteScroll::Turn(int32_t steps) {
    const auto& node = *Container->Node();
    for (; steps > 0; --steps) node.Child(0)->SetLastSibling();
    for (; steps < 0; ++steps) node.Child(Count() - 1)->SetFirstSibling();
}

/// Called when the list has created its items again. The first item is then at the top of the column. So this function
/// turns the wheel until the selected item is in the middle again.
void UUIDiscreteScroll::WhenItemsMade() {
    if (Count() == 0) return;
    _index = FloorModulo(_index, Count());
    // Bring the selected item to the middle of the column.
    Turn(_index - Count() / 2);
}

/// Scrolls to the item with this index. An index after the last item counts on from the first one: in a list of 5
/// items, index 5 is the first item.
void UUIDiscreteScroll::SetIndex(int32_t index) {
    if (Count() == 0) {
        // Remember the index until the list has items.
        _index = std::max(index, 0);
        return;
    }
    const int32_t newIndex = FloorModulo(index, Count()), oldIndex = _index;
    _index = newIndex;
    // The old item is in the middle, so turn the wheel by the difference.
    Turn(newIndex - oldIndex);
}

void UUIDiscreteScroll::OnDrag(PointerEvent& event) {
    if (Count() == 0 || (Tween && Tween->Running())) return;
    const auto* canvas = Canvas::Of(Node().Get());
    // The column moves in units of the canvas, not in pixels.
    const float scale = canvas ? canvas->Root().ScaleFactor() : 1;
    Container->SetLocalPosition(Container->LocalPosition() + Vector3{0, event.delta.y / scale, 0});
}

void UUIDiscreteScroll::OnEndDrag(PointerEvent&) {
    if (Count() == 0 || (Tween && Tween->Running())) return;
    const auto from = Container->LocalPosition();
    // Move to the nearest item.
    _steps = static_cast<int32_t>(std::nearbyint(from.y / Step()));
    if (Tween && Tween->IsActive()) return Tween->Play(from, {0, Step() * static_cast<float>(_steps), 0});
    WhenArrived();
}

/// Called when the column has moved to the nearest item. Moves the column back and moves its first or last items to the
/// other end instead. The player sees no change, and there are always items above and below the middle.
void UUIDiscreteScroll::WhenArrived() {
    Container->SetLocalPosition({});
    SetIndex(_index + std::exchange(_steps, 0));
    OnDragFinished.Raise(_index);
}

void ScrollRectUpdater::WhenEnabled() {
    if (!Target) Target = Node()->Get<vantrel::ScrollView>();
    if (Target && Target->Content) Target->Content->SetAnchoredPosition({});
}

}
