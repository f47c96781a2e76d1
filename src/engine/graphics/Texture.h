#pragma once

#include <vector>

#include "base/Action.h"
#include "engine/EngineAsset.h"
#include "engine/math/Color32.h"

namespace vantrel {

class PixelReading;

/// A picture in memory. Row 0 is the lowest one.
///
/// The pixels of a picture from a file are read when they are needed for the first time. If such pictures take more
/// memory than `Budget`, those that weren't visible for the longest time lose their pixels. These are read again later.
class Texture : public EngineAsset {
    VANTREL_OBJECT(Texture)
public:
    /// The memory for the pixels of pictures from files, in bytes. It can only be exceeded by visible pictures.
    static constexpr size_t Budget = 128 << 20;

    Texture() = default;
    Texture(int32_t width, int32_t height) { Resize(width, height); }
    /// Creates a picture from a file. `read` reads its pixels, possibly on another thread.
    Texture(const String& file, int32_t width, int32_t height, Func<Ref<Texture>()> read)
        : EngineAsset(file), _width(width), _height(height), _read(std::move(read)) {}

    int32_t Width() const noexcept { return _width; }
    int32_t Height() const noexcept { return _height; }
    /// Changes the size and deletes all pixels.
    void Resize(int32_t width, int32_t height);
    Color32 At(int32_t x, int32_t y) const { return Pixels()[static_cast<size_t>(y) * _width + x]; }
    Color32* Row(int32_t y) { return const_cast<Color32*>(Pixels().data()) + static_cast<size_t>(y) * _width; }
    /// Returns all pixels. This can take some milliseconds if they must be read from a file.
    const std::vector<Color32>& Pixels() const {
        if (_read && _pixels.empty()) ReadPixels();
        return _pixels;
    }
    /// Keeps the pixels in memory during this frame and the next one. If they are missing, begins to read them in the
    /// background.
    void KeepPixels() const;
    /// Returns a copy with half the width and height. It is used for drawing the texture small. You can halve the copy
    /// again. Returns null if the texture has only one pixel. The copy is kept until the pixels change or are freed.
    const Texture* Half() const;
    /// Returns true if no pixel is transparent. The result is kept until the pixels change.
    bool IsOpaque() const;
    /// The columns of a row from `first` to `end` - 1.
    struct Columns {
        int32_t first, end;
    };
    /// Returns the visible columns of each row. All pixels beside them are completely transparent. If the whole row is
    /// transparent, `first` isn't below `end`. The result is kept until the pixels change.
    const std::vector<Columns>& VisibleColumns() const;
    /// Call this after you have changed pixels.
    void Changed() noexcept;
    /// Grows with each change. Use it to find out whether a copy of the pixels is outdated.
    uint32_t Version() const noexcept { return _version; }

    /// Frees pixels that can be read again, until the others fit into the budget. Begins with the pictures that weren't
    /// visible for the longest time. Returns the memory that the others take, in bytes.
    static size_t FreeUnusedPixels(size_t budget = Budget);

protected:
    void Free() override { Resize(0, 0); }

private:
    void ReadPixels() const;
    size_t Bytes() const noexcept;

    int32_t _width = 0;
    int32_t _height = 0;
    mutable std::vector<Color32> _pixels;
    Func<Ref<Texture>()> _read;          // null if the picture isn't from a file, or if its pixels were changed
    mutable Ref<PixelReading> _reading;  // null after the pixels have been read
    mutable int32_t _neededIn = 0;       // number of the last frame that needed the pixels
    uint32_t _version = 1;
    mutable Ref<Texture> _half;
    mutable uint32_t _halfVersion = 0;
    mutable bool _isOpaque = false;
    mutable uint32_t _opacityVersion = 0;  // version of the pixels for which `_isOpaque` was found out
    mutable std::vector<Columns> _visibleColumns;
    mutable uint32_t _columnsVersion = 0;  // version of the pixels for which `_visibleColumns` was found out
};

}
