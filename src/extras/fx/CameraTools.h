#pragma once

#include <optional>

#include "engine/cameras/Camera.h"
#include "engine/math/Vector2.h"
#include "view/fx/UniversalCamera3D.h"
#include "view/layout/EventCameraRayTracer.h"
#include "view/shell/LayerManager.h"

namespace vantrel {

/// Makes a camera draw directly before or after a layer of the user interface.
class CameraDepthSetter : public Component {
    VANTREL_OBJECT(CameraDepthSetter)
    /// The camera whose drawing order is set. If null, it is the camera of the component's own node.
    Link<vantrel::Camera> Camera;
    LayerId BasicLayer = LayerId::Ground;
    float DepthOffset = 0;

protected:
    void WhenEnabled() override;
};

/// Enables the camera of its node only while another node is active. With `Invert`, only while the other node is
/// inactive.
class CameraActivityController : public Component {
    VANTREL_OBJECT(CameraActivityController)
    Link<SceneNode> ActivityDonor;
    bool Invert = false;

protected:
    void EachFrame() override;
};

/// Fits a camera into the area of the screen that isn't covered, for example by a notch.
class CameraViewportModifier : public Component {
    VANTREL_OBJECT(CameraViewportModifier)
    VANTREL_NESTED_ENUM(ExecutionType, int32_t, AtAwake = 0, AtStart = 1, AtEnable = 2)
    VANTREL_NESTED_ENUM(OrthographicModification, int32_t, None = 0, Horizontal = 1, Vertical = 2)
    Link<vantrel::Camera> Camera;
    ExecutionType ExecuteOn = ExecutionType::AtAwake;
    /// In a picture with less height, all objects are smaller. A smaller `OrthographicSize` of the camera makes them
    /// larger again. `None` doesn't change it. `Vertical` reduces it as much as the height, so objects keep their size
    /// on the screen. `Horizontal` reduces it by the part of the screen's width that is covered.
    OrthographicModification OrthographicSizeModification = OrthographicModification::None;

    void Execute();

protected:
    void WhenCreated() override { ExecuteAt(ExecutionType::AtAwake); }
    void WhenStarted() override { ExecuteAt(ExecutionType::AtStart); }
    void WhenEnabled() override { ExecuteAt(ExecutionType::AtEnable); }

private:
    /// Adjusts the camera if `ExecuteOn` chooses this moment.
    void ExecuteAt(ExecutionType moment) {
        if (moment == ExecuteOn) Execute();
    }

    // The camera's viewport and `OrthographicSize` before the first change.
    std::optional<Rect> _viewport;
    float _size = 0;
};

/// Shares the screen between two cameras. With `Balance` 1, only the first one is visible. With -1, only the second one
/// is visible.
class ViewportBalancer : public Component {
    VANTREL_OBJECT(ViewportBalancer)
    Link<Camera> Camera1;
    Link<Camera> Camera2;
    float Balance = 0;

protected:
    void EachFrame() override;
};

/// Makes the `RawImage` on its node show a live picture of everything behind this image.
class BackgroundScreenShot : public Component {
    VANTREL_OBJECT(BackgroundScreenShot)
protected:
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Ref<Texture> _picture;
    std::vector<std::pair<Link<Camera>, Link<Texture>>> _cameras;  // the cameras and their original targets
};

/// Reacts to the zoom of the nearest `UniversalCamera3D` on its node or above.
class ZoomListener : public Component {
    VANTREL_OBJECT(ZoomListener)
protected:
    /// `zoom` is 0 at the nearest position and 1 at the farthest.
    virtual void WhenZoomed(float zoom) = 0;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Link<UniversalCamera3D> _camera;
    void OnZoom() { WhenZoomed(_camera->ZoomValue01()); }
    const Action<> _onZoom{this, &ZoomListener::OnZoom};
};

/// Plays the sound of its node when the zoom changes.
class ZoomSound : public ZoomListener {
    VANTREL_OBJECT(ZoomSound)
protected:
    void WhenZoomed(float zoom) override;

private:
    float _lastZoom = 0;
};

/// Makes the sound of its node quieter when the camera is far away.
class ZoomVolumeChanger : public ZoomListener {
    VANTREL_OBJECT(ZoomVolumeChanger)
    float MinVolume = 0.2f;

protected:
    void WhenZoomed(float zoom) override;
};

/// Turns its node smoothly to the rotation in `X`, `Y` and `Z`. In these fields, 1 means about 90 degrees.
class CameraRotator : public Component {
    VANTREL_OBJECT(CameraRotator)
    Vector3 Mul{1, 1, 1};
    /// The largest rotation around each axis, in degrees.
    Vector3 Limit{45, 45, 45};
    float Speed = 0.1f;
    float X = 0, Y = 0, Z = 0;

protected:
    void EachFrame() override;
};

class UniversalCamera2D : public UniversalCamera3D {
    VANTREL_OBJECT(UniversalCamera2D)
};

class EventCameraRayTracer2D : public EventCameraRayTracer {
    VANTREL_OBJECT(EventCameraRayTracer2D)
    EventCameraRayTracer2D() { Is2D = true; }
};

}
