#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/layout/DragCamera.h"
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

/// The player can swipe from one page to the next. This binding keeps the index of the visible page and a property
/// equal.
class UUIMultiSwipeBinding : public NumericBinding {
    VANTREL_OBJECT(UUIMultiSwipeBinding)
    Link<UUIMultiSwipeMoveController> Controller;

protected:
    void WhenCreated() override;
    void ApplyNewValue(double value) override;

private:
    void HandleSwipe(SwipeDirections) { SetNumericValue(Controller->SelectedItem()); }
};

// The game doesn't use the classes below.

/// Like `UUIScrollToPosition`, but scrolls back to the previous position if the same child is chosen again.
class UUIScrollToPositionFoldableBinding : public UUIScrollToPosition {
    VANTREL_OBJECT(UUIScrollToPositionFoldableBinding)
protected:
    void ApplyNewValue(double value) override;

private:
    int32_t _shown = -1;
};
class UUIScrollToPositionDynamicOffsetBinding : public UUIScrollToPositionFoldableBinding {
    VANTREL_OBJECT(UUIScrollToPositionDynamicOffsetBinding)
};

/// When the condition becomes true, scrolls to `TargetElement`. If `TargetElement` is null, only corrects the position:
/// if the view shows empty space beyond an end of its content, it scrolls back to this end.
class UUIScrollToBooleanBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIScrollToBooleanBinding)
    Link<UUIDragCamera> TargetCamera;
    Link<RectTransform> TargetElement;
    /// If true, waits until the layout has placed all elements.
    bool CallOnNextFrame = true;

protected:
    void ApplyNewValue(bool newValue) override;
};
class UUIScrollToNumericCompareBinding : public NumericPropertyCompareBaseBinding {
    VANTREL_OBJECT(UUIScrollToNumericCompareBinding)
    Link<UUIDragCamera> TargetCamera;
    Link<RectTransform> TargetElement;
    bool CallOnNextFrame = true;

protected:
    void OnCompareResultChange(bool result) override;
};

/// Scrolls horizontally until the chosen item is in the middle. The bound property contains the index of the item.
class UUIHorizontalCenterItemBinding : public GlidingBinding {
    VANTREL_OBJECT(UUIHorizontalCenterItemBinding)
    Link<vantrel::ScrollView> ScrollView;

protected:
    void ApplyNewValue(double value) override;

private:
    Routine Center(int32_t index);
};

VANTREL_FLAGS(RectSize, int32_t, Width = 1, Height = 2, Both = 3)

/// Makes its node at least as large as the chosen item of a container. For example, a window can grow with the selected
/// page. The bound property contains the index of the item.
class UUIContextListItemSizeBinding : public NumericBinding {
    VANTREL_OBJECT(UUIContextListItemSizeBinding)
    vantrel::RectSize RectSize = vantrel::RectSize::Both;
    Link<SceneNode> ItemsContainer;

protected:
    void ApplyNewValue(double value) override { _index = static_cast<int32_t>(value); }
    void EachFrameLate() override;

private:
    int32_t _index = -1;
};

}
