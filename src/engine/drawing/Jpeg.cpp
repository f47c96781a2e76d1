#include "engine/drawing/Jpeg.h"

#include <turbojpeg.h>

#include <memory>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "engine/drawing/Png.h"

namespace vantrel {

/// Converts a JPEG file to a texture. Throws if the file is damaged or the picture is too large.
Ref<Texture> Jpeg::Read(std::string_view data) {
    const std::unique_ptr<void, decltype(&tjDestroy)> reader(tjInitDecompress(), &tjDestroy);
    const auto check = [&](int result) {
        // Ignore small errors, because the picture can still be shown.
        if (result != 0 && tjGetErrorCode(reader.get()) == TJERR_FATAL)
            throw FormatException(Format("JPEG: {0}", tjGetErrorStr2(reader.get())));
    };
    const auto* bytes = reinterpret_cast<const unsigned char*>(data.data());
    int width = 0, height = 0, sampling, colours;
    check(tjDecompressHeader3(reader.get(), bytes, data.size(), &width, &height, &sampling, &colours));
    if (width <= 0 || height <= 0) throw FormatException("JPEG: it has no size");
    constexpr int32_t maxSide = Png::MaxSide;
    if (width > maxSide || height > maxSide)
        throw FormatException(Format("JPEG: {0} x {1} pixels are too many", width, height));
    const auto texture = New<Texture>(width, height);
    check(tjDecompress2(reader.get(), bytes, data.size(), reinterpret_cast<unsigned char*>(texture->Row(0)), width, 0,
                        height, TJPF_RGBA, TJFLAG_BOTTOMUP));
    return texture;
}

}
