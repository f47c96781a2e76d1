#pragma once

#include "view/binding/ChoiceBindings.h"
#include "view/layout/DragCamera.h"

namespace vantrel {

class RectOnChangeNotifier;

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
