#include "engine/drawing/Png.h"

#include <png.h>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/resources/AssetKind.h"

namespace vantrel {

namespace {

/// A picture of libpng that frees its memory in the destructor. After an error, libpng doesn't free the memory itself.
struct Image : png_image {
    Image() : png_image() { version = PNG_IMAGE_VERSION; }
    ~Image() { png_image_free(this); }
    [[noreturn]] void Fail() const { throw FormatException(Format("PNG: {0}", String(message))); }
    /// Reads the size of the picture from the beginning of its file.
    void Begin(std::string_view data) {
        if (!png_image_begin_read_from_memory(this, data.data(), data.size())) Fail();
        if (width > Png::MaxSide || height > Png::MaxSide)
            throw FormatException(Format("PNG: {0} x {1} pixels are too many", width, height));
    }
};

/// Returns the distance between two rows in bytes. It is negative, because files store the upper row first, but
/// textures the lower row.
int32_t Stride(const Image& image) { return -static_cast<int32_t>(image.width) * 4; }

/// Returns the picture of a file. Its pixels are read when they are needed.
Ref<Texture> Open(const AssetFile& file, std::string_view data) {
    Image image;
    image.Begin(data);
    return New<Texture>(file.Path, static_cast<int32_t>(image.width), static_cast<int32_t>(image.height),
                        [file] { return Png::Read(file.Read()); });
}

}

VANTREL_ASSET_KIND(Texture, "png", [](const AssetFile& file) -> Ref<EngineAsset> { return Open(file, file.Read()); })
VANTREL_ASSET_KIND(Sprite, "png", [](const AssetFile& file) -> Ref<EngineAsset> {
    const auto data = file.Read();
    const auto sprite = Sprite::Of(Open(file, data));
    sprite->PixelsPerUnit = Png::PixelsPerUnit(data);
    return Ref<EngineAsset>(sprite.Get());
})

/// Converts a PNG file to a texture. Throws if the file is damaged or the picture is too large.
Ref<Texture> Png::Read(std::string_view data) {
    Image image;
    image.Begin(data);
    image.format = PNG_FORMAT_RGBA;
    const auto texture = New<Texture>(static_cast<int32_t>(image.width), static_cast<int32_t>(image.height));
    if (!png_image_finish_read(&image, nullptr, texture->Row(0), Stride(image), nullptr)) image.Fail();
    return texture;
}

float Png::PixelsPerUnit(std::string_view data) noexcept {
    const auto number = [&](size_t at) {
        uint32_t value = 0;
        for (size_t i = at; i < at + 4; ++i) value = value << 8 | static_cast<uint8_t>(data[i]);
        return value;
    };
    // After the signature, the file consists of parts: 4 bytes with the length of the data, 4 bytes with the name, the
    // data, and a checksum of 4 bytes.
    constexpr size_t SignatureSize = 8, PartOverhead = 12, ResolutionSize = 9;
    for (size_t at = SignatureSize; at + PartOverhead + ResolutionSize <= data.size();
         at += PartOverhead + number(at)) {
        const auto name = data.substr(at + 4, 4);
        // "pHYs" contains the resolution. If it exists, it comes before the pixels, which begin with "IDAT".
        if (name == "pHYs" && number(at + 8) > 0) return static_cast<float>(number(at + 8));
        if (name == "IDAT") break;
    }
    return 100;
}

/// Returns the picture as a PNG file.
std::string Png::Write(const Texture& picture) {
    Image image;
    image.width = static_cast<uint32_t>(picture.Width());
    image.height = static_cast<uint32_t>(picture.Height());
    image.format = PNG_FORMAT_RGBA;
    // The flag `PNG_IMAGE_FLAG_FAST` reduces the time to a quarter. The files are about a tenth larger.
    image.flags = PNG_IMAGE_FLAG_FAST;
    // Reserve the largest possible size. The real size is known after the writing.
    std::string data(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = data.size();
    if (!png_image_write_to_memory(&image, data.data(), &size, 0, picture.Pixels().data(), Stride(image), nullptr))
        image.Fail();
    data.resize(size);
    return data;
}

}
