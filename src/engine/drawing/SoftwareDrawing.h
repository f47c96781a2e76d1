#pragma once

#include <cmath>
#include <span>
#include <vector>

#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Fog.h"
#include "engine/graphics/Renderer.h"

namespace vantrel {

/// Draws without a graphics card into pictures in memory. Only those parts of a picture are painted anew in which
/// something has changed; and what lies below something large that changes all the time, as the land below the rain, is
/// kept.
///
///     const auto drawing = New<SoftwareDrawing>();
///     Drawing::Use(drawing);
///     Engine::Frame();
///     const auto file = Png::Write(drawing->Screen());
class SoftwareDrawing final : public Implements<Object, IDrawing> {
public:
    SoftwareDrawing();

    void DrawFrame() override;
    void Draw(const Camera& camera) override;

    /// As large as `Screen` tells.
    const Texture& Screen() const noexcept { return *_screen.picture; }
    /// What of it the last frame has painted.
    const std::vector<PixelRect>& Painted() const noexcept { return _screen.painted.All(); }
    /// While nobody sees the screen its picture stays as it is. What is drawn on demand is drawn all the same.
    void SetSeen(bool isSeen) noexcept { _isSeen = isSeen; }

private:
    /// How to get from the world to a picture's pixels.
    struct View {
        Matrix toPicture;  // in perspective still to be divided by z
        bool isPerspective = false;
        float nearClip = -INFINITY, farClip = INFINITY;
        PixelRect pixels;
        Fog::Look fog;
    };
    /// Something as it stands in a picture: a graphic; a mesh or a sprite; or a part that is filled with a colour.
    struct Item {
        Link<Graphic> graphic;
        Link<Mesh> mesh;
        /// For meshes and sprites, counted from 1: what one camera sees hides nothing from another.
        uint32_t eye = 0;
        uint32_t version = 0;  // of the graphic or mesh
        Link<Texture> texture;
        uint32_t textureVersion = 0;
        View view;  // from its own space, and as far as masks let it be seen
        float alpha = 1;
        Color32 fill;      // or by what its own colours are multiplied
        Vector4 uv;        // of a sprite, which goes from (0, 0) to (1, 1) of its own space
        bool hides = false;  // what is behind it: an opaque mesh
        PixelRect bounds;    // follows from the others

        bool IsSame(const Item& other) const noexcept;
    };
    /// What a camera sees outside of canvases.
    struct Seen {
        bool isTransparent = true;
        int32_t order = 0;
        int32_t queue = Material::UsualQueue;
        float distance = 0;
        Item item;
    };
    struct Surface {
        Link<Texture> picture;
        uint32_t version = 0;  // of the picture when it was painted
        std::vector<Item> items, before;
        PixelParts painted;
        uint32_t eyes = 0;  // of cameras that were added

        /// The picture of the first `kept` items alone.
        Ref<Texture> below;
        size_t kept = 0;
        PixelParts changedBelow;
        /// From which item on a large part of the last picture has changed.
        size_t restless = 0;
    };

    static View ViewOf(const Camera& camera);
    static PixelRect BoundsOf(const Item& item);
    static size_t CountBefore(const Item& item, std::span<const Item> next);
    static void FindChanges(Surface& surface);
    static bool HidesLaterOnes(const Surface& surface, size_t count);
    static bool IsWorthKeeping(const Surface& surface, size_t count);
    void Note(const Item& item);
    void Paint(Texture& picture, const PixelParts& parts, std::span<const Item> items, const Texture* below);
    void Paint(Surface& surface);
    Surface& SurfaceOf(const Link<Texture>& picture);
    void Add(Surface& surface, const Camera& camera);
    void Add(Surface& surface, const Canvas& canvas, const View& view, uint32_t layers);
    static void Show(const Renderer& renderer, Seen& seen);
    /// In the order in which it is drawn.
    void FindSeen(const Camera& camera, const View& view);

    bool _isSeen = true;
    Surface _screen;
    std::vector<Surface> _targets;
    // Used again from frame to frame.
    std::vector<Canvas::Shown> _shown;
    std::vector<Seen> _seen;
    Painter _painter;
};

}
