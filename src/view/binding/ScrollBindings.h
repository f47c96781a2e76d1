#pragma once

#include <unordered_map>

#include "engine/widgets/ScrollView.h"
#include "view/binding/NumericBindings.h"
#include "view/layout/Swipes.h"

namespace vantrel {

/// The base class of bindings that move a scroll view.
class GlidingBinding : public NumericBinding {
    VANTREL_OBJECT(GlidingBinding)
protected:
    /// Starts a movement. If another movement is still running, stops it first.
    void Run(const Routine& routine);
    /// Scrolls by the distance `way` within `seconds`. Stops if the player begins to drag the view.
    static Routine Glide(Link<ScrollView> view, Vector2 way, float seconds);

private:
    Routine _running;
};

/// Scrolls until the chosen child of its node is at the top. The bound property contains the index of the child.
class UUIScrollToPosition : public GlidingBinding {
    VANTREL_OBJECT(UUIScrollToPosition)
    /// The view to scroll. If null, the binding uses the scroll view of its own node or of the nearest parent that has
    /// one.
    Link<ScrollView> DragCamera;
    /// When this property changes, the binding scrolls again.
    BindingPath TriggerProperty;
    /// The binding scrolls only if the index of the child is greater than this. For example, with 0 it doesn't scroll
    /// to the first child.
    int32_t MinPosition = -1;
    float Offset = 0;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void ApplyNewValue(double value) override;
    void WhenEnabled() override;
    void ScrollTo(int32_t index);
    void ScrollBack();

private:
    Routine Scroll(int32_t index);

    std::optional<int32_t> _requestedIndex;  // the index to scroll to when the node becomes active
    std::optional<Vector2> _previousPosition;
};
class UUIScrollToPositionBinding : public UUIScrollToPosition {
    VANTREL_OBJECT(UUIScrollToPositionBinding)
};

/// When the property becomes true, scrolls until the node is above a panel at the lower edge of the view. Use this for
/// the rows of a list if such a panel opens when the player selects a row.
class ShowAbovePanelBinding : public GlidingBinding {
    VANTREL_OBJECT(ShowAbovePanelBinding)
    float PanelHeight = 0;

protected:
    void ApplyNewValue(double value) override;
};

/// Corrects the position of a scroll view when one of the properties changes. If the view shows empty space beyond the
/// end of its content, it scrolls back to the end. If `SetCameraPositionTop` is true, it always scrolls to the top.
class UUIDraggableCameraConstrainToBoundsBinding : public MultiPropertiesBinding {
    VANTREL_OBJECT(UUIDraggableCameraConstrainToBoundsBinding)
    bool IsImmediate = true;
    bool IsDelayed = true;
    bool SetCameraPositionTop = false;

protected:
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override;

private:
    Routine ConstrainLater();
};

/// Keeps a property and the index of the visible page equal. The player can swipe from one page to the next.
class UUIMultiSwipeBinding : public NumericBinding {
    VANTREL_OBJECT(UUIMultiSwipeBinding)
    Link<UUIMultiSwipeMoveController> Controller;

protected:
    void WhenCreated() override;
    void ApplyNewValue(double value) override;

private:
    void HandleSwipe(SwipeDirections) { SetNumericValue(Controller->SelectedItem()); }
};

/// Calls a method of the context when the player swipes left or right.
///
///     SwipeBinding: {Next: OnNextRoom, Previous: OnPreviousRoom}
class SwipeBinding : public BaseBinding {
    VANTREL_OBJECT(SwipeBinding)
    /// A swipe to the left calls `Next`. A swipe to the right calls `Previous`.
    BindingPath Next, Previous;

protected:
    void RegisterPaths() override;
    void WhenCreated() override;

private:
    void OnSwiped(SwipeDirections direction);
};

/// Remembers a scroll position for each value of the property, for example for each tab. Use this binding if the tabs
/// share one `ScrollView`.
class ScrollMemoryBinding : public NumericBinding {
    VANTREL_OBJECT(ScrollMemoryBinding)
protected:
    void ApplyNewValue(double value) override;

private:
    std::unordered_map<int32_t, Vector2> _scrollPositions;
    int32_t _shownPage = -1;
};

}
