#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

class RectOnChangeNotifier;

/// A vertical scroll view that can also scroll to an element on its own.
class UUIDragCamera : public ScrollView {
    VANTREL_OBJECT(UUIDragCamera)
    Notice<> DragStarted, DragFinished;

    UUIDragCamera() { Horizontal = false; }

    /// Scrolls back if the view shows empty space beyond the ends of the content. If `immediate` is false, the view
    /// springs back slowly.
    void ConstrainToBounds(bool immediate);
    /// Scrolls as little as possible to make the whole element visible.
    void MoveViewInstantlyTo(const RectTransform& rect) { MoveBy(WayTo(rect)); }
    void SetCameraPositionTop() { SetNormalizedPosition({0, 1}); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

private:
    Vector2 WayTo(const RectTransform& rect) const;
};

/// Like `UUIDragCamera`, but scrolls horizontally too.
class UUIDragCameraHorizontal : public UUIDragCamera {
    VANTREL_OBJECT(UUIDragCameraHorizontal)
    UUIDragCameraHorizontal() { Horizontal = true; }
};

/// Scrolls a view to its beginning when the node becomes active, when a property changes or when a rectangle changes.
/// Each of these three triggers can be turned off.
class UUIDraggableCameraController : public PropertyBinding {
    VANTREL_OBJECT(UUIDraggableCameraController)
    Link<UUIDragCamera> DragCamera;
    Link<RectOnChangeNotifier> Notifier;
    bool ResetPositionOnEnable = false;
    bool UseBinding = false;

    void ResetCamera();

protected:
    void RegisterPaths() override {
        if (UseBinding) PropertyBinding::RegisterPaths();
    }
    void Bind() override {
        if (UseBinding) PropertyBinding::Bind();
    }
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override { ResetCamera(); }
    void WhenEnabled() override;
    void WhenDisabled() override;
};

}
