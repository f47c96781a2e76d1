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

// The game doesn't use the classes below.

/// Like `UUIDragCamera`, but scrolls horizontally too.
class UUIDragCameraHorizontal : public UUIDragCamera {
    VANTREL_OBJECT(UUIDragCameraHorizontal)
    UUIDragCameraHorizontal() { Horizontal = true; }
};

/// Scrolls the view `DragCamera` to its beginning at certain moments. The other fields choose these moments.
class UUIDraggableCameraController : public PropertyBinding {
    VANTREL_OBJECT(UUIDraggableCameraController)
    /// If null, the nearest scroll view above this node is used.
    Link<UUIDragCamera> DragCamera;
    /// Scrolls when this rectangle changes. Can be null.
    Link<RectOnChangeNotifier> Notifier;
    /// If true, scrolls when the node becomes active.
    bool ResetPositionOnEnable = false;
    /// If true, scrolls when the bound property changes. If false, `Path` isn't used.
    bool UseBinding = false;

    void ResetCamera();

protected:
    // Without `UseBinding`, don't look for a property.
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
