#pragma once

#include "engine/math/Color32.h"

namespace vantrel {

/// The loops over a row of pixels in which nearly all time of painting goes. All processors come to the same colours.
struct PixelRows {
    /// A value that changes evenly along a row: `start` at its origin.
    struct Line {
        float start = 0, step = 0;
    };
    /// A texture's pixels, row by row. Beyond its edges it either goes on as there or repeats.
    struct Source {
        const Color32* pixels;
        int32_t width, height;
        bool repeats;
    };

    /// Paints one row over another, multiplied by a colour.
    void (*Blend)(Color32* to, const Color32* from, int32_t count, Color32 color);
    void (*Fill)(Color32* to, int32_t count, Color32 color);
    /// The colours between two rows: `part` of 256 of the second, the rest of the first.
    void (*Mix)(Color32* to, const Color32* first, const Color32* second, int32_t count, int32_t part);
    /// Where the pixels from `first` on lie in a texture that is halved so often: `value` / `nearness`, both told from
    /// `origin`. Places count from the centre of the texture's first pixel and have 16 bits for the part of a pixel.
    /// Writes up to 7 more than `count`.
    void (*Find)(int32_t* places, int32_t count, int32_t first, float origin, Line value, Line nearness,
                 int32_t halved);
    /// The colours at such places of a row, of which `from` is the pixel with the number `first`.
    void (*Stretch)(Color32* to, const Color32* from, int32_t first, const int32_t* places, int32_t count);
    /// The colours at places all over a texture.
    void (*Look)(Color32* to, const Source& source, const int32_t* across, const int32_t* up, int32_t count);
    /// Multiplies a row by a colour, and then lets it fade into another one: `parts` of 256 and 16 bits for the part of
    /// one, as `Find` tells them. It stays as transparent as it is.
    void (*Fade)(Color32* row, const int32_t* parts, int32_t count, Color32 color, Color32 into);
    /// With red and blue in each other's place, as displays want them.
    void (*Swap)(Color32* to, const Color32* from, int32_t count);

    /// The fastest that this processor can.
    static const PixelRows& Best() noexcept;
    /// What every processor can.
    static const PixelRows& Usual() noexcept;
};

}
