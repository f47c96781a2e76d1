#include "extras/fx/CameraTools.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/MathHelper.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "view/shell/AppView.h"
#include "view/shell/ScreenManager.h"

namespace vantrel {

VANTREL_TYPE(CameraDepthSetter, Component, FIELD(Camera), FIELD(BasicLayer), FIELD(DepthOffset))
VANTREL_TYPE(CameraActivityController, Component, FIELD(ActivityDonor), FIELD(Invert))
VANTREL_TYPE(CameraViewportModifier, Component, FIELD(Camera), FIELD(ExecuteOn), FIELD(OrthographicSizeModification))
VANTREL_TYPE(ViewportBalancer, Component, FIELD(Camera1), FIELD(Camera2), FIELD(Balance))
VANTREL_TYPE(BackgroundScreenShot, Component)
VANTREL_TYPE(ZoomListener, Component)
VANTREL_TYPE(ZoomSound, ZoomListener)
VANTREL_TYPE(ZoomVolumeChanger, ZoomListener, FIELD(MinVolume))
VANTREL_TYPE(CameraRotator, Component, FIELD(Mul), FIELD(Limit), FIELD(Speed), FIELD(X), FIELD(Y), FIELD(Z))
VANTREL_TYPE(UniversalCamera2D, UniversalCamera3D)
VANTREL_TYPE(EventCameraRayTracer2D, EventCameraRayTracer)

void CameraDepthSetter::WhenEnabled() {
    const auto camera = Camera ? Camera : Node()->Get<vantrel::Camera>();
    const auto view = AppView::Current();
    if (camera && view) camera->Depth = view->Layers()->GetLayerCamera(BasicLayer)->Depth + DepthOffset;
}

void CameraActivityController::EachFrame() {
    if (const auto camera = Node()->Get<Camera>())
        camera->SetEnabled((ActivityDonor && ActivityDonor->IsActive()) != Invert);
}

/// Fits the camera's picture into the safe area, the part of the screen without notches and rounded corners. Only the
/// height of the picture and its vertical position change.
void CameraViewportModifier::Execute() {
    if (!Camera) return;
    const auto safePart = ScreenManager::SafeAreaToScreenRatio();
    // Remember the original values at the first call, because each call computes the new values from them.
    if (!_viewport) {
        _viewport = Camera->Viewport;
        _size = Camera->OrthographicSize;
    }
    Camera->Viewport = *_viewport;
    // The picture loses height, so all objects in it would become smaller. A smaller `OrthographicSize` makes them
    // larger again, because the camera then shows less of the scene.
    if (OrthographicSizeModification == OrthographicModification::Horizontal)
        Camera->OrthographicSize = _size * safePart.x;
    if (OrthographicSizeModification == OrthographicModification::Vertical)
        Camera->OrthographicSize = _size * safePart.y;
    ScreenManager::ConstrainCameraBySafeArea(*Camera);
}

void ViewportBalancer::EachFrame() {
    // Both pictures are as wide as the screen, but each camera shows only a part of its picture. At `border`, the first
    // picture ends and the second one begins. 0 is the left edge of the screen, and 1 is the right edge.
    const float border = (Balance + 1) / 2;
    if (Camera1) Camera1->Viewport.x = border - 1;
    if (Camera2) Camera2->Viewport.x = border;
}

/// Lets the cameras behind this image draw into a texture, which the image then shows.
void BackgroundScreenShot::WhenEnabled() {
    const auto image = Node()->Get<RawImage>();
    const auto* canvas = image ? image->Canvas() : nullptr;
    const auto imageCamera = canvas ? canvas->Root().WorldCamera() : nullptr;
    if (!imageCamera) return;
    _picture = New<Texture>(Screen::Width(), Screen::Height());
    for (auto* camera : Camera::AllActive()) {
        const bool isBehindImage = camera->Depth < imageCamera->Depth;
        if (!isBehindImage) continue;
        _cameras.emplace_back(camera, camera->Target);
        camera->Target = _picture;
    }
    image->SetTexture(_picture);
}
void BackgroundScreenShot::WhenDisabled() {
    for (const auto& [camera, target] : std::exchange(_cameras, {}))
        // Don't change a target that other code has set in the meantime.
        if (camera && camera->Target == _picture) camera->Target = target;
    _picture = nullptr;
}

void ZoomListener::WhenEnabled() {
    _camera = Node()->GetInParents<UniversalCamera3D>(/*alsoInactive=*/true);
    if (_camera) _camera->OnCameraZoom.Subscribe(_onZoom);
}
void ZoomListener::WhenDisabled() {
    if (_camera) _camera->OnCameraZoom.Unsubscribe(_onZoom);
}

void ZoomSound::WhenZoomed(float zoom) {
    const auto sound = Node()->Get<AudioSource>();
    // Don't play the sound if the zoom has hardly changed, or if the sound is still playing.
    if (!sound || sound->IsPlaying() || std::abs(zoom - _lastZoom) <= 0.01f) return;
    _lastZoom = zoom;
    sound->Play();
}
void ZoomVolumeChanger::WhenZoomed(float zoom) {
    if (const auto sound = Node()->Get<AudioSource>()) sound->Volume = Lerp(1.0f, MinVolume, zoom);
}

/// Turns the node a little closer to its target rotation in each frame. The fields don't belong to the axes of the same
/// name: `Z` turns the node around the x axis, `X` around the y axis in the opposite direction, and `Y` around the z
/// axis.
void CameraRotator::EachFrame() {
    const auto rotation = Node()->Transform()->Rotation();
    const auto turn = [this](float from, float to, float limit) {
        // `limit` is in degrees, but `to` is a component of a quaternion whose w is 1. There, 1 means 90 degrees, so
        // divide the limit by 90. For smaller angles, this is only approximately right: a limit of 45 allows 53
        // degrees.
        const float largest = limit / 90;
        to = std::clamp(to, -largest, largest);
        // The steps become smaller and smaller. If the next one would be tiny, do the rest at once.
        const bool isNextStepTiny = std::abs(to - from) * Speed < 0.0005f;
        return isNextStepTiny ? to : Lerp(from, to, Speed);
    };
    Node()->Transform()->SetRotation(Quaternion{turn(rotation.x, Z * Mul.x, Limit.x),
                                                turn(rotation.y, -X * Mul.y, Limit.y),
                                                turn(rotation.z, Y * Mul.z, Limit.z), 1}
                                         .Normalized());
}

}
