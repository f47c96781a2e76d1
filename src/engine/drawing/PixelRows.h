#pragma once

#include "engine/math/Color32.h"

namespace vantrel {

/// The innermost loops of painting, which take nearly all of its time. Each works on a row of pixels. There is a
/// version for each kind of processor, and all versions return exactly the same colours.
struct PixelRows {
    /// A value that changes evenly along a row. `step` is the change per pixel. `start` is the value at the position
    /// `origin`, a parameter of `FindPositions`.
    struct Line {
        float start = 0, step = 0;
    };
    /// The pixels of a texture, row by row. If `repeats` is true, the texture begins again beyond its edges. Otherwise
    /// its edge pixels continue there.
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
    /// Finds which position of a texture each pixel of a row shows. The row has `count` pixels and begins with the
    /// pixel `first` of the screen.
    ///
    /// Each position is `value` divided by `nearness`. In perspective, `nearness` is 1 / distance from the camera, and
    /// `value` is position / distance. Unlike the position, both change evenly from pixel to pixel. Without
    /// perspective, `nearness` is 1.
    ///
    /// The lower 16 bits of a result are its fraction. 0 is the centre of the first texture pixel. `halved` says how
    /// often the size of the texture was halved. `positions` needs space for `count` + 7 numbers, because 8 are written
    /// at a time.
    void (*FindPositions)(int32_t* positions, int32_t count, int32_t first, float origin, Line value, Line nearness,
                 int32_t halved);
    /// Writes the colours at `positions` of a texture row to `to`. `from` contains only the part of the texture row
    /// that begins with the pixel `first`.
    void (*Stretch)(Color32* to, const Color32* from, int32_t first, const int32_t* positions, int32_t count);
    /// Writes the colours at any positions of a texture to `to`. `across` contains the x positions, and `up` the y
    /// positions. If `count` isn't a multiple of 4, both need space for up to 3 more numbers, because 4 are read at a
    /// time.
    void (*Sample)(Color32* to, const Source& source, const int32_t* across, const int32_t* up, int32_t count);
    /// Multiplies a row by a colour that changes evenly. `first` is the number of its first pixel. `color` contains
    /// red, green, blue and the opacity at pixel 0, and `step` their change per pixel. Their lower 16 bits are the
    /// fraction.
    void (*Tint)(Color32* row, int32_t count, int32_t first, const uint32_t (&color)[4], const uint32_t (&step)[4]);
    /// Copies a row and swaps red and blue, as displays need it.
    void (*SwapRedAndBlue)(Color32* to, const Color32* from, int32_t count);

    /// Returns the fastest version for this processor.
    static const PixelRows& Best() noexcept;
    /// Returns the version that works on all processors.
    static const PixelRows& Portable() noexcept;
};

}
