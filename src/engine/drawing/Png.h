#pragma once

#include <string>
#include <string_view>

#include "engine/graphics/Texture.h"

namespace vantrel {

/// Reads and writes PNG files. `BuiltIn::Load<Sprite>("Icons/Coin")` uses this to load "Icons/Coin.png".
class Png {
public:
    /// Reads the content of a file. Throws `FormatException` if this isn't a PNG file or if the picture is larger than
    /// `MaxSide`.
    static Ref<Texture> Read(std::string_view data);
    static std::string Write(const Texture& picture);
    /// Returns how many pixels of the picture are as wide as one unit of the world. For example, if the result is 100,
    /// a picture with 200 pixels is 2 units wide. PNG files have no field for this number, so our files store it as the
    /// number of pixels per metre. Returns 100, the default for sprites, if the file doesn't contain this number.
    static float PixelsPerUnit(std::string_view data) noexcept;

    /// The largest width and height in pixels. A small file could otherwise claim a size that fills the memory.
    static constexpr uint32_t MaxSide = 4096;
};

}
