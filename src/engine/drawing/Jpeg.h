#pragma once

#include <string_view>

#include "engine/graphics/Texture.h"

namespace vantrel {

/// Pictures as JPEG files, as servers send them.
class Jpeg {
public:
    static bool IsJpeg(std::string_view data) { return data.starts_with("\xFF\xD8"); }
    /// Throws `FormatException` for damaged ones, and for those larger than `Png::MaxSide`.
    static Ref<Texture> Read(std::string_view data);
};

}
