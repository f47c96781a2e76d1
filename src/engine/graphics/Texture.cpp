#include "engine/graphics/Texture.h"

#include <sys/mman.h>

#include <algorithm>
#include <functional>
#include <utility>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/FrameStep.h"
#include "engine/graphics/PixelReading.h"

namespace vantrel {

VANTREL_TYPE(Texture, EngineAsset)
VANTREL_FRAME_STEP(FrameEnd, [] {
    constexpr int32_t Often = 8;  // in frames
    if (EngineFrame::Current().Number % Often == 0) Texture::FreeUnusedPixels();
})

namespace {

/// The pictures whose pixels are in memory or are being read, and can be read again.
std::vector<Weak<const Texture>>& PicturesInMemory() {
    static auto& pictures = *new std::vector<Weak<const Texture>>();
    return pictures;
}

/// Lets the system provide the memory in pages of 2 MB instead of 4 KB. Large pictures then need much less time.
void UseLargePages(void* memory, size_t size) noexcept {
    constexpr uintptr_t SmallPage = 4 << 10, LargePage = 2 << 20;
    if (size < LargePage) return;
    const auto begin = (reinterpret_cast<uintptr_t>(memory) + SmallPage - 1) & -SmallPage;
    const auto end = (reinterpret_cast<uintptr_t>(memory) + size) & -SmallPage;
    madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
}

}

void Texture::Resize(int32_t width, int32_t height) {
    _width = width;
    _height = height;
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    _pixels = std::vector<Color32>();
    _pixels.reserve(count);
    UseLargePages(_pixels.data(), count * sizeof(Color32));
    _pixels.resize(count);
    Changed();
}

void Texture::Changed() noexcept {
    ++_version;
    // The file doesn't contain the new pixels, so they must stay in memory.
    _read = nullptr;
    _reading = nullptr;
}

void Texture::KeepPixels() const {
    _neededIn = EngineFrame::Current().Number;
    if (!_read || !_pixels.empty() || _reading) return;
    _reading = New<PixelReading>(Name(), _read);
    _reading->Start();
    PicturesInMemory().emplace_back(this);
}

void Texture::ReadPixels() const {
    KeepPixels();
    const auto picture = _reading->Result();
    if (picture && picture->_width == _width && picture->_height == _height) _pixels = std::move(picture->_pixels);
    // A file with a picture of another size is complete, so don't read it again and again.
    if (picture)
        _reading = nullptr;
    else
        _reading->RetryTime = EngineFrame::Current().UnscaledTime + 1;
    // The file may have changed, or couldn't be read before. So forget what was computed from the old pixels.
    _opacityVersion = _columnsVersion = 0;
    // If the file is damaged or now contains a picture of another size, this picture is transparent.
    _pixels.resize(static_cast<size_t>(_width) * static_cast<size_t>(_height));
}

size_t Texture::Bytes() const noexcept {
    return static_cast<size_t>(_width) * static_cast<size_t>(_height) * sizeof(Color32) + (_half ? _half->Bytes() : 0);
}

size_t Texture::FreeUnusedPixels(size_t budget) {
    std::vector<Ref<const Texture>> pictures;
    for (const auto& each : std::exchange(PicturesInMemory(), {}))
        if (auto picture = each.Lock(); picture && picture->_read) pictures.push_back(std::move(picture));
    std::ranges::sort(pictures, std::greater(), [](const auto& picture) { return picture->_neededIn; });
    size_t bytes = 0;
    for (const auto& picture : pictures) {
        // The pictures of the current frame may not be drawn yet, so those of the previous frame are needed too.
        const bool isNeeded = picture->_neededIn >= EngineFrame::Current().Number - 1;
        // The file couldn't be read before. Read it again, and draw the picture again.
        const bool isRetryDue =
            picture->_reading && picture->_reading->RetryTime <= EngineFrame::Current().UnscaledTime;
        if (isRetryDue) ++const_cast<Texture&>(*picture)._version;
        if (!isRetryDue && (isNeeded || bytes + picture->Bytes() <= budget)) {
            bytes += picture->Bytes();
            PicturesInMemory().emplace_back(picture);
            continue;
        }
        picture->_pixels = std::vector<Color32>();
        picture->_reading = nullptr;
        picture->_half = nullptr;
    }
    return bytes;
}

/// Each pixel of the copy is the average of four pixels.
const Texture* Texture::Half() const {
    if (_width <= 1 && _height <= 1) return nullptr;
    if (_half && _halfVersion == _version && _half->_width == (_width + 1) / 2 && _half->_height == (_height + 1) / 2)
        return _half.Get();
    auto half = New<Texture>((_width + 1) / 2, (_height + 1) / 2);
    for (int32_t y = 0; y < half->_height; ++y) {
        // If the height is odd, the last row has no partner and is used twice. The same is true for the last column.
        const int32_t rows[2] = {y * 2, std::min(y * 2 + 1, _height - 1)};
        auto* to = half->Row(y);
        for (int32_t x = 0; x < half->_width; ++x) {
            const int32_t columns[2] = {x * 2, std::min(x * 2 + 1, _width - 1)};
            // Multiply the colours by their opacity, so that transparent pixels influence the average less.
            uint32_t r = 0, g = 0, b = 0, a = 0;
            for (const auto row : rows)
                for (const auto column : columns) {
                    const auto color = At(column, row);
                    r += color.r * color.a;
                    g += color.g * color.a;
                    b += color.b * color.a;
                    a += color.a;
                }
            // If all four pixels are transparent, leave the new pixel unchanged. It is transparent from the beginning.
            if (a == 0) continue;
            const auto mean = [a](uint32_t sum) { return static_cast<uint8_t>((sum + a / 2) / a); };
            to[x] = {mean(r), mean(g), mean(b), static_cast<uint8_t>((a + 2) / 4)};
        }
    }
    _half = half;
    _halfVersion = _version;
    return _half.Get();
}

bool Texture::IsOpaque() const {
    // Checking all pixels is slow, so do this only if they have changed since the last check.
    if (_opacityVersion != _version) {
        _isOpaque = !Pixels().empty() && std::ranges::all_of(_pixels, [](Color32 pixel) { return pixel.a == 255; });
        _opacityVersion = _version;
    }
    return _isOpaque;
}

const std::vector<Texture::Columns>& Texture::VisibleColumns() const {
    if (_columnsVersion == _version) return _visibleColumns;
    _visibleColumns.clear();
    const auto* row = Pixels().data();
    for (int32_t y = 0; y < _height; ++y, row += _width) {
        Columns columns{0, _width};
        while (columns.end > 0 && row[columns.end - 1].a == 0) --columns.end;
        while (columns.first < _width && row[columns.first].a == 0) ++columns.first;
        _visibleColumns.push_back(columns);
    }
    _columnsVersion = _version;
    return _visibleColumns;
}

}
