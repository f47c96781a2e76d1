#include "engine/graphics/Texture.h"

#include <algorithm>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Texture, EngineAsset, "Engine.Texture")

void Texture::Resize(int32_t width, int32_t height) {
    _width = width;
    _height = height;
    _pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), {});
    Changed();
}

/// Returns a copy with half the width and height, or null if the texture has only one pixel. Each pixel of the copy is
/// the average of four pixels. The copy is created at the first call and again when the texture has changed.
const Texture* Texture::Half() const {
    if (_width <= 1 && _height <= 1) return nullptr;
    if (_half && _halfVersion == _version && _half->_width == (_width + 1) / 2 && _half->_height == (_height + 1) / 2)
        return _half.Get();
    auto half = New<Texture>((_width + 1) / 2, (_height + 1) / 2);
    for (int32_t y = 0; y < half->_height; ++y) {
        // If the height is odd, the last row has no partner and is used twice. The same is true for the last column.
        const int32_t rows[2] = {y * 2, std::min(y * 2 + 1, _height - 1)};
        auto* to = half->Row(y);
        for (int32_t x = 0; x < half->_width; ++x) {
            const int32_t columns[2] = {x * 2, std::min(x * 2 + 1, _width - 1)};
            // Multiply the colours by their opacity, so that transparent pixels influence the average less.
            uint32_t r = 0, g = 0, b = 0, a = 0;
            for (const auto row : rows)
                for (const auto column : columns) {
                    const auto color = At(column, row);
                    r += color.r * color.a;
                    g += color.g * color.a;
                    b += color.b * color.a;
                    a += color.a;
                }
            // If all four pixels are transparent, leave the new pixel unchanged. It is transparent from the beginning.
            if (a == 0) continue;
            const auto mean = [a](uint32_t sum) { return static_cast<uint8_t>((sum + a / 2) / a); };
            to[x] = {mean(r), mean(g), mean(b), static_cast<uint8_t>((a + 2) / 4)};
        }
    }
    _half = half;
    _halfVersion = _version;
    return _half.Get();
}

bool Texture::IsOpaque() const {
    // Checking all pixels is slow, so do this only if they have changed since the last check.
    if (_opacityVersion != _version) {
        _isOpaque = !_pixels.empty() && std::ranges::all_of(_pixels, [](Color32 pixel) { return pixel.a == 255; });
        _opacityVersion = _version;
    }
    return _isOpaque;
}

}
