#include "extras/layout/DragCamera.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/nodes/SceneNode.h"
#include "extras/layout/RectTools.h"

namespace vantrel {

VANTREL_TYPE(UUIDragCameraHorizontal, UUIDragCamera)
VANTREL_TYPE(UUIDraggableCameraController, PropertyBinding,
    FIELD(DragCamera), FIELD(Notifier), FIELD(ResetPositionOnEnable), FIELD(UseBinding), METHOD(ResetCamera))

/// Finds the scroll view that this component controls. If `ResetPositionOnEnable` is true, scrolls to the beginning
/// now. If `Notifier` is set, also scrolls to the beginning whenever the rectangle that `Notifier` watches changes.
void UUIDraggableCameraController::WhenEnabled() {
    PropertyBinding::WhenEnabled();
    if (!DragCamera) DragCamera = Node()->GetInParents<UUIDragCamera>(/*alsoInactive=*/true);
    if (!DragCamera)
        throw NullReferenceException(Format("{0}.UUIDraggableCameraController. DragCamera missing.", Node()->Name()));
    if (ResetPositionOnEnable) ResetCamera();
    if (Notifier) Notifier->Changed.Subscribe({this, &UUIDraggableCameraController::ResetCamera});
}
void UUIDraggableCameraController::WhenDisabled() {
    if (Notifier) Notifier->Changed.Unsubscribe({this, &UUIDraggableCameraController::ResetCamera});
}

void UUIDraggableCameraController::ResetCamera() {
    DragCamera->StopMoving();
    DragCamera->SetNormalizedPosition({0, DragCamera->HoldsBottom ? 0.0f : 1.0f});
}

}
