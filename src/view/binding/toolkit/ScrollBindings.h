#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/layout/DragCamera.h"
#include "view/layout/Swipes.h"

namespace vantrel {

/// Base of those that move a scroll view: one way at a time.
class GlidingBinding : public NumericBinding {
    VANTREL_OBJECT(GlidingBinding)
protected:
    /// In place of what is under way.
    void Run(const Routine& routine);
    /// Ends when the player takes it.
    static Routine Glide(Link<ScrollView> view, Vector2 way, float seconds);

private:
    Routine _running;
};

/// Scrolls to the child of its node that has this number, so that it is at the top.
class UUIScrollToPosition : public GlidingBinding {
    VANTREL_OBJECT(UUIScrollToPosition)
    /// The nearest above if absent.
    Link<ScrollView> DragCamera;
    /// A property that scrolls there again.
    BindingPath TriggerProperty;
    /// Only numbers above it count.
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

    std::optional<int32_t> _asked;  // while nobody saw it
    std::optional<Vector2> _before;
};
class UUIScrollToPositionBinding : public UUIScrollToPosition {
    VANTREL_OBJECT(UUIScrollToPositionBinding)
};

/// Asked a second time for the same child, it goes back to where it was.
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

/// Shows something as soon as it becomes true; without a target it only closes gaps at the ends.
class UUIScrollToBooleanBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIScrollToBooleanBinding)
    Link<UUIDragCamera> TargetCamera;
    Link<RectTransform> TargetElement;
    /// Once everything has its place.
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

/// Closes gaps at the ends of a content, or goes to the top of the nearest one around it, whenever one of its
/// properties changes.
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

/// Brings the item with this number into the middle of a scroll view; the farther it is, the longer that takes.
class UUIHorizontalCenterItemBinding : public GlidingBinding {
    VANTREL_OBJECT(UUIHorizontalCenterItemBinding)
    Link<vantrel::ScrollView> ScrollView;

protected:
    void ApplyNewValue(double value) override;

private:
    Routine Center(int32_t index);
};

VANTREL_FLAGS(RectSize, int32_t, Width = 1, Height = 2, Both = 3)

/// Makes its node as large as the item of a container that has this number.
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

/// Keeps the chosen page of a pager and a number the same.
class UUIMultiSwipeBinding : public NumericBinding {
    VANTREL_OBJECT(UUIMultiSwipeBinding)
    Link<UUIMultiSwipeMoveController> Controller;

protected:
    void WhenCreated() override;
    void ApplyNewValue(double value) override;

private:
    void HandleSwipe(SwipeDirections) { SetNumericValue(Controller->SelectedItem()); }
};

}
