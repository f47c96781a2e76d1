#pragma once

#include "engine/widgets/ScrollView.h"
#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

class RectOnChangeNotifier;

/// The view over a scrolled content, up and down. It moves by itself when it is told what to show.
class UUIDragCamera : public ScrollView {
    VANTREL_OBJECT(UUIDragCamera)
    Notice<> DragStarted, DragFinished;

    UUIDragCamera() { Horizontal = false; }

    /// So that no gap is left at the ends: now, or as it springs back by itself.
    void ConstrainToBounds(bool immediate);
    /// By the shortest way that brings all of it into sight.
    void MoveViewInstantlyTo(const RectTransform& rect) { MoveBy(WayTo(rect)); }
    void SetCameraPositionTop() { SetNormalizedPosition({0, 1}); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

private:
    Vector2 WayTo(const RectTransform& rect) const;
};

/// In both directions.
class UUIDragCameraHorizontal : public UUIDragCamera {
    VANTREL_OBJECT(UUIDragCameraHorizontal)
    UUIDragCameraHorizontal() { Horizontal = true; }
};

/// Brings the view back to where it begins: when its node is shown, and when a property or rectangle changes.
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
