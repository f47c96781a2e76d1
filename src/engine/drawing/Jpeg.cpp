#include "engine/drawing/Jpeg.h"

#include <turbojpeg.h>

#include <algorithm>
#include <memory>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "engine/drawing/Png.h"
#include "engine/graphics/Sprite.h"
#include "engine/resources/AssetKind.h"

namespace vantrel {

VANTREL_ASSET_KIND(Texture, "jpg",
                   [](std::string_view data) -> Ref<EngineAsset> { return Jpeg::ReadWithOpacity(data); })
VANTREL_ASSET_KIND(Sprite, "jpg", [](std::string_view data) -> Ref<EngineAsset> {
    return Ref<EngineAsset>(Sprite::Of(Jpeg::ReadWithOpacity(data)).Get());
})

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

/// Reads a picture of the game. The lower half of the file contains the opacity of the upper half: 0 is transparent,
/// and 128 is opaque. `jpeg` in tools/art/paint.py writes these files.
Ref<Texture> Jpeg::ReadWithOpacity(std::string_view data) {
    const auto both = Read(data);
    const int32_t width = both->Width(), height = both->Height() / 2;
    const auto texture = New<Texture>(width, height);
    for (int32_t y = 0; y < height; ++y) {
        const auto* opacity = both->Row(y);
        const auto* color = both->Row(y + height);
        auto* pixel = texture->Row(y);
        for (int32_t x = 0; x < width; ++x) {
            pixel[x] = color[x];
            // JPEG changes each value slightly, so values near the limits mean the limits.
            pixel[x].a = static_cast<uint8_t>(std::clamp((opacity[x].g - 3) * 255 / 122, 0, 255));
        }
    }
    return texture;
}

}
