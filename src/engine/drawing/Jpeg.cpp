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

namespace {

/// A JPEG file that is being read.
class File {
public:
    /// Reads the size of the picture from the beginning of the file.
    explicit File(std::string_view data) : _data(data) {
        int sampling, colours;
        Check(tjDecompressHeader3(_reader.get(), Bytes(), data.size(), &width, &height, &sampling, &colours));
        if (width <= 0 || height <= 0) throw FormatException("JPEG: it has no size");
        constexpr int32_t MaxSide = Png::MaxSide;
        if (width > MaxSide || height > MaxSide)
            throw FormatException(Format("JPEG: {0} x {1} pixels are too many", width, height));
    }
    void ReadPixels(Texture& to) const {
        Check(tjDecompress2(_reader.get(), Bytes(), _data.size(), reinterpret_cast<unsigned char*>(to.Row(0)), width, 0,
                            height, TJPF_RGBA, TJFLAG_BOTTOMUP));
    }

    int width = 0, height = 0;

private:
    const unsigned char* Bytes() const noexcept { return reinterpret_cast<const unsigned char*>(_data.data()); }
    void Check(int result) const {
        // Ignore small errors, because the picture can still be shown.
        if (result != 0 && tjGetErrorCode(_reader.get()) == TJERR_FATAL)
            throw FormatException(Format("JPEG: {0}", tjGetErrorStr2(_reader.get())));
    }

    const std::unique_ptr<void, decltype(&tjDestroy)> _reader{tjInitDecompress(), &tjDestroy};
    const std::string_view _data;
};

/// Returns a picture of the game. Its pixels are read when they are needed.
Ref<Texture> Open(const AssetFile& file) {
    const auto data = file.Read();
    const File both(data);  // The lower half of the file contains the opacity.
    return New<Texture>(file.Path, both.width, both.height / 2,
                        [file] { return Jpeg::ReadWithOpacity(file.Read()); });
}

}

VANTREL_ASSET_KIND(Texture, "jpg", [](const AssetFile& file) -> Ref<EngineAsset> { return Open(file); })
VANTREL_ASSET_KIND(Sprite, "jpg",
                   [](const AssetFile& file) { return Ref<EngineAsset>(Sprite::Of(Open(file)).Get()); })

/// Converts a JPEG file to a texture. Throws if the file is damaged or the picture is too large.
Ref<Texture> Jpeg::Read(std::string_view data) {
    const File file(data);
    const auto texture = New<Texture>(file.width, file.height);
    file.ReadPixels(*texture);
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
