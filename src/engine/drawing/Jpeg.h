#pragma once

#include <string_view>

#include "engine/graphics/Texture.h"

namespace vantrel {

/// Reads JPEG files. The game needs this for pictures that it downloads from the internet, and for its own large
/// pictures with many colours, which would be several times larger as PNG files.
class Jpeg {
public:
    static bool IsJpeg(std::string_view data) { return data.starts_with("\xFF\xD8"); }
    /// Reads the content of a file. Throws `FormatException` if the file is damaged or if the picture is larger than
    /// `Png::MaxSide`.
    static Ref<Texture> Read(std::string_view data);
    static Ref<Texture> ReadWithOpacity(std::string_view data);
};

}
