#pragma once

#include "core/EventSubscriber.h"
#include "engine/math/Quaternion.h"
#include "view/binding/ChoiceBindings.h"
#include "view/fx/CameraClients.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Turns its node in the same way as the camera, for example so that a label always faces the player. Can be limited to
/// some axes.
class CameraFollower : public UUICameraClient {
    VANTREL_OBJECT(CameraFollower)
public:
    using UUICameraClient::HandleCameraChanges;
    bool AllAxes = true;
    bool XAxis = false, YAxis = false, ZAxis = false;
    void HandleCameraChanges(Quaternion rotation) override;
};

/// Moves its node with the zoom. At the nearest zoom it is at `MaxPosition`, at the farthest zoom at its original
/// position.
class UUIZoomMover : public UUICameraClient {
    VANTREL_OBJECT(UUIZoomMover)
public:
    using UUICameraClient::HandleCameraChanges;
    Vector3 MaxPosition;
    void HandleCameraChanges(float zoom) override;

private:
    void WhenCreated() override { _initialPos = Node()->Transform()->LocalPosition(); }
    Vector3 _initialPos;
};

/// Scales its node with the zoom. At the nearest zoom it has the scale `MaxScale`, at the farthest zoom its original
/// scale.
class UUIZoomScaler : public UUICameraClient {
    VANTREL_OBJECT(UUIZoomScaler)
public:
    using UUICameraClient::HandleCameraChanges;
    Vector3 MaxScale;
    void HandleCameraChanges(float zoom) override;

private:
    void WhenCreated() override { _initialScale = Node()->Transform()->LocalScale(); }
    Vector3 _initialScale;
};

/// Returns a camera to its original position, rotation and zoom when the screen `FormType` opens or closes.
class CameraResetListener : public Component {
    VANTREL_OBJECT(CameraResetListener)
public:
    vantrel::FormType FormType = vantrel::FormType::None;
    /// The camera that is moved. If null, it is the camera of the component's own node.
    Link<UniversalCamera3D> Target;
    bool UpdateOnEnable = false;

    void ResetCamera();

private:
    void WhenCreated() override;
    void WhenEnabled() override;

    Vector3 _targetRotation, _targetPosition;
    float _targetZoom = 0;
    EventSubscriber _subscriber;
};

/// Calls `ResetCamera` of the `CameraResetListener` on its node when one of the bound properties changes.
class UUICameraResetListenerBinding : public MultiPropertiesBinding {
    VANTREL_OBJECT(UUICameraResetListenerBinding)
protected:
    void OnChange() override { Node()->Get<CameraResetListener>()->ResetCamera(); }
    bool CallOnChangeOnUpdateContext() const override { return false; }
};

}
