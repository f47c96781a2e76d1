#include "extras/fx/CameraClients.h"

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(CameraFollower, UUICameraClient, FIELD(AllAxes), FIELD(XAxis), FIELD(YAxis), FIELD(ZAxis))
VANTREL_TYPE(UUIZoomMover, UUICameraClient, FIELD(MaxPosition))
VANTREL_TYPE(UUIZoomScaler, UUICameraClient, FIELD(MaxScale))
VANTREL_TYPE(CameraResetListener, Component, FIELD(FormType), FIELD(Target), FIELD(UpdateOnEnable))
VANTREL_TYPE(UUICameraResetListenerBinding, MultiPropertiesBinding)

/// Turns the node in the same way as the camera, whose rotation is `rotation`.
void CameraFollower::HandleCameraChanges(Quaternion rotation) {
    // Keep only the rotation around the chosen axes. This is exact if the camera has turned around a single axis.
    // Otherwise the result is only approximately right.
    if (!AllAxes) {
        if (!XAxis) rotation.x = 0;
        if (!YAxis) rotation.y = 0;
        if (!ZAxis) rotation.z = 0;
    }
    Node()->Transform()->SetRotation(rotation);
}

void UUIZoomMover::HandleCameraChanges(float zoom) {
    Node()->Transform()->SetLocalPosition(Lerp(MaxPosition, _initialPos, zoom));
}

void UUIZoomScaler::HandleCameraChanges(float zoom) {
    Node()->Transform()->SetLocalScale(Lerp(MaxScale, _initialScale, zoom));
}

/// Remembers the position, rotation and zoom of the camera. `ResetCamera` restores them when the screen `FormType`
/// opens or closes.
void CameraResetListener::WhenCreated() {
    if (!Target) Target = Node()->Get<UniversalCamera3D>();
    if (!Target) return;
    _targetRotation = Target->RotationPoint->Angles();
    _targetPosition = Target->RotationPoint->Position();
    _targetZoom = Target->Node()->Transform()->LocalPosition().z;
    _subscriber.Subscribe(AppViewModel::Forms()->OnFormStateChanged(), [this](const Link<IFormState>& form) {
        if (form && form->Type() == FormType) ResetCamera();
    });
}

void CameraResetListener::WhenEnabled() {
    if (UpdateOnEnable) ResetCamera();
}

void CameraResetListener::ResetCamera() {
    if (!Target) return;
    Target->SetPosition(_targetPosition);
    Target->SetRotation(_targetRotation);
    Target->SetZoom(_targetZoom);
}

}
