/*
 * Passes the zoom and rotation of a camera to clients. A starting client registers with the
 * provider for its `ClientType`, whose static link must be set by then, and gets the current
 * values at once. Later, each rotation, drag or zoom sends both values again.
 */
#include "view/fx/CameraClients.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UniversalCameraProvider, Component, FIELD(UniversalCamera))
VANTREL_TYPE(UUICameraClient, Component, FIELD(ClientType))

Link<UniversalCameraProvider> UUIGlobalCameraProvider::SectorCameraProvider, UUIGlobalCameraProvider::MapCameraProvider;

void UniversalCameraProvider::WhenCreated() {
    if (!UniversalCamera) return;
    UniversalCamera->OnCameraRotate.Subscribe(_onChange);
    UniversalCamera->OnCameraDrag.Subscribe(_onChange);
    UniversalCamera->OnCameraZoom.Subscribe(_onChange);
}

void UniversalCameraProvider::WhenDestroyed() {
    if (!UniversalCamera) return;
    // `_onChange` refers to this provider, so the camera must not keep it any longer.
    UniversalCamera->OnCameraRotate.Unsubscribe(_onChange);
    UniversalCamera->OnCameraDrag.Unsubscribe(_onChange);
    UniversalCamera->OnCameraZoom.Unsubscribe(_onChange);
}

void UniversalCameraProvider::AddClient(const Link<UUICameraClient>& client) {
    if (!UniversalCamera) return;
    _clients.push_back(client);
    SendValues(*client);
}

void UniversalCameraProvider::SendValues(UUICameraClient& client) const {
    // The argument type picks the overload: float for zoom, quaternion for rotation.
    client.HandleCameraChanges(UniversalCamera->ZoomValue01());
    client.HandleCameraChanges(UniversalCamera->Node()->Transform()->Rotation());
}

void UniversalCameraProvider::HandleCameraChanges() {
    // Clients never unregister. The links of destroyed ones are null and must go before the loop
    // dereferences them.
    std::erase_if(_clients, [](const auto& client) { return !client; });
    for (const auto& client : _clients) SendValues(*client);
}

void UUICameraClient::WhenStarted() {
    const auto& provider = ClientType == Type::Sector ? UUIGlobalCameraProvider::SectorCameraProvider
                                                      : UUIGlobalCameraProvider::MapCameraProvider;
    if (provider) provider->AddClient(this);
}

}
