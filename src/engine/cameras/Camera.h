#pragma once

#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/math/Ray.h"
#include "engine/math/Rect.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Transform;

/// Shows a part of the world in a part of the screen. It looks in the direction of its node's positive z axis. Cameras
/// with a higher depth draw over the others. Pointer events go to the camera with the highest depth first.
///
/// The camera converts between three coordinate systems: the world, the viewport and the screen. The viewport goes from
/// (0, 0) in the lower left corner to (1, 1). The screen is measured in pixels. In viewport and screen coordinates, z
/// is the distance from the camera.
class Camera final : public Component {
    VANTREL_OBJECT(Camera)
public:
    /// Cameras with higher values draw later, over the others.
    float Depth = 0;
    /// The camera's part of the screen, from 0 to 1.
    Rect Viewport{0, 0, 1, 1};
    bool IsOrthographic = false;
    /// Half the height of the visible area. Only for orthographic cameras.
    float OrthographicSize = 5;
    /// The vertical angle of view in degrees. Only for cameras in perspective.
    float FieldOfView = 60;
    float NearClip = 0.3f;
    float FarClip = 1000;
    /// The layers that the camera draws. Each layer is one bit, see `Layers`.
    uint32_t LayerMask = ~0u;
    /// The colour that fills the camera's part of the screen before anything else is drawn. If it is transparent,
    /// everything that was drawn before stays visible.
    Color Background;
    /// If set, the camera draws into this texture and not on the screen.
    Link<Texture> Target;
    /// Draws a picture into `Target` immediately, without waiting for the next frame. This also works if the camera
    /// isn't active.
    void Render() const;

    /// The camera's part of the screen or of its target, in pixels.
    Rect PixelRect() const noexcept;
    int32_t PixelWidth() const noexcept { return static_cast<int32_t>(PixelRect().width); }
    int32_t PixelHeight() const noexcept { return static_cast<int32_t>(PixelRect().height); }
    /// Returns the width of the picture divided by its height. A template can set this value. Otherwise it is computed
    /// from `PixelRect`.
    float Aspect() const noexcept;

    /// Returns the distance from the centre of the picture to its right and its upper edge. In perspective, it depends
    /// on `distance`, the distance from the camera. The result is in units of the world.
    Vector2 HalfExtent(float distance) const noexcept;
    Vector3 WorldToViewport(Vector3 point) const noexcept;
    Vector3 ViewportToWorld(Vector3 point) const noexcept;
    Vector3 WorldToScreen(Vector3 point) const noexcept { return ViewportToScreen(WorldToViewport(point)); }
    Vector3 ScreenToWorld(Vector3 point) const noexcept { return ViewportToWorld(ScreenToViewport(point)); }
    Vector3 ViewportToScreen(Vector3 point) const noexcept;
    Vector3 ScreenToViewport(Vector3 point) const noexcept;
    /// Returns the ray from the camera through this point of the viewport. It starts at the distance `NearClip` from
    /// the camera.
    Ray ViewportToRay(Vector2 point) const noexcept;
    Ray ScreenToRay(Vector2 point) const noexcept { return ViewportToRay(Vector2::Of(ScreenToViewport(point))); }

    bool Sees(int32_t layer) const noexcept { return LayerMask >> layer & 1; }
    /// Returns the active cameras sorted by depth.
    static std::vector<Camera*> AllActive();
    /// Returns the active camera whose node has the tag "MainCamera".
    static Link<Camera> Main();

private:
    void WhenEnabled() override;
    void WhenDisabled() override;

    float _aspect = 0;
};

}
