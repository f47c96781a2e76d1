/*
 * Compares pictures from the painter with ones made in a way that gives its shortcuts nothing to
 * skip, or with colours computed by hand. A painter collects shapes after Begin() and draws them
 * into the texture in Paint(), limited to the given rectangles. Random shapes come from generators
 * with fixed seeds, so a failing step can be repeated. Where both pictures should take the same
 * arithmetic, the comparison is exact; perspective and colour gradients get a small tolerance.
 */
#include "engine/drawing/Painter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <random>

namespace vantrel {
namespace {

// The painter skips shapes that later ones hide. The picture must look as if all shapes were painted.
TEST(PainterTest, SkipsOnlyShapesThatAreInvisible) {
    constexpr int32_t Size = 48, BandHeight = 6;
    std::mt19937 random(7);
    // Returns 0 to end - 1, so end must be greater than 0.
    const auto upTo = [&](int32_t end) { return static_cast<int32_t>(random() % static_cast<uint32_t>(end)); };
    // Fills all 16 * 16 pixels through the first row, which relies on the rows being adjacent in
    // memory. The caller chooses one pixel, because a single transparent one is enough to stop a
    // texture from hiding what is below it.
    const auto textureWith = [&](Color32 firstPixel) {
        const auto texture = New<Texture>(16, 16);
        for (int32_t i = 0; i < 256; ++i)
            texture->Row(0)[i] = {static_cast<uint8_t>(upTo(256)), static_cast<uint8_t>(i), 90};
        *texture->Row(0) = firstPixel;
        return texture;
    };
    const auto opaque = textureWith({255, 0, 0}), transparent = textureWith({});
    std::vector<PixelRect> bands;
    // The 48 rows are divided into 8 bands without a gap or an overlap.
    for (int32_t y = 0; y < Size; y += BandHeight) bands.push_back({0, y, Size, y + BandHeight});

    struct Quad {
        PaintCorner corners[4];
        PixelRect within;
        const Texture* texture;
    };
    // The same painter serves all steps, so Begin() must also forget the shapes of the picture
    // before.
    Painter painter;
    const auto add = [&](const Quad& quad) {
        painter.CutTo(quad.within);
        painter.PaintQuad(quad.corners, quad.texture);
    };
    for (int32_t step = 0; step < 3000; ++step) {
        Quad quads[5];
        for (auto& [corners, within, texture] : quads) {
            const Color32 color{255, 255, 255, static_cast<uint8_t>(upTo(4) ? 255 : 120)};
            // A third of the quads are upright and reach from -3 to 50, beyond the whole picture,
            // so that they often hide earlier ones. The others have random corners from -80 to 119
            // and may be twisted or partly outside.
            const bool isUpright = upTo(3) == 0;
            for (int32_t i = 0; i < 4; ++i) {
                const bool isRight = i >= 2, isUpper = i == 1 || i == 2;
                const auto place = [&](bool isFar) {
                    return static_cast<float>(isUpright ? (isFar ? 50 : -3) : upTo(200) - 80);
                };
                corners[i] = {{place(isRight), place(isUpper)}, {isRight ? 1.0f : 0.0f, isUpper ? 1.0f : 0.0f}, color};
            }
            // A quarter of the quads are cut off on the left and a quarter at y = 20. Such a quad
            // hides only a part of the picture, and earlier shapes must remain visible beside it.
            within = {upTo(4) ? 0 : 5, 0, Size, upTo(4) ? Size : 20};
            texture = (upTo(3) ? opaque : transparent).Get();
        }
        const auto together = New<Texture>(Size, Size), oneByOne = New<Texture>(Size, Size);
        painter.Begin(*together, {0, 0, Size, Size});
        for (const auto& quad : quads) add(quad);
        painter.Paint(bands);
        // Each quad gets its own Begin() and Paint(), so the painter can't know what will cover
        // it. This needs a Begin() that keeps the existing pixels of the texture.
        for (const auto& quad : quads) {
            painter.Begin(*oneByOne, {0, 0, Size, Size});
            add(quad);
            painter.Paint(bands);
        }
        ASSERT_EQ(together->Pixels(), oneByOne->Pixels()) << "step " << step;
    }
}

// The painter skips the transparent borders of sprites. The picture must look as if they were painted.
TEST(PainterTest, SkipsOnlyTransparentBorders) {
    constexpr int32_t Size = 40, ScreenSize = 200;
    std::mt19937 random(5);
    const auto upTo = [&](int32_t end) { return static_cast<int32_t>(random() % static_cast<uint32_t>(end)); };
    for (int32_t step = 0; step < 300; ++step) {
        const auto sprite = New<Texture>(Size, Size);
        // Each row from a random one upwards gets one random run of pixels. The run can be empty:
        // with x = 39, upTo(1) is 0. Rows without any content are thus tested as well.
        for (int32_t y = upTo(Size); y < Size; ++y)
            for (int32_t x = upTo(Size), end = x + upTo(Size - x); x < end; ++x)
                sprite->Row(y)[x] = {200, static_cast<uint8_t>(upTo(256)), 40, static_cast<uint8_t>(upTo(256))};
        // Visible pixels at both ends of each row leave no borders to skip.
        const auto withEdges = New<Texture>(Size, Size);
        std::ranges::copy(sprite->Pixels(), withEdges->Row(0));
        // Changes just the opacity, so that the inner pixels stay the same in both sprites.
        for (int32_t y = 0; y < Size; ++y) withEdges->Row(y)[0].a = withEdges->Row(y)[Size - 1].a = 255;

        // Let the sprite begin and end at any position, so that it is also mirrored, cut off and reduced.
        const auto place = [&] { return static_cast<float>(upTo(2400)) / 10 - 20; };
        const Vector2 from{place(), place()};
        // If the end is left of the start, the sprite is mirrored. The negative factor in the next
        // line mirrors it vertically.
        const float toX = place(), width = std::abs(toX - from.x);
        const Vector2 to{toX, from.y + width * (upTo(2) ? 1.5f : -0.7f)};
        const auto paint = [&](const Ref<Texture>& texture) {
            const auto picture = New<Texture>(ScreenSize, ScreenSize);
            Painter painter;
            painter.Begin(*picture, {0, 0, ScreenSize, ScreenSize});
            // The opaque background makes wrongly skipped or blended pixels visible.
            painter.Fill({0, 0, ScreenSize, ScreenSize}, {10, 90, 160});
            constexpr Color32 White{255, 255, 255};
            painter.PaintQuad({{from, {0, 0}, White},
                               {{from.x, to.y}, {0, 1}, White},
                               {to, {1, 1}, White},
                               {{to.x, from.y}, {1, 0}, White}},
                              texture.Get());
            painter.Paint(std::array{PixelRect{0, 0, ScreenSize, ScreenSize}});
            return picture;
        };
        const auto picture = paint(sprite), expected = paint(withEdges);
        // Compare only pixels that don't show the added edges.
        const float edge = width / Size * 2 + 5;
        const auto [left, right] = std::minmax(from.x, to.x);
        for (int32_t y = 0; y < ScreenSize; ++y)
            for (int32_t x = 0; x < ScreenSize; ++x) {
                // A sprite pixel is width / 40 wide on the screen. At a width of 100, this is 2.5,
                // so 2 * 2.5 + 5 = 10 columns are left out on both sides. Sprites narrower than
                // about 11 pixels leave nothing to compare.
                if (static_cast<float>(x) <= left + edge || static_cast<float>(x) >= right - edge) continue;
                ASSERT_EQ(picture->At(x, y), expected->At(x, y)) << "step " << step << ", " << x << ", " << y;
            }
    }
}

// Ground that the camera sees from above is painted at once. It must look as if both halves were painted separately.
TEST(PainterTest, GroundInPerspectiveLooksLikeItsTwoTriangles) {
    constexpr int32_t Size = 300;
    const auto texture = New<Texture>(128, 128);
    for (int32_t y = 0; y < 128; ++y)
        for (int32_t x = 0; x < 128; ++x)
            texture->Row(y)[x] = {static_cast<uint8_t>(2 * x), static_cast<uint8_t>(2 * y), 90,
                                  static_cast<uint8_t>(255 - x)};
    for (const float shift : {-170.3f, -20.0f, 0.4f, 90.7f}) {
        // The corners of a square on the ground, at the distances 1 and 1.5.
        const auto cornerAt = [shift](float x, float distance) {
            // Dividing by the distance makes the far side shorter: 200 pixels wide at distance 1,
            // but 133 at 1.5. The height falls from 230 to about 97. The last value, 1 / distance,
            // lets the painter correct the texture for perspective.
            return PaintCorner{{150 + (shift + 200 * x) / distance, 400 / distance - 170},
                               {x, 2 * distance - 2},
                               {255, 255, 255, 200},
                               1 / distance};
        };
        const PaintCorner corners[] = {cornerAt(0, 1), cornerAt(0, 1.5f), cornerAt(1, 1.5f), cornerAt(1, 1)};
        const auto whole = New<Texture>(Size, Size), halves = New<Texture>(Size, Size);
        Painter painter;
        const PixelRect all[] = {{0, 0, Size, Size}};
        for (const auto& picture : {whole, halves}) {
            painter.Begin(*picture, all[0]);
            painter.Fill(all[0], {0, 0, 255});
            if (picture == whole) {
                painter.PaintQuad(corners, texture.Get());
            } else {
                // The triangles share the diagonal from corner 0 to corner 2. Since the ground is
                // partly transparent, a pixel painted twice or left out there would differ from
                // the whole quad.
                painter.PaintTriangle(corners[0], corners[1], corners[2], texture.Get());
                painter.PaintTriangle(corners[2], corners[3], corners[0], texture.Get());
            }
            painter.Paint(all);
        }
        for (int32_t i = 0; i < Size * Size; ++i) {
            const auto one = whole->Pixels()[static_cast<size_t>(i)], other = halves->Pixels()[static_cast<size_t>(i)];
            ASSERT_NEAR(one.r, other.r, 2) << shift << ", at " << i % Size << ", " << i / Size;
            ASSERT_NEAR(one.g, other.g, 2) << shift << ", at " << i % Size << ", " << i / Size;
            ASSERT_NEAR(one.b, other.b, 2) << shift << ", at " << i % Size << ", " << i / Size;
        }
    }
}

// In a thin slanted triangle, the colours change quickly from pixel to pixel.
TEST(PainterTest, ThinTrianglesHaveTheColoursOfTheirCorners) {
    constexpr int32_t Size = 800;
    for (const float width : {2.0f, 5.0f, 150.0f}) {
        const auto picture = New<Texture>(Size, Size);
        Painter painter;
        painter.Begin(*picture, {0, 0, Size, Size});
        const Color32 light{200, 255, 100}, dark{200, 0, 100};
        // The shape is a slanted strip whose horizontal width is the same in each row, so the
        // expected colour depends only on the distance from its left edge.
        const Vector2 up{600, 700}, right{width, 0};
        // The colour changes from the left to the right edge.
        const PaintCorner corners[] = {{{10, 20}, {}, light}, {Vector2{10, 20} + up, {}, light},
                                       {Vector2{10, 20} + up + right, {}, dark}, {Vector2{10, 20} + right, {}, dark}};
        const Texture* const noTexture = nullptr;
        painter.PaintQuad(corners, noTexture);
        const PixelRect all[] = {{0, 0, Size, Size}};
        painter.Paint(all);
        for (int32_t y = 20; y < 720; ++y) {
            const float left = 10 + up.x * (static_cast<float>(y) + 0.5f - 20) / up.y;
            // Takes pixels whose centres are clearly inside. In row 20 at width 2, the strip
            // reaches from 10.43 to 12.43, so only pixel 11 counts. Its centre is 1.07 from the
            // edge, which gives a green of 255 * (1 - 1.07 / 2) = 118.
            for (auto x = static_cast<int32_t>(left) + 1; static_cast<float>(x) + 0.6f < left + width; ++x) {
                const auto pixel = picture->At(x, y);
                const float expected = 255 * (1 - (static_cast<float>(x) + 0.5f - left) / width);
                ASSERT_NEAR(pixel.g, expected, 3) << width << " wide, at " << x << ", " << y;
                // Red is equal at all corners, so the steep change of green must not disturb it.
                ASSERT_NEAR(pixel.r, 200, 1) << width << " wide, at " << x << ", " << y;
            }
        }
    }
}

}
}
