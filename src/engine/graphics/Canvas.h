#pragma once

#include <memory>
#include <vector>

#include "engine/cameras/Camera.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/RectMask.h"

namespace vantrel {

/// Where a canvas lies: over the whole screen in pixels, in front of its camera and as large as that sees, or wherever
/// its node is.
VANTREL_ENUM(CanvasMode, int32_t, ScreenOverlay = 0, ScreenCamera = 1, World = 2)

/// Vertex values that shaders ask for, beyond the first texture coordinate.
VANTREL_FLAGS(ShaderChannels, int32_t, None = 0, Uv1 = 1, Uv2 = 2, Uv3 = 4, Normal = 8, Tangent = 16)

/// All graphics below it are drawn together, in the order of their nodes: parents first, later siblings on top. So are
/// those of a canvas within another one, at its place, unless it tells its own order.
class Canvas final : public Component {
    VANTREL_OBJECT(Canvas)
public:
    CanvasMode Mode() const noexcept { return _mode; }
    void SetMode(CanvasMode mode);
    /// The one through which pointers hit it, and before which it lies in `ScreenCamera` mode. A canvas within another
    /// one has that of the outermost.
    Link<Camera> WorldCamera() const;
    void SetWorldCamera(const Link<Camera>& camera);
    /// How far in front of the camera it lies in `ScreenCamera` mode.
    float PlaneDistance() const noexcept { return _planeDistance; }
    void SetPlaneDistance(float distance);
    /// Pixels of the screen for one unit of its rectangle. Its `CanvasScaler` tells it.
    float ScaleFactor() const noexcept;
    void SetScaleFactor(float factor);
    /// Pixels of a sprite for one unit, for sprites that tell 100 themselves.
    float ReferencePixelsPerUnit() const noexcept;
    void SetReferencePixelsPerUnit(float pixels);

    bool OverrideSorting = false;
    /// Higher ones are on top.
    int32_t SortingOrder = 0;
    ShaderChannels ExtraChannels = ShaderChannels::None;

    bool IsRoot() const noexcept { return !Above(); }
    /// The outermost canvas around it, or itself.
    Canvas& Root() noexcept;
    const Canvas& Root() const noexcept { return const_cast<Canvas*>(this)->Root(); }
    /// What it covers of the screen, in pixels.
    Rect PixelRect() const;

    /// What is drawn of a canvas and those within it.
    struct Shown {
        Graphic* graphic;
        float alpha;  // of its canvas groups
        bool isHit;   // by pointers, as far as its canvas groups and its own switch let them
        RectMask* mask;  // which cuts it, with those above that one; or null
    };
    /// All active graphics of this outermost canvas, in the order in which they are drawn, into a list that the caller
    /// uses again.
    void Gather(std::vector<Shown>& to) const;
    /// The outermost ones that are active, in the order in which they are drawn by the same camera.
    static std::vector<Canvas*> AllRoots();
    /// The nearest on a node or above it. Null when there is none.
    static Canvas* Of(const SceneNode* node) noexcept;

    /// The step of a frame that makes all as large as the screen is now.
    static void FitAll();

protected:
    void WhenCreated() override { Fit(); }
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    struct Parts;

    Canvas* Above() const noexcept;
    /// Makes its rectangle what its mode tells.
    void Fit();

    CanvasMode _mode = CanvasMode::ScreenOverlay;
    Link<Camera> _worldCamera;
    float _planeDistance = 100;
    float _scaleFactor = 1;
    float _referencePixelsPerUnit = 100;
    // Found in the tree of nodes as long as that is the same.
    mutable std::shared_ptr<const Parts> _parts;
    mutable Canvas* _above = nullptr;
    mutable uint32_t _aboveVersion = 0;
};

/// Makes a canvas that fills the screen as large as one of the reference resolution.
class CanvasScaler final : public Component {
    VANTREL_OBJECT(CanvasScaler)
public:
    Vector2 ReferenceResolution{800, 600};
    /// Whether the canvas is as wide (0) or as high (1) as that, or in between.
    float Match = 0;
    /// In place of that: as large as it can be with all of the reference on the screen.
    bool Fits = false;
    /// Off, it counts pixels.
    bool ScaleWithScreen = true;
    /// With how many pixels for a unit texts are drawn on a canvas somewhere in the world.
    float WorldPixelsPerUnit = 1;

    void Apply() const;

private:
    void WhenEnabled() override { Apply(); }
};

}
