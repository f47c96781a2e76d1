#pragma once

#include <vector>

#include "engine/EngineAsset.h"
#include "engine/math/Color32.h"

namespace vantrel {

/// A picture in memory. Row 0 is the lowest one.
class Texture : public EngineAsset {
    VANTREL_OBJECT(Texture)
public:
    Texture() = default;
    Texture(int32_t width, int32_t height) { Resize(width, height); }

    int32_t Width() const noexcept { return _width; }
    int32_t Height() const noexcept { return _height; }
    /// Changes the size and deletes all pixels.
    void Resize(int32_t width, int32_t height);
    Color32 At(int32_t x, int32_t y) const { return _pixels[static_cast<size_t>(y) * _width + x]; }
    Color32* Row(int32_t y) noexcept { return _pixels.data() + static_cast<size_t>(y) * _width; }
    const std::vector<Color32>& Pixels() const noexcept { return _pixels; }
    /// Returns a copy with half the width and height. It is used for drawing the texture small. You can halve the copy
    /// again. Returns null if the texture has only one pixel. The copy is kept until the pixels change.
    const Texture* Half() const;
    /// Returns true if no pixel is transparent. The result is kept until the pixels change.
    bool IsOpaque() const;
    /// Call this after you have changed pixels.
    void Changed() noexcept { ++_version; }
    /// Grows with each change. Use it to find out whether a copy of the pixels is outdated.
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
    mutable bool _isOpaque = false;
    mutable uint32_t _opacityVersion = 0;  // version of the pixels for which `_isOpaque` was found out
};

}
