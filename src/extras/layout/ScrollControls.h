#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/BaseBinding.h"
#include "view/fx/Tweens.h"

namespace vantrel {

class ContextListBinding;

/// A wheel that the player can turn endlessly. All items have the same size. The item in the middle of the column is
/// selected.
class UUIDiscreteScroll : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag> {
    VANTREL_OBJECT(UUIDiscreteScroll)
    /// The parent of the items. They form a column.
    Link<RectTransform> Container;
    Link<TweenPosition> Tween;
    /// Creates the items.
    Link<ContextListBinding> Binding;
    Notice<int32_t> OnDragFinished;

    void SetIndex(int32_t index);
    int32_t GetCurrentIndex() const noexcept { return _index; }

    void OnBeginDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override;

protected:
    void WhenStarted() override;
    void WhenDisabled() override;
    void WhenDestroyed() override;

private:
    int32_t Count() const { return Container ? Container->Node()->ChildCount() : 0; }
    float Step() const;
    /// Turns the wheel by this many items. For this, moves items from one end of the column to the other end.
    void Turn(int32_t steps);
    void WhenItemsMade();
    void WhenArrived();

    int32_t _index = 0;
    int32_t _steps = 0;   // the number of items that the running animation moves
};

/// Scrolls horizontally by a fixed step when the player taps one of two buttons.
class UUIScrollRectButtonsController : public Component {
    VANTREL_OBJECT(UUIScrollRectButtonsController)
    Link<vantrel::ScrollView> ScrollRect;
    int32_t Step = 100;
    void MoveLeft() { ScrollRect->MoveBy({static_cast<float>(Step), 0}); }
    void MoveRight() { ScrollRect->MoveBy({static_cast<float>(-Step), 0}); }
};

/// Scrolls a view to its beginning each time the node becomes active.
class ScrollRectUpdater : public Component {
    VANTREL_OBJECT(ScrollRectUpdater)
    Link<vantrel::ScrollView> Target;

protected:
    void WhenEnabled() override;
};

}
