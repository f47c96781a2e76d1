#pragma once

#include <vector>

#include "engine/math/Quaternion.h"
#include "view/fx/UniversalCamera3D.h"

namespace vantrel {

class UUICameraClient;

/// Reports the zoom and the rotation of a camera to other components.
class UniversalCameraProvider : public Component {
    VANTREL_OBJECT(UniversalCameraProvider)
public:
    Link<UniversalCamera3D> UniversalCamera;

    /// Immediately reports the current zoom and rotation to the client. Later reports each change.
    void AddClient(const Link<UUICameraClient>& client);
    void HandleCameraChanges();

private:
    void WhenCreated() override;
    void WhenDestroyed() override;
    void SendValues(UUICameraClient& client) const;

    std::vector<Link<UUICameraClient>> _clients;
    const Action<> _onChange{this, &UniversalCameraProvider::HandleCameraChanges};
};

/// The cameras of the base and of the map.
class UUIGlobalCameraProvider {
public:
    static Link<UniversalCameraProvider> SectorCameraProvider, MapCameraProvider;
};

/// The base class of components that react to the camera of the base or of the map.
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

}
