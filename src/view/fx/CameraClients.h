#pragma once

#include <vector>

#include "core/EventSubscriber.h"
#include "engine/math/Quaternion.h"
#include "view/binding/common/ChoiceBindings.h"
#include "view/fx/UniversalCamera3D.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

class UUICameraClient;

/// Tells those who follow a camera how far it zooms and how it is turned.
class UniversalCameraProvider : public Component {
    VANTREL_OBJECT(UniversalCameraProvider)
public:
    Link<UniversalCamera3D> UniversalCamera;

    /// It is told at once.
    void AddClient(const Link<UUICameraClient>& client);
    void HandleCameraChanges();

private:
    void WhenCreated() override;
    void WhenDestroyed() override;
    void Tell(UUICameraClient& client) const;

    std::vector<Link<UUICameraClient>> _clients;
    const Action<> _onChange{this, &UniversalCameraProvider::HandleCameraChanges};
};

/// That of the sector, and that of the map.
class UUIGlobalCameraProvider {
public:
    static Link<UniversalCameraProvider> SectorCameraProvider, MapCameraProvider;
};

/// Base of what follows one of the two cameras.
class UUICameraClient : public Component {
    VANTREL_OBJECT(UUICameraClient)
public:
    VANTREL_NESTED_ENUM(Type, int32_t, Sector = 0, Map = 1)
    Type ClientType = Type::Sector;

    virtual void HandleCameraChanges(float zoom) {}
    virtual void HandleCameraChanges(Quaternion rotation) {}

protected:
    void WhenStarted() override;
};

/// Always faces the camera, or follows some of its turns.
class CameraFollower : public UUICameraClient {
    VANTREL_OBJECT(CameraFollower)
public:
    using UUICameraClient::HandleCameraChanges;
    bool AllAxises = true;
    bool XAxis = false, YAxis = false, ZAxis = false;
    void HandleCameraChanges(Quaternion rotation) override;
};

/// Stands at `MaxPosition` when the camera is nearest, and at its own place when it is farthest.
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

/// The same for its scale.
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

/// Puts a camera back to where it was at first, whenever a screen opens or closes.
class CameraResetListener : public Component {
    VANTREL_OBJECT(CameraResetListener)
public:
    vantrel::FormType FormType = vantrel::FormType::None;
    /// Absent for that of its node.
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

/// The same whenever one of the properties changes.
class UUICameraResetListenerBinding : public MultiPropertiesBinding {
    VANTREL_OBJECT(UUICameraResetListenerBinding)
protected:
    void OnChange() override { Node()->Get<CameraResetListener>()->ResetCamera(); }
    bool CallOnChangeOnUpdateContext() const override { return false; }
};

}
