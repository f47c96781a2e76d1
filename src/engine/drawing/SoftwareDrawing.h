#pragma once

#include <cmath>
#include <vector>

#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/graphics/Canvas.h"

namespace vantrel {

/// Draws without a graphics card into pictures in memory. Only the part of a picture is painted anew in which something
/// has changed.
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
    const PixelRect& Painted() const noexcept { return _screen.painted; }

private:
    /// How to get from the world to a picture's pixels.
    struct View {
        Matrix toPicture;  // in perspective still to be divided by z
        bool isPerspective = false;
        float nearClip = -INFINITY, farClip = INFINITY;
        PixelRect pixels;
    };
    /// A graphic as it stands in a picture, or a part of it that is filled with a colour.
    struct Item {
        Link<Graphic> graphic;
        uint32_t version = 0;
        Link<Texture> texture;
        uint32_t textureVersion = 0;
        View view;  // from the graphic's own space, and as far as masks let it be seen
        float alpha = 1;
        Color32 fill;
        PixelRect bounds;  // follows from the others

        bool IsSame(const Item& other) const noexcept;
    };
    struct Surface {
        Link<Texture> picture;
        uint32_t version = 0;  // of the picture when it was painted
        std::vector<Item> items, before;
        PixelRect painted;
    };

    static View ViewOf(const Camera& camera);
    static PixelRect BoundsOf(const Item& item);
    static PixelRect Changes(const Surface& surface);
    static void Paint(Painter& painter, const Item& item);
    static void Paint(Surface& surface);
    Surface& SurfaceOf(const Link<Texture>& picture);
    void Add(Surface& surface, const Camera& camera);
    void Add(Surface& surface, const Canvas& canvas, const View& view, uint32_t layers);

    Surface _screen;
    std::vector<Surface> _targets;
    // Used again from frame to frame.
    std::vector<Canvas::Shown> _shown;
};

}
