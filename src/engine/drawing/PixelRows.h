#pragma once

#include "engine/math/Color32.h"

namespace vantrel {

/// The innermost loops of painting, which take nearly all of its time. Each works on a row of pixels. There is a
/// version for each kind of processor, and all versions return exactly the same colours.
struct PixelRows {
    /// A value that changes evenly along a row. `step` is the change per pixel. `start` is the value at the position
    /// `origin`, which `FindPositions` gets.
    struct Line {
        float start = 0, step = 0;
    };
    /// The pixels of a texture, row by row. Positions outside the texture show a repetition of the texture if `repeats`
    /// is true. Otherwise they show the nearest pixel at its edge.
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
    /// Finds the position in a texture for each of `count` pixels in a row of the screen, beginning with the pixel
    /// `first`. In perspective, these positions don't change evenly from pixel to pixel. But `value` (position /
    /// distance from the camera) and `nearness` (1 / distance) do, so a position is `value` divided by `nearness`.
    ///
    /// The lower 16 bits of a result are its fraction. 0 is the centre of the first texture pixel. `halved` is the
    /// number of times that the size of the texture was halved. The array needs space for 7 positions more than
    /// `count`.
    void (*FindPositions)(int32_t* positions, int32_t count, int32_t first, float origin, Line value, Line nearness,
                 int32_t halved);
    /// Writes the colours at `positions` of a texture row to `to`. `from` is only the part of the row that is needed.
    /// It begins with the pixel that has the index `first` in the whole row.
    void (*Stretch)(Color32* to, const Color32* from, int32_t first, const int32_t* positions, int32_t count);
    /// Writes the colours at any positions of a texture to `to`. `across` contains the x positions, and `up` the y
    /// positions.
    void (*Sample)(Color32* to, const Source& source, const int32_t* across, const int32_t* up, int32_t count);
    /// Adds fog to a row: multiplies the row by `color` and then mixes it with `fogColor`. `shares` contains the share
    /// of the fog for each pixel, from 0 (no fog) to 256 (only fog). Like in the results of `FindPositions`, the lower
    /// 16 bits are the fraction. The opacity doesn't change.
    void (*Fade)(Color32* row, const int32_t* shares, int32_t count, Color32 color, Color32 fogColor);
    /// Copies a row and swaps red and blue, as displays need it.
    void (*SwapRedAndBlue)(Color32* to, const Color32* from, int32_t count);

    /// Returns the fastest version for this processor.
    static const PixelRows& Best() noexcept;
    /// Returns the version that works on all processors.
    static const PixelRows& Portable() noexcept;
};

}
