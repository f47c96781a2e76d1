#pragma once

#include <string>
#include <string_view>

#include "engine/graphics/Texture.h"

namespace vantrel {

/// Pictures as PNG files. `BuiltIn::Load<Sprite>("Icons/Coin")` finds "Icons/Coin.png".
class Png {
public:
    /// Throws `FormatException` for anything else, and for pictures larger than `MaxSide`.
    static Ref<Texture> Read(std::string_view data);
    static std::string Write(const Texture& picture);
    /// How many of its pixels are as wide as a unit of the world. The file tells it as those of a metre.
    static float PixelsPerUnit(std::string_view data) noexcept;

    /// In pixels. A small file can tell of a picture that fills the memory.
    static constexpr uint32_t MaxSide = 4096;
};

}
