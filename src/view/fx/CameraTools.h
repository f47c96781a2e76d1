#pragma once

#include "view/fx/UniversalCamera3D.h"
#include "view/resources/GentlyDisabler.h"
#include "view/shell/LayerManager.h"

namespace vantrel {

/// Draws the camera of its node right over or under a layer of the interface.
class CameraDepthSetter : public Component {
    VANTREL_OBJECT(CameraDepthSetter)
    /// That of its own node if absent.
    Link<vantrel::Camera> Camera;
    LayerId BasicLayer = LayerId::Ground;
    float DepthOffset = 0;

protected:
    void WhenEnabled() override;
};

/// Lets the camera of its node see only while another node is active, or only while it isn't.
class CameraActivityController : public Component {
    VANTREL_OBJECT(CameraActivityController)
    Link<SceneNode> ActivityDonor;
    bool Invert = false;

protected:
    void EachFrame() override;
};

/// Fits a camera into the part of the screen that nothing covers.
class CameraViewportModifier : public Component {
    VANTREL_OBJECT(CameraViewportModifier)
    VANTREL_NESTED_ENUM(ExecutionType, int32_t, AtAwake = 0, AtStart = 1, AtEnable = 2)
    VANTREL_NESTED_ENUM(OrthographicModification, int32_t, None = 0, Horizontal = 1, Vertical = 2)
    Link<vantrel::Camera> Camera;
    ExecutionType ExecuteOn = ExecutionType::AtAwake;
    /// Along which side the picture keeps its scale.
    OrthographicModification OrthographicSizeModification = OrthographicModification::None;

    void Execute();

protected:
    void WhenCreated() override { ExecuteAt(ExecutionType::AtAwake); }
    void WhenStarted() override { ExecuteAt(ExecutionType::AtStart); }
    void WhenEnabled() override { ExecuteAt(ExecutionType::AtEnable); }

private:
    void ExecuteAt(ExecutionType moment) {
        if (moment == ExecuteOn) Execute();
    }

    // As the template has them.
    std::optional<Rect> _viewport;
    float _size = 0;
};

/// Shares the screen between two cameras: only the first at 1, only the second at -1.
class ViewportBalancer : public Component {
    VANTREL_OBJECT(ViewportBalancer)
    Link<Camera> Camera1;
    Link<Camera> Camera2;
    float Balance = 0;

protected:
    void EachFrame() override;
};

/// Lets what is behind a layer of the interface be its background: the image of its node shows it, live.
class BackgroundScreenShot : public Component {
    VANTREL_OBJECT(BackgroundScreenShot)
protected:
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Ref<Texture> _picture;
    std::vector<std::pair<Link<Camera>, Link<Texture>>> _cameras;  // with their own targets
};

/// Follows the zoom of the nearest universal camera above or on its node.
class ZoomListener : public Component {
    VANTREL_OBJECT(ZoomListener)
protected:
    /// 0 when it is nearest, 1 when farthest.
    virtual void WhenZoomed(float zoom) = 0;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Link<UniversalCamera3D> _camera;
    void OnZoom() { WhenZoomed(_camera->ZoomValue01()); }
    const Action<> _onZoom{this, &ZoomListener::OnZoom};
};

/// Plays the sound of its node to it.
class ZoomSound : public ZoomListener {
    VANTREL_OBJECT(ZoomSound)
protected:
    void WhenZoomed(float zoom) override;

private:
    float _lastZoom = 0;
};

/// Lets the sound of its node be the quieter the farther the camera is.
class ZoomVolumeChanger : public ZoomListener {
    VANTREL_OBJECT(ZoomVolumeChanger)
    float MinVolume = 0.2f;

protected:
    void WhenZoomed(float zoom) override;
};

/// Turns its node towards what three values tell, as those of a device that is tilted.
class CameraRotator : public Component {
    VANTREL_OBJECT(CameraRotator)
    Vector3 Mul{1, 1, 1};
    /// Degrees.
    Vector3 Limit{45, 45, 45};
    float Speed = 0.1f;
    float X = 0, Y = 0, Z = 0;

protected:
    void EachFrame() override;
};

}
