#pragma once

#include <cmath>
#include <span>
#include <vector>

#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Renderer.h"

namespace vantrel {

/// Draws into pictures in memory without using a graphics card. It paints only the parts of a picture that have
/// changed. If something large changes in every frame, for example the rain, the picture of everything behind it is
/// stored, so that these things needn't be painted again.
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
    void Fade(float seconds) override;
    bool IsFading() const override { return _fadeDuration > 0; }

    /// The picture of the screen. Its size comes from `Screen`.
    const Texture& Screen() const noexcept { return *_screen.picture; }
    /// The parts of the screen that were painted in the last frame.
    const std::vector<PixelRect>& Painted() const noexcept { return _screen.changedParts.All(); }
    /// Sets whether the player can see the screen. The window calls this when it is hidden or shown again. While it is
    /// hidden, `DrawFrame` paints nothing, but `Draw` still paints the texture of a single camera.
    void SetSeen(bool isSeen) noexcept {
        _isSeen = isSeen;
        EndFade();
    }

private:
    /// The data for converting positions in the world to pixels of a picture.
    struct View {
        Matrix toPicture;  // in perspective, the result must be divided by z
        bool isPerspective = false;
        float nearClip = -INFINITY, farClip = INFINITY;
        PixelRect pixels;
    };
    /// One thing in a picture: a graphic, a mesh, a sprite or an area with a plain colour.
    struct Item {
        Link<Graphic> graphic;
        Link<Mesh> mesh;
        uint32_t version = 0;  // version of the graphic or the mesh
        Link<Texture> texture;
        uint32_t textureVersion = 0;
        View view;  // converts from the thing's own coordinates; `pixels` is limited by masks
        float alpha = 1;
        Color32 fill;      // the colour of the area; for other things, their colours are multiplied by it
        Vector4 uv;        // the place of a sprite in its texture; 0 for other things
        PixelRect bounds;    // computed from the other fields

        /// Returns true if this item only fills its view with one colour.
        bool IsPlainArea() const noexcept { return !graphic && !mesh && uv == Vector4(); }
        bool IsSame(const Item& other) const noexcept;
    };
    /// A mesh or a sprite that a camera sees, with the values that decide when it is drawn.
    struct VisibleItem {
        int32_t order = 0;
        int32_t queue = Material::UsualQueue;
        float distance = 0;
        Item item;
    };
    struct Surface {
        Link<Texture> picture;
        uint32_t version = 0;  // version of the picture when it was painted
        std::vector<Item> items, previousItems;
        PixelParts changedParts;  // since the previous frame; only these parts are painted

        /// A picture of the first `keptCount` items. While they don't change, this picture is copied, and only the
        /// later items are painted over it.
        Ref<Texture> keptPicture;
        size_t keptCount = 0;
        PixelParts changedInKept;
        /// Index of the first item that changes a large part of the picture in each frame. The items before it can be
        /// kept in `keptPicture`.
        size_t firstUnstable = 0;
    };

    static View ViewOf(const Camera& camera);
    static PixelRect BoundsOf(const Item& item);
    static size_t FindAmongNext(const Item& item, std::span<const Item> next);
    static void FindChanges(Surface& surface);
    static bool IsWorthKeeping(const Surface& surface, size_t count);
    void AddFadingPicture();
    void EndFade() {
        _fadeDuration = 0;
        _fadingPicture->Resize(0, 0);  // frees its memory
    }
    void AddToPainter(const Item& item);
    void Paint(Texture& picture, const PixelParts& parts, std::span<const Item> items, const Texture* keptPicture);
    void Paint(Surface& surface);
    Surface& SurfaceOf(const Link<Texture>& picture);
    void Add(Surface& surface, const Camera& camera);
    void Add(Surface& surface, const Canvas& canvas, const View& view, uint32_t layers);
    static void SetContent(const Renderer& renderer, VisibleItem& seen);
    /// Finds everything that the camera sees and sorts it in the order of drawing.
    void FindVisibleItems(const Camera& camera, const View& view);

    bool _isSeen = true;
    Surface _screen;
    std::vector<Surface> _targets;
    /// The picture that disappears after `Fade`.
    const Ref<Texture> _fadingPicture = New<Texture>();
    float _fadeDuration = 0;  // 0 if nothing fades
    float _fadeTime = 0;
    // Each frame fills these objects again. They are members, so that a frame doesn't need to allocate new memory.
    std::vector<Canvas::VisibleGraphic> _shown;
    std::vector<VisibleItem> _visible;
    Painter _painter;
};

}
