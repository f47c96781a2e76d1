#pragma once

#include "engine/math/Color32.h"

namespace vantrel {

/// The innermost loops of painting, which take nearly all of its time. Each works on a row of pixels. There is a
/// version for each kind of processor, and all versions return exactly the same colours.
struct PixelRows {
    /// A value that changes evenly along a row. `start` is the value at the origin.
    struct Line {
        float start = 0, step = 0;
    };
    /// The pixels of a texture, row by row. Outside the texture, it is repeated if `repeats` is true. Otherwise its
    /// edge pixels continue.
    struct Source {
        const Color32* pixels;
        int32_t width, height;
        bool repeats;
    };

    /// Multiplies the row `from` by a colour and paints it over the row `to`.
    void (*Blend)(Color32* to, const Color32* from, int32_t count, Color32 color);
    void (*Fill)(Color32* to, int32_t count, Color32 color);
    /// Mixes two rows. `part` is the share of the second row, from 0 to 256.
    void (*Mix)(Color32* to, const Color32* first, const Color32* second, int32_t count, int32_t part);
    /// Finds the position in a texture for each of `count` pixels in a row of the screen. `first` is the first pixel. A
    /// position is `value` divided by `nearness`, which both change evenly with the distance from `origin`. The size of
    /// the texture was halved `halved` times. The results have 16 bits for fractions, and 0 is the centre of the first
    /// texture pixel. Writes up to 7 positions more than `count`.
    void (*FindPositions)(int32_t* positions, int32_t count, int32_t first, float origin, Line value, Line nearness,
                 int32_t halved);
    /// Writes the colours at these positions of a texture row to `to`. The positions count from the start of the row,
    /// but `from` points to the pixel with the index `first`.
    void (*Stretch)(Color32* to, const Color32* from, int32_t first, const int32_t* positions, int32_t count);
    /// Writes the colours at positions anywhere in a texture to `to`.
    void (*Sample)(Color32* to, const Source& source, const int32_t* across, const int32_t* up, int32_t count);
    /// Adds fog to a row: multiplies the row by `color` and then mixes it with `fogColor`. `shares` contains the share
    /// of the fog for each pixel. The shares go from 0 to 256 and have 16 bits for fractions, like the results of
    /// `FindPositions`. The opacity doesn't change.
    void (*Fade)(Color32* row, const int32_t* shares, int32_t count, Color32 color, Color32 fogColor);
    /// Copies a row and swaps red and blue, as displays need it.
    void (*SwapRedAndBlue)(Color32* to, const Color32* from, int32_t count);

    /// Returns the fastest version for this processor.
    static const PixelRows& Best() noexcept;
    /// Returns the version that works on all processors.
    static const PixelRows& Portable() noexcept;
};

}
