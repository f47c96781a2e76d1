/*
 * Feeds random rows of pixels to the portable and to the best set of row painters and expects
 * equal colours from both. The best set then paints the same pixels again one at a time, so a
 * painter that treats the start or the end of a row in its own way is caught. A second test moves
 * the positions in a repeated texture by whole texture sizes, which must not change a colour.
 */
#include "engine/drawing/PixelRows.h"

#include <random>

namespace vantrel {
namespace {

// The colours must not depend on the processor, or on the position of a pixel in its row.
TEST(PixelRowsTest, AllProcessorsComeToTheSameColours) {
    std::mt19937 random(3);
    const auto upTo = [&](int32_t end) { return static_cast<int32_t>(random() % static_cast<uint32_t>(end)); };
    // One time in four the part is exactly 0 or 255, otherwise it is anything from 0 to 255. So
    // the two extremes turn up far more often than evenly spread numbers would bring them.
    const auto part = [&] { return static_cast<uint8_t>(upTo(4) ? upTo(256) : upTo(2) * 255); };
    const auto row = [&](int32_t count) {
        std::vector<Color32> pixels(static_cast<size_t>(count));
        for (auto& pixel : pixels) pixel = {part(), part(), part(), part()};
        return pixels;
    };
    for (int32_t step = 0; step < 500; ++step) {
        // A row has 1 to 19 pixels. With that, the last texture pixel that belongs to a row of Mix
        // is 30 + 18 = 48, inside the 64 pixels of the texture.
        const int32_t count = upTo(19) + 1, first = upTo(50);
        const auto texture = row(64);
        const auto under = row(count);
        const auto color = row(1)[0];
        const bool repeats = upTo(2);
        std::vector<int32_t> across(static_cast<size_t>(count) + 8), up(across);
        const auto all = [&](const PixelRows& rows, int32_t from, int32_t length) {
            std::vector<Color32> result;
            // Each painter starts on a fresh copy of the pixels below, so none sees what the one
            // before it left. The results follow each other in blocks of `length` pixels.
            const auto add = [&](auto paint) {
                auto to = std::vector(under.begin() + from, under.begin() + from + length);
                paint(to.data());
                result.insert(result.end(), to.begin(), to.end());
            };
            rows.FindPositions(across.data(), length, first + from, 3.25f, {2, 0.3f}, {1, 0.01f}, 0);
            rows.FindPositions(up.data(), length, first + from, 7, {-3, 0.7f}, {1, 0}, 1);
            add([&](Color32* to) { rows.Blend(to, texture.data() + from, length, color); });
            add([&](Color32* to) { rows.Fill(to, length, color); });
            add([&](Color32* to) { rows.Mix(to, texture.data() + from, texture.data() + 30 + from, length, color.r); });
            add([&](Color32* to) { rows.Stretch(to, texture.data(), -2, across.data(), length); });
            add([&](Color32* to) {
                rows.Sample(to, {texture.data(), 8, 8, repeats}, across.data(), up.data(), length);
            });
            add([&](Color32* to) {
                std::copy_n(texture.data() + from, length, to);
                // 0u - 240'000 wraps to 4'294'727'296. Adding that to a 32-bit number lowers it by
                // 240'000, so this is a falling part beside two rising ones.
                rows.Tint(to, length, first + from, {0, color.g * 65536u, 255u << 16, 90'000},
                          {230'000, 0, 0u - 240'000, 70'001});
            });
            add([&](Color32* to) { rows.SwapRedAndBlue(to, texture.data() + from, length); });
            return result;
        };
        const auto usual = all(PixelRows::Portable(), 0, count);
        ASSERT_TRUE(all(PixelRows::Best(), 0, count) == usual) << "step " << step;
        for (int32_t i = 0; i < count; ++i) {
            const auto alone = all(PixelRows::Best(), i, 1);
            // Block `each` starts at each * count. With rows of 5 pixels, pixel 2 of the third
            // painter is at 2 * 5 + 2 = 12.
            for (size_t each = 0; each < alone.size(); ++each)
                ASSERT_EQ(alone[each], usual[each * static_cast<size_t>(count) + static_cast<size_t>(i)])
                    << "step " << step << ", pixel " << i << ", " << each;
        }
    }
}

TEST(PixelRowsTest, RepeatedTexturesLookTheSameEverywhere) {
    std::vector<Color32> texture(64);
    for (uint8_t i = 0; i < 64; ++i) texture[i] = {i, static_cast<uint8_t>(i * 37), static_cast<uint8_t>(255 - i)};
    // A size that is a power of 2 is handled differently from others.
    for (const int32_t width : {8, 7}) {
        // One side has 8 pixels and the other 7, so both kinds of size are tried in both
        // directions.
        const int32_t height = 15 - width;
        const auto sample = [&](int32_t columns, int32_t rows) {
            std::vector<int32_t> across(104), up(104);
            for (int32_t i = 0; i < 100; ++i) {
                // A pixel is 65536 steps wide, and the mask leaves 0 to 524287, just below 8
                // pixels. So with a side of 7, some positions run past the edge even without a
                // shift.
                across[static_cast<size_t>(i)] = (i * 7919 & 0x7ffff) + columns * width * 65536;
                up[static_cast<size_t>(i)] = (i * 104729 & 0x7ffff) + rows * height * 65536;
            }
            std::vector<Color32> result(100);
            PixelRows::Best().Sample(result.data(), {texture.data(), width, height, true}, across.data(), up.data(),
                                     100);
            return result;
        };
        const auto usual = sample(0, 0);
        for (const int32_t shift : {-3, -1, 1, 200}) {
            EXPECT_TRUE(sample(shift, 0) == usual) << width << " wide, shifted by " << shift;
            EXPECT_TRUE(sample(0, shift) == usual) << width << " wide, shifted up by " << shift;
        }
    }
}

}
}
