#pragma once

#include <memory>
#include <vector>

#include "engine/cameras/Camera.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/RectMask.h"

namespace vantrel {

/// The place of a canvas: over the whole screen, in front of a camera, or at the position of its node in the world. In
/// the first two modes, it has the size of the visible area.
VANTREL_ENUM(CanvasMode, int32_t, ScreenOverlay = 0, ScreenCamera = 1, World = 2)

/// Values that some shaders need for each vertex, in addition to its position, its colour and `uv0`.
VANTREL_FLAGS(ShaderChannels, int32_t, None = 0, Uv1 = 1, Uv2 = 2, Uv3 = 4, Normal = 8, Tangent = 16)

/// Draws all graphics below it. A parent is drawn before its children, and later children are drawn over earlier ones.
/// This is also true for a canvas inside another one. But if its `OverrideSorting` is true, its `SortingOrder` decides
/// when it is drawn.
class Canvas final : public Component {
    VANTREL_OBJECT(Canvas)
public:
    CanvasMode Mode() const noexcept { return _mode; }
    void SetMode(CanvasMode mode);
    /// The camera that shows the canvas. It is needed to find what the pointer hits on the canvas. In the mode
    /// `ScreenCamera`, the canvas is placed in front of this camera. An inner canvas uses the camera of its root.
    Link<Camera> WorldCamera() const;
    void SetWorldCamera(const Link<Camera>& camera);
    /// The number of pixels on the screen per unit of the canvas. `CanvasScaler` sets it.
    float ScaleFactor() const noexcept;
    void SetScaleFactor(float factor);
    /// Decides how large sprites are on the canvas. If the `PixelsPerUnit` of a sprite has the same value, each of its
    /// pixels is as large as one unit of the canvas. If its `PixelsPerUnit` is twice as high, the sprite is half as
    /// large.
    float ReferencePixelsPerUnit() const noexcept;

    bool OverrideSorting = false;
    /// Canvases with higher values are drawn over others.
    int32_t SortingOrder = 0;
    ShaderChannels ExtraChannels = ShaderChannels::None;

    bool IsRoot() const noexcept { return !OuterCanvas(); }
    /// Returns the outermost canvas around this one. Returns this canvas if no other is around it.
    Canvas& Root() noexcept;
    const Canvas& Root() const noexcept { return const_cast<Canvas*>(this)->Root(); }
    /// The area that the canvas covers on the screen, in pixels.
    Rect PixelRect() const;

    /// A graphic with the effects of the groups and masks around it.
    struct VisibleGraphic {
        Graphic* graphic;
        float alpha;  // the product of the groups around it
        bool isHit;   // true if the pointer can hit the graphic
        RectMask* mask;  // the nearest mask; masks above it apply too; null if there is none
    };
    /// Writes all active graphics of this root canvas to `to` in the order of drawing. Reuse the vector to save time.
    void CollectGraphics(std::vector<VisibleGraphic>& to) const;
    /// Returns the active root canvases in the order of drawing. Each camera draws its own canvases, one camera after
    /// the other. So the order is only right among the canvases of one camera.
    static std::vector<Canvas*> AllRoots();
    /// Returns the nearest canvas on the node or above it. Returns null if there is none.
    static Canvas* Of(const SceneNode* node) noexcept;

    /// Adapts all canvases to the current size of the screen. Called in each frame.
    static void FitAll();

protected:
    void WhenCreated() override { Fit(); }
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    struct Parts;

    Canvas* OuterCanvas() const noexcept;
    /// Sets the position and the size of the canvas depending on its mode.
    void Fit();

    CanvasMode _mode = CanvasMode::ScreenOverlay;
    Link<Camera> _worldCamera;
    float _planeDistance = 100;  // the distance from the camera in the mode `ScreenCamera`
    float _scaleFactor = 1;
    float _referencePixelsPerUnit = 100;
    // Cached results of searches. They are valid until the tree of nodes changes.
    mutable std::shared_ptr<const Parts> _parts;
    mutable Canvas* _above = nullptr;
    mutable uint32_t _aboveVersion = 0;
};

/// Scales a canvas that fills the screen, so that its content fits on small and large screens. On every screen, the
/// canvas is about as many units wide and high as `ReferenceResolution` says.
class CanvasScaler final : public Component {
    VANTREL_OBJECT(CanvasScaler)
public:
    Vector2 ReferenceResolution{800, 600};
    /// Decides which side of the canvas is exactly as long as in the `ReferenceResolution`: 0 is the width, and 1 is
    /// the height. With values in between, both sides can differ a bit. This matters if the screen has other
    /// proportions than the `ReferenceResolution`.
    float Match = 0;
    /// If true, `Match` is ignored. Neither side of the canvas is then shorter than in the `ReferenceResolution`, so
    /// nothing is cut off.
    bool Fits = false;
    /// If true, everything on the canvas is larger on a larger screen. If false, one unit of the canvas is always one
    /// pixel.
    bool ScaleWithScreen = true;
    /// The number of pixels per unit with which texts are drawn if the canvas has the mode `World`. The other settings
    /// don't apply to this mode.
    float WorldPixelsPerUnit = 1;

    void Apply() const;

private:
    void WhenEnabled() override { Apply(); }
};

}
