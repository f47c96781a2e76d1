#pragma once

#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/math/Ray.h"
#include "engine/math/Rect.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Transform;

/// Shows a part of the world in a part of the screen. It looks along its node's +z. Cameras are drawn one over another
/// by depth, and pointers meet the highest first.
///
/// Three spaces lead to one another: the world; the viewport, from (0, 0) at its lower left to (1, 1); and the screen
/// in pixels. The z of a point in the last two is its distance in front of the camera.
class Camera final : public Component {
    VANTREL_OBJECT(Camera)
public:
    /// Higher ones are drawn later, over the others.
    float Depth = 0;
    /// Its part of the screen, from 0 to 1.
    Rect Viewport{0, 0, 1, 1};
    bool IsOrthographic = false;
    /// Half the height of what it sees, for an orthographic camera.
    float OrthographicSize = 5;
    /// From top to bottom in degrees, for the others.
    float FieldOfView = 60;
    float NearClip = 0.3f;
    float FarClip = 1000;
    /// The render layers that it draws, a bit each: see `Layers`.
    uint32_t LayerMask = ~0u;
    /// What it fills its part of the screen with first; transparent for nothing.
    Color Background;
    /// Draws into this and not on the screen.
    Link<Texture> Target;
    /// Draws into its target here and now, whether it is active or not.
    void Render() const;

    /// Its part of the screen or of its target, in pixels.
    Rect PixelRect() const noexcept;
    int32_t PixelWidth() const noexcept { return static_cast<int32_t>(PixelRect().width); }
    int32_t PixelHeight() const noexcept { return static_cast<int32_t>(PixelRect().height); }
    /// Width by height; follows from `PixelRect` unless it was set.
    float Aspect() const noexcept;

    /// Half of what it sees across and up, at a distance.
    Vector2 HalfExtent(float distance) const noexcept;
    Vector3 WorldToViewport(Vector3 point) const noexcept;
    Vector3 ViewportToWorld(Vector3 point) const noexcept;
    Vector3 WorldToScreen(Vector3 point) const noexcept { return ViewportToScreen(WorldToViewport(point)); }
    Vector3 ScreenToWorld(Vector3 point) const noexcept { return ViewportToWorld(ScreenToViewport(point)); }
    Vector3 ViewportToScreen(Vector3 point) const noexcept;
    Vector3 ScreenToViewport(Vector3 point) const noexcept;
    /// From its near clip distance on.
    Ray ViewportToRay(Vector2 point) const noexcept;
    Ray ScreenToRay(Vector2 point) const noexcept { return ViewportToRay(Vector2::Of(ScreenToViewport(point))); }

    bool Sees(int32_t layer) const noexcept { return LayerMask >> layer & 1; }
    /// Those that are active, by depth.
    static std::vector<Camera*> AllActive();
    /// The active one whose node has the tag "MainCamera".
    static Link<Camera> Main();

private:
    void WhenEnabled() override;
    void WhenDisabled() override;

    float _aspect = 0;
};

}
