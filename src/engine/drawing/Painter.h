#pragma once

#include <array>
#include <span>
#include <variant>
#include <vector>

#include "engine/drawing/PixelRect.h"
#include "engine/graphics/Texture.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// A corner of a shape. The position is in pixels from the lower left corner of the picture.
struct PaintCorner {
    Vector2 position;
    Vector2 uv;
    Color32 color;
    /// 1 divided by the distance from the camera, if the shape is seen in perspective. Otherwise equal for all corners.
    float nearness = 1;
};

/// Paints triangles and rectangles into a picture. A pixel belongs to a triangle if its centre is inside. Neighbouring
/// triangles therefore neither overlap nor leave gaps.
///
/// Functions such as `Fill` and `PaintQuad` only collect shapes. `Paint` then paints all of them, on several threads if
/// there is enough work. Don't change the textures or the picture before `Paint` has finished.
class Painter {
public:
    /// Starts a new picture. Ignores everything outside of `within`.
    void Begin(Texture& picture, const PixelRect& within);

    /// Limits later shapes to these pixels, in addition to the limit of `Begin`. The next call replaces this limit.
    void CutTo(const PixelRect& pixels) noexcept { _within = _all & pixels; }
    /// Copies the pixels from another picture of equal size.
    void Copy(const Texture& picture);
    /// Paints a rectangle. A transparent colour is mixed with the old pixels.
    void Fill(const PixelRect& pixels, Color32 color);
    /// Paints a shape with four corners, which must be in order around it. `texture` can be null.
    void PaintQuad(const PaintCorner (&corners)[4], const Texture* texture);
    void PaintTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const Texture* texture);

    /// Paints all shapes, but only inside these parts. The parts must not overlap.
    void Paint(std::span<const PixelRect> parts) const;

private:
    class Part;
    /// A texture that was reduced to about the size in which it is shown.
    struct ScaledTexture {
        const Texture* texture = nullptr;  // null for a plain colour
        bool repeats = false;              // true if the texture repeats; otherwise its edge pixels continue
        int8_t halved = 0;                 // how often the size was halved
        /// The colour of a screen pixel is the average of several points of the texture. `samples` is the number of
        /// these points in each direction. `sampleDistance` is the distance between two of them. 65536 is one pixel of
        /// the texture.
        int8_t samples = 1;
        int32_t sampleDistance = 0;

        ScaledTexture() = default;
        /// `shrink` is the number of texture pixels per pixel of the screen in one direction.
        ScaledTexture(const Texture& whole, bool repeats, float shrink);
    };
    /// A value that changes evenly across a triangle. `start` is the value at `Triangle::from`. `across` is the change
    /// per pixel to the right, and `up` is the change per pixel upwards.
    struct Slope {
        float start, across, up;
        float At(Vector2 from) const noexcept { return start + across * from.x + up * from.y; }
    };
    struct Plain {
        Color32 color;
    };
    /// A texture that is copied in its original size.
    struct Copied {
        const Texture* texture;
        int32_t x, y;  // the position in the texture that belongs to the pixel (0, 0) of the picture
        Color32 color;
        bool replaces = false;
    };
    /// An upright rectangle with a scaled texture.
    struct Scaled {
        ScaledTexture source;
        Color32 color;
        Vector2 position, uv, step;  // `uv` belongs to `position` and is in pixels of the texture
        /// The visible columns of each row of `source`. Null if all pixels must be painted.
        const Texture::Columns* visibleColumns;
    };
    /// A triangle, or a quad for which `HasLevelEdges` is true.
    struct Triangle {
        ScaledTexture source;
        Color32 color;  // the colour if all corners have the same one
        bool isPlain;
        bool isOpaque;  // true if it hides everything below it
        bool isLevel;  // true if its rows are parallel to those of the texture
        // The two sides of the outline, each from its lowest to its highest corner. One side of a triangle can have a
        // corner in the middle.
        std::array<Vector2, 2> longSide;
        std::array<Vector2, 3> otherSide;
        Vector2 from;  // the position of the first corner, where the slopes have their `start` values
        Slope nearness, u, v, parts[4];
    };
    struct Shape {
        PixelRect pixels;
        PixelRect hides;  // the area in which the shape hides everything before it
        std::variant<Plain, Copied, Scaled, Triangle> content;
    };

    bool PaintUpright(const PaintCorner (&corners)[4], const Texture* texture);
    void AddTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const PaintCorner* fourth,
                     const Texture* texture);
    void Add(const PixelRect& pixels, bool isOpaque, auto&& content);
    void PaintPart(const PixelRect& part) const;

    Texture* _picture = nullptr;
    PixelRect _all;
    PixelRect _within;
    std::vector<Shape> _shapes;
};

}
