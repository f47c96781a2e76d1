#pragma once

#include <span>
#include <variant>
#include <vector>

#include "engine/drawing/PixelRect.h"
#include "engine/graphics/Texture.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// A corner of what is painted, in pixels from the picture's lower left corner.
struct PaintCorner {
    Vector2 position;
    Vector2 uv;
    Color32 color;
    /// 1 / its distance, for what is seen in perspective; otherwise the same for all corners.
    float nearness = 1;
    /// Which of two things hides the other, where that counts: the higher one.
    float depth = 0;
    /// How much of it has faded into the fog: from 0 on, wholly from 1 on.
    float fog = 0;
};

/// Whether nearer things that were painted before hide what is painted now, and whether it hides later ones.
enum class DepthUse : uint8_t { None, Test, TestAndKeep };

/// Paints triangles over a picture. A pixel belongs to a triangle when its centre does, so that neighbours neither
/// overlap nor leave a gap.
///
/// What is to be painted is only noted at first; then `Paint` does it all, on several threads where that pays. Until it
/// is through textures and picture belong to it.
class Painter {
public:
    /// Begins anew. Nothing is noted of what lies outside of `within`.
    void Begin(Texture& picture, const PixelRect& within);

    /// Leaves out what lies outside of this too, until the next call.
    void CutTo(const PixelRect& pixels) noexcept { _within = _all & pixels; }
    /// From now on. Only what is painted opaque hides anything.
    void Use(DepthUse use) noexcept;
    /// What was painted up to now hides nothing any more.
    void ForgetDepth() noexcept {
        _hasDepth = false;
        ++_eye;
    }
    /// Into which colour corners fade from now on.
    void UseFog(Color32 color) noexcept { _fog = color; }
    /// Replaces what was there by the same pixels of another picture, which is as large.
    void Copy(const Texture& picture);
    /// Replaces what was there, if the colour is opaque.
    void Fill(const PixelRect& pixels, Color32 color);
    /// Corners all round it. Without a texture it is plain colour.
    void PaintQuad(const PaintCorner (&corners)[4], const Texture* texture);
    void PaintTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const Texture* texture);

    /// Only within these parts, of which none may cover another.
    void Paint(std::span<const PixelRect> parts) const;

private:
    class Part;
    /// A texture in the size in which it is looked at.
    struct Look {
        const Texture* texture = nullptr;  // null for plain colour
        bool repeats = false;              // or goes on beyond its edges as there
        int8_t halved = 0;                 // so often
        int8_t looks = 1;                  // along a side for each pixel of the screen, so far apart
        int32_t apart = 0;

        Look() = default;
        /// `shrink` is how many of its pixels go into one on the screen, along a side.
        Look(const Texture& whole, bool repeats, float shrink);
    };
    /// A value that each corner has, at any point: it changes evenly.
    struct Slope {
        float start, across, up;
        float At(Vector2 from) const noexcept { return start + across * from.x + up * from.y; }
    };
    struct Plain {
        Color32 color;
    };
    /// As large as in the texture.
    struct Copied {
        const Texture* texture;
        int32_t x, y;  // of the texture for the picture's first pixel
        Color32 color;
        bool replaces = false;
    };
    /// An upright rectangle.
    struct Scaled {
        Look look;
        Color32 color;
        Vector2 position, uv, step;  // `uv` is that at `position`, in pixels of the texture
    };
    struct Triangle {
        Look look;
        Color32 color;  // if it is the same all over
        bool isPlain;
        bool isLevel;       // its rows lie in those of the texture
        Vector2 sorted[3];  // corners from the lowest to the highest
        Vector2 from;       // where slopes start
        Slope nearness, u, v, depth, parts[4];
        Color32 fogColor;  // clear if it is near all over
        Slope fog;
    };
    struct Stroke {
        PixelRect pixels;
        DepthUse depthUse;
        uint32_t eye;
        std::variant<Plain, Copied, Scaled, Triangle> shape;
    };

    bool PaintUpright(const PaintCorner (&corners)[4], const Texture* texture);
    void Add(const PixelRect& pixels, auto&& shape);
    void PaintPart(const PixelRect& part) const;

    Texture* _picture = nullptr;
    PixelRect _all;
    PixelRect _within;
    DepthUse _depthUse = DepthUse::None;
    Color32 _fog;
    bool _hasDepth = false;
    uint32_t _eye = 0;
    std::vector<Stroke> _strokes;
};

}
