#pragma once

#include <vector>

#include "engine/EngineAsset.h"
#include "engine/math/Color32.h"

namespace vantrel {

/// An image in memory, row by row from the lower left corner.
class Texture : public EngineAsset {
    VANTREL_OBJECT(Texture)
public:
    Texture() = default;
    Texture(int32_t width, int32_t height) { Resize(width, height); }

    int32_t Width() const noexcept { return _width; }
    int32_t Height() const noexcept { return _height; }
    /// Empties it.
    void Resize(int32_t width, int32_t height);
    Color32 At(int32_t x, int32_t y) const { return _pixels[static_cast<size_t>(y) * _width + x]; }
    Color32* Row(int32_t y) noexcept { return _pixels.data() + static_cast<size_t>(y) * _width; }
    const std::vector<Color32>& Pixels() const noexcept { return _pixels; }
    /// A copy in which each pixel is the mean of four, for drawing it small; of that copy again, and so on. Null when
    /// one pixel is left. Kept until the pixels change.
    const Texture* Half() const;
    /// After its pixels were written.
    void Changed() noexcept { ++_version; }
    /// Tells those who keep a copy of the pixels that it is an old one.
    uint32_t Version() const noexcept { return _version; }

protected:
    void Free() override { Resize(0, 0); }

private:
    int32_t _width = 0;
    int32_t _height = 0;
    std::vector<Color32> _pixels;
    uint32_t _version = 0;
    mutable Ref<Texture> _half;
    mutable uint32_t _halfVersion = 0;
};

}
