#pragma once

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
};

/// Whether nearer things that were painted before hide what is painted now, and whether it hides later ones.
enum class DepthUse { None, Test, TestAndKeep };

/// Paints triangles over a picture, within a part of it. A pixel belongs to a triangle when its centre does, so that
/// neighbours neither overlap nor leave a gap.
class Painter {
public:
    Painter(Texture& picture, const PixelRect& within);

    /// Leaves out what lies outside of this too, until the next call.
    void CutTo(const PixelRect& pixels) noexcept { _within = _all & pixels; }
    /// From now on. Only what is painted opaque hides anything.
    void Use(DepthUse use);
    /// What was painted up to now hides nothing any more.
    void ForgetDepth() noexcept { _hasDepth = false; }
    /// Replaces what was there, if the colour is opaque.
    void Fill(const PixelRect& pixels, Color32 color);
    /// Corners all round it. Without a texture it is plain colour.
    void PaintQuad(const PaintCorner (&corners)[4], const Texture* texture);
    void PaintTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const Texture* texture);

private:
    bool PaintUpright(const PaintCorner (&corners)[4], const Texture* texture);

    Texture& _picture;
    const PixelRect _all;
    PixelRect _within;
    DepthUse _depthUse = DepthUse::None;
    bool _hasDepth = false;
    std::vector<float> _depth;  // of each pixel of `_all`
    std::vector<Color32> _row;  // what is to be painted over a row
};

}
