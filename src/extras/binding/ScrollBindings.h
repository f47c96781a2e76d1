#pragma once

#include "extras/binding/BooleanBindings.h"
#include "view/binding/ScrollBindings.h"
#include "view/layout/DragCamera.h"

namespace vantrel {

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
