#include "engine/drawing/PixelRows.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

// GCC warns that passing wide vectors to functions isn't portable. This doesn't matter here, because all such functions
// are inlined.
#pragma GCC diagnostic ignored "-Wpsabi"
#define INLINE [[gnu::always_inline]] static inline

namespace vantrel {

namespace {

static_assert(std::endian::native == std::endian::little);

// Vectors with the data of `Count` pixels. `Bytes` has 8 bits for each colour component, like a texture. `Words` has 16
// bits for each component, because the product of two components needs them. `SignedWords` is like `Words`, but its
// numbers can be negative. `Whole` has one number for each pixel.
template <int Count>
using Bytes [[gnu::vector_size(Count * 4)]] = uint8_t;
template <int Count>
using Words [[gnu::vector_size(Count * 8)]] = uint16_t;
template <int Count>
using Whole [[gnu::vector_size(Count * 4)]] = uint32_t;
template <int Count>
using SignedWords [[gnu::vector_size(Count * 8)]] = int16_t;

using Floats [[gnu::vector_size(32)]] = float;
using Ints [[gnu::vector_size(32)]] = int32_t;

constexpr uint32_t Alpha = 0xff000000;

template <int Count>
struct Pixels {
    using B = Bytes<Count>;
    using W = Words<Count>;
    using D = Whole<Count>;

    /// Converts every `Step`-th pixel to 16-bit numbers, beginning with the pixel `First`. Interleaves the bytes with
    /// zeros. GCC needs one or two instructions for this, but up to five for `__builtin_convertvector`.
    template <int First, int Step, size_t... Indices>
    INLINE W Widen(const auto& bytes, std::index_sequence<Indices...>) {
        constexpr auto ByteAt = [](size_t i) { return (i / 4 * Step + First) * 4 + i % 4; };
        return reinterpret_cast<W>(__builtin_shufflevector(
            bytes, std::decay_t<decltype(bytes)>{}, (ByteAt(Indices / 2) + Indices % 2 * sizeof bytes)...));
    }
    template <int First = 0, int Step = 1>
    INLINE W Widen(const auto& bytes) {
        return Widen<First, Step>(bytes, std::make_index_sequence<Count * 8>());
    }
    INLINE W Load(const Color32* from) {
        B bytes;
        std::memcpy(&bytes, from, sizeof bytes);
        return Widen(bytes);
    }
    INLINE void Store(Color32* to, const W& words) {
        const auto bytes = __builtin_convertvector(words, B);
        std::memcpy(static_cast<void*>(to), &bytes, sizeof bytes);
    }
    INLINE W All(Color32 color) {
        return Widen(reinterpret_cast<B>(D{} + std::bit_cast<uint32_t>(color)));
    }
    /// Copies the value of each pixel to all four components of the pixel. A multiplication by the result then changes
    /// all components of a pixel by the same factor. Values must be below 65536.
    INLINE W Spread(D values) {
        values |= values << 16;
        Whole<Count * 2> all;
        if constexpr (Count == 4)
            all = __builtin_shufflevector(values, values, 0, 0, 1, 1, 2, 2, 3, 3);
        else
            all = __builtin_shufflevector(values, values, 0, 0, 1, 1);
        return reinterpret_cast<W>(all);
    }
    /// Converts values from 0 to 255 to factors from 0 to 256. A product must then be divided by 256 instead of 255,
    /// which is a fast shift by 8 bits.
    INLINE W Factors(const W& parts) { return parts + (parts >> 7); }
    INLINE W AlphaOfEach(const W& pixels) {
        if constexpr (Count == 4)
            return __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7, 11, 11, 11, 11, 15, 15, 15, 15);
        else
            return __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7);
    }
    /// Paints pixels over opaque ones. The result is opaque too.
    INLINE W Blend(const W& over, const W& under) {
        const auto alpha = Factors(AlphaOfEach(over));
        return ((over | All({0, 0, 0, 255})) * alpha + under * (256 - alpha)) >> 8;
    }
    /// Returns true if all pixels are completely opaque.
    INLINE bool AreOpaque(const Color32* pixels) {
        uint64_t all = ~uint64_t{}, pair;
        for (int i = 0; i < Count; i += 2, all &= pair) std::memcpy(&pair, pixels + i, sizeof pair);
        return (~all & (uint64_t{Alpha} << 32 | Alpha)) == 0;
    }
    /// Returns true if all pixels are completely transparent.
    INLINE bool AreClear(const Color32* pixels) {
        uint64_t all = 0, pair;
        for (int i = 0; i < Count; i += 2, all |= pair) std::memcpy(&pair, pixels + i, sizeof pair);
        return (all & (uint64_t{Alpha} << 32 | Alpha)) == 0;
    }
};

/// Returns the colour that appears when `over` is painted over `under`. Both can be transparent.
Color32 Over(Color32 over, Color32 under) {
    if (over.a == 0) return under;
    // The more opaque `over` is, the less of `under` remains visible.
    const uint32_t overWeight = over.a * 255u, underWeight = under.a * (255u - over.a), sum = overWeight + underWeight;
    const auto mix = [&](uint32_t a, uint32_t b) {
        return static_cast<uint8_t>((a * overWeight + b * underWeight + sum / 2) / sum);
    };
    return {mix(over.r, under.r), mix(over.g, under.g), mix(over.b, under.b), static_cast<uint8_t>((sum + 127) / 255)};
}

/// Paints a colour over one pixel. The result must equal that of the vector code, which paints several pixels at once.
/// Otherwise the last pixels of a row would look different.
void BlendOne(Color32& to, Color32 over) {
    if (to.a != 255) {
        to = Over(over, to);
        return;
    }
    // Convert the opacity from 0-255 to 0-256. Then a shift by 8 bits replaces a slow division.
    const uint32_t alpha = over.a + (over.a >> 7);
    const auto mix = [alpha](uint32_t a, uint32_t b) {
        return static_cast<uint8_t>((a * alpha + b * (256 - alpha)) >> 8);
    };
    to = {mix(over.r, to.r), mix(over.g, to.g), mix(over.b, to.b), 255};
}

Color32 Times(Color32 a, Color32 b) {
    const auto times = [](uint32_t x, uint32_t y) { return static_cast<uint8_t>(x * (y + (y >> 7)) >> 8); };
    return {times(a.r, b.r), times(a.g, b.g), times(a.b, b.b), times(a.a, b.a)};
}

/// Multiplies the row `from` by a colour and paints it over the row `to`. Handles `Count` pixels at a time and the rest
/// one by one.
template <int Count>
INLINE void BlendRow(Color32* to, const Color32* from, int32_t count, Color32 color) {
    using P = Pixels<Count>;
    const auto factors = P::Factors(P::All(color));
    const bool isWhite = color == Color32{255, 255, 255, 255}, isOpaque = color.a == 255;
    int32_t i = 0;
    for (; i + Count <= count; i += Count) {
        // Multiplying by white changes nothing, and opaque pixels replace those below them. So it is enough to copy
        // them, which is faster. The ground of the map consists of such pixels.
        if (isWhite && P::AreOpaque(from + i)) {
            std::copy_n(from + i, Count, to + i);
            continue;
        }
        // Opaque pixels stay opaque if `color` is opaque too. So it is enough to multiply them.
        if (isOpaque && P::AreOpaque(from + i)) {
            P::Store(to + i, P::Load(from + i) * factors >> 8);
            continue;
        }
        // Transparent pixels change nothing.
        if (P::AreClear(from + i)) continue;
        // `P::Blend` is fast, but it can only paint over opaque pixels. Paint over others one by one.
        if (P::AreOpaque(to + i))
            P::Store(to + i, P::Blend(P::Load(from + i) * factors >> 8, P::Load(to + i)));
        else
            for (int32_t each = i; each < i + Count; ++each) BlendOne(to[each], Times(from[each], color));
    }
    if (i == count) return;
    // Fewer than `Count` pixels remain. Add others to them, because painting a whole block is faster than painting
    // single pixels.
    Color32 last[Count], over[Count];
    for (int32_t each = 0; each < Count; ++each) {
        const bool isInside = i + each < count;
        last[each] = isInside ? to[i + each] : Color32{0, 0, 0, 255};
        over[each] = isInside ? from[i + each] : Color32{0, 0, 0, 0};
    }
    if (P::AreOpaque(last)) {
        P::Store(last, P::Blend(P::Load(over) * factors >> 8, P::Load(last)));
        for (int32_t each = 0; i + each < count; ++each) to[i + each] = last[each];
    } else {
        for (; i < count; ++i) BlendOne(to[i], Times(from[i], color));
    }
}

/// Paints one colour over the row `to`.
template <int Count>
INLINE void FillRow(Color32* to, int32_t count, Color32 color) {
    if (color.a == 255) return static_cast<void>(std::fill_n(to, count, color));
    using P = Pixels<Count>;
    const auto over = P::All(color), alpha = P::Factors(P::AlphaOfEach(over));
    // Mix `color` with the old pixels. The more opaque `color` is, the larger is its weight `alpha`. Opaque pixels must
    // stay opaque, so mix their opacity with 255 and not with the opacity of `color`.
    const auto newPart = (over | P::All({0, 0, 0, 255})) * alpha, oldWeight = 256 - alpha;
    int32_t i = 0;
    for (; i + Count <= count; i += Count) {
        if (P::AreOpaque(to + i))
            P::Store(to + i, (newPart + P::Load(to + i) * oldWeight) >> 8);
        else
            for (int32_t each = i; each < i + Count; ++each) BlendOne(to[each], color);
    }
    for (; i < count; ++i) BlendOne(to[i], color);
}

/// Mixes two rows. `part` is the share of the second one, from 0 to 256.
template <int Count>
INLINE void MixRows(Color32* to, const Color32* first, const Color32* second, int32_t count, int32_t part) {
    using P = Pixels<Count>;
    const auto secondPart = static_cast<uint16_t>(part), firstPart = static_cast<uint16_t>(256 - part);
    int32_t i = 0;
    for (; i + Count <= count; i += Count)
        P::Store(to + i, (P::Load(first + i) * firstPart + P::Load(second + i) * secondPart) >> 8);
    for (; i < count; ++i) {
        const auto mix = [&](uint32_t a, uint32_t b) {
            return static_cast<uint8_t>((a * firstPart + b * secondPart) >> 8);
        };
        to[i] = {mix(first[i].r, second[i].r), mix(first[i].g, second[i].g), mix(first[i].b, second[i].b),
                 mix(first[i].a, second[i].a)};
    }
}

/// Finds the position in a texture for each pixel of a row, 8 at a time. `PixelRows::FindPositions` explains the
/// parameters.
INLINE void FindPositionsInRow(int32_t* positions, int32_t count, int32_t first, float origin, PixelRows::Line value,
                    PixelRows::Line nearness, int32_t halved) {
    constexpr Floats Least = Floats{} - 32767.0f, Most = Floats{} + 32767.0f;
    Floats pixel = Floats{0.5f, 1.5f, 2.5f, 3.5f, 4.5f, 5.5f, 6.5f, 7.5f} + static_cast<float>(first);
    for (int32_t i = 0; i < count; i += 8, pixel += 8.0f) {
        const Floats fromOrigin = pixel - origin;
        // Divide `value` by `nearness`. Then subtract half a pixel, because position 0 is the centre of the first
        // texture pixel, not its edge.
        Floats found =
            (value.start + value.step * fromOrigin) * (1.0f / (nearness.start + nearness.step * fromOrigin)) - 0.5f;
        // Limit the positions, because they have only 16 bits before the fraction.
        found = found > Least ? found : Least;
        found = found < Most ? found : Most;
        // Convert the positions to whole numbers whose lower 16 bits are the fraction.
        auto place = __builtin_convertvector(found * 65536.0f, Ints);
        // If a reduced copy of the texture is used, the positions must be reduced too. A distance from the edge of the
        // texture can simply be halved, but position 0 is half a pixel (32768) from the edge. So add half a pixel
        // before, and subtract it again afterwards.
        if (halved) place = ((place + 32768) >> halved) - 32768;
        std::memcpy(positions + i, &place, sizeof place);
    }
}

/// `Count` pairs of neighbouring pixels in a texture. If a position lies between two pixels, its colour is mixed from
/// both.
template <int Count>
struct NeighbourPairs {
    using P = Pixels<Count>;
    using W = typename P::W;
    Whole<Count * 2> pairs;

    /// Reads two neighbouring pixels as one number.
    INLINE uint64_t Read(const Color32* left) {
        uint64_t pair;
        std::memcpy(&pair, left, sizeof pair);
        return pair;
    }
    /// Creates the object from the pairs that `pairAt` returns for the indices from 0 to `Count` - 1. Puts the pairs
    /// directly into a vector. Writing them to an array and then loading the array as a vector would be slower.
    INLINE NeighbourPairs Of(const auto& pairAt) {
        using Numbers [[gnu::vector_size(Count * 8)]] = uint64_t;
        Numbers numbers;
        if constexpr (Count == 4)
            numbers = Numbers{pairAt(0), pairAt(1), pairAt(2), pairAt(3)};
        else
            numbers = Numbers{pairAt(0), pairAt(1)};
        return {reinterpret_cast<Whole<Count * 2>>(numbers)};
    }
    /// Returns how much of the second pixel must be mixed in at each position, from 0 to 255. The lower 16 bits of a
    /// position are its fraction, and the result consists of the upper 8 of them.
    INLINE W Parts(const int32_t* positions) {
        typename P::D parts;
        std::memcpy(&parts, positions, sizeof parts);
        return P::Spread(parts >> 8 & 255);
    }
    /// Returns the left pixels of all pairs if `Side` is 0, and the right ones if it is 1.
    template <int Side>
    [[gnu::always_inline]] inline W PixelsOn() const {
        return P::template Widen<Side, 2>(reinterpret_cast<Bytes<Count * 2>>(pairs));
    }
    /// Returns (a * (256 - part) + b * part) / 256. Intermediate results can overflow, but the final sum is correct,
    /// because it fits into 16 bits.
    INLINE W Mix(const W& a, const W& b, const W& part) { return ((a << 8) + (b - a) * part) >> 8; }
};

/// Reads the colours at `Count` positions of a texture row. Each colour is mixed from the two pixels around its
/// position. `from` contains only the part of the row that begins with the pixel `first`.
template <int Count>
INLINE void StretchSome(Color32* to, const Color32* from, int32_t first, const int32_t* positions) {
    using Pairs = NeighbourPairs<Count>;
    const auto pairs = Pairs::Of([&](int i) __attribute__((always_inline)) {
        return Pairs::Read(from + ((positions[i] >> 16) - first));
    });
    Pairs::P::Store(to,
                    Pairs::Mix(pairs.template PixelsOn<0>(), pairs.template PixelsOn<1>(), Pairs::Parts(positions)));
}

/// Reads the colours at all positions of a texture row, in blocks of `Count` pixels. `StretchSome` always writes a
/// whole block, so an incomplete last block is first written to a separate array.
template <int Count>
INLINE void StretchRow(Color32* to, const Color32* from, int32_t first, const int32_t* positions, int32_t count) {
    int32_t i = 0;
    for (; i + Count <= count; i += Count) StretchSome<Count>(to + i, from, first, positions + i);
    if (i == count) return;
    Color32 last[Count];
    int32_t at[Count];
    for (int32_t each = 0; each < Count; ++each) at[each] = positions[std::min(i + each, count - 1)];
    StretchSome<Count>(last, from, first, at);
    std::copy_n(last, count - i, to + i);
}

/// Divides a row into blocks of `Count` pixels, and calls `change` with each block and the index of its first pixel.
/// `change` always writes a whole block, so an incomplete last block is changed in a separate array.
template <int Count>
INLINE void ForEachBlock(Color32* row, int32_t count, const auto& change) {
    int32_t i = 0;
    for (; i + Count <= count; i += Count) change(row + i, i);
    if (i == count) return;
    Color32 last[Count];
    std::copy_n(row + i, count - i, last);
    change(last, i);
    std::copy_n(last, count - i, row + i);
}

INLINE int32_t Within(int32_t pixel, int32_t size, bool repeats) {
    if (pixel >= 0 && pixel < size) return pixel;
    if (!repeats) return std::clamp(pixel, 0, size - 1);
    // A division takes longer than everything else here. A size that is a power of 2 doesn't need it.
    if ((size & (size - 1)) == 0) return pixel & (size - 1);
    const int32_t rest = pixel % size;
    return rest < 0 ? rest + size : rest;
}

/// Reads the colours at `Count` positions of a texture. `across` contains the x positions, and `up` the y positions.
/// Each colour is mixed from the four pixels around its position.
template <int Count>
INLINE void SampleSome(Color32* to, const PixelRows::Source& source, const int32_t* across, const int32_t* up) {
    using Pairs = NeighbourPairs<Count>;
    // Returns the left and the right pixel at a position, from the lower row (0) or the upper one (1).
    const auto pairAt = [&](int i, int32_t isUpper) __attribute__((always_inline)) {
        // The lower 16 bits of a position are its fraction.
        const int32_t y = Within((up[i] >> 16) + isUpper, source.height, source.repeats);
        int32_t x = across[i] >> 16;
        if (source.repeats) x = Within(x, source.width, source.repeats);
        const auto* row = source.pixels + static_cast<size_t>(y) * source.width;
        if (x >= 0 && x + 1 < source.width) return Pairs::Read(row + x);
        // At the edge of the texture, the two pixels aren't next to each other in memory.
        const Color32 pair[2] = {row[Within(x, source.width, source.repeats)],
                                 row[Within(x + 1, source.width, source.repeats)]};
        return Pairs::Read(pair);
    };
    const auto low = Pairs::Of([&](int i) __attribute__((always_inline)) { return pairAt(i, 0); }),
               high = Pairs::Of([&](int i) __attribute__((always_inline)) { return pairAt(i, 1); });
    // First mix the lower with the upper pixels, and then the left with the right ones.
    const auto part = Pairs::Parts(up);
    const auto left = Pairs::Mix(low.template PixelsOn<0>(), high.template PixelsOn<0>(), part),
               right = Pairs::Mix(low.template PixelsOn<1>(), high.template PixelsOn<1>(), part);
    Pairs::P::Store(to, Pairs::Mix(left, right, Pairs::Parts(across)));
}

/// Reads the colours at all positions of a texture.
template <int Count>
INLINE void SampleRow(Color32* to, const PixelRows::Source& source, const int32_t* across, const int32_t* up,
                    int32_t count) {
    ForEachBlock<Count>(to, count, [&](Color32* block, int32_t i) __attribute__((always_inline)) {
        SampleSome<Count>(block, source, across + i, up + i);
    });
}

/// Multiplies `Count` pixels by `colors`, whose lower 6 bits are the fraction.
template <int Count>
INLINE void TintSome(Color32* row, const Words<Count>& colors) {
    using P = Pixels<Count>;
    using Parts = SignedWords<Count>;
    // Rounding errors can lead to colours that are slightly below 0 or above 255.
    auto parts = reinterpret_cast<Parts>(colors) >> 6;
    parts = parts > 0 ? parts : Parts{};
    parts = parts < 255 ? parts : Parts{} + 255;
    P::Store(row, P::Load(row) * P::Factors(reinterpret_cast<Words<Count>>(parts)) >> 8);
}

/// Multiplies a row by a colour that changes evenly. `PixelRows::Tint` explains the parameters.
template <int Count>
INLINE void TintRow(Color32* row, int32_t count, int32_t first, const uint32_t (&color)[4], const uint32_t (&step)[4]) {
    // Returns a vector with the same four numbers for each pixel. `partAt` returns each number with a fraction of 16
    // bits. A `Words` has less space, so only 6 bits of the fraction remain.
    const auto repeatForPixels = [](const auto& partAt) __attribute__((always_inline)) {
        using Numbers [[gnu::vector_size(Count * 8)]] = uint64_t;
        uint64_t all = 0;
        for (int part = 3; part >= 0; --part) all = all << 16 | (partAt(part) >> 10 & 0xffff);
        return reinterpret_cast<Words<Count>>(Numbers{} + all);
    };
    Words<Count> places;
    for (int i = 0; i < Count * 4; ++i) places[i] = static_cast<uint16_t>(i / 4);
    const auto change = repeatForPixels([&](int part) { return step[part]; });
    // Vectors of small numbers are fast, but their rounding errors grow from pixel to pixel. So begin again with the
    // exact colour after each section.
    constexpr int32_t Section = 64;
    while (count > 0) {
        const int32_t within = first & (Section - 1), length = std::min(count, Section - within);
        const auto start = static_cast<uint32_t>(first - within);
        auto colors = repeatForPixels([&](int part) { return color[part] + step[part] * start; }) +
                      change * (places + static_cast<uint16_t>(within));
        ForEachBlock<Count>(row, length, [&](Color32* block, int32_t) __attribute__((always_inline)) {
            TintSome<Count>(block, colors);
            colors += change * Count;
        });
        row += length;
        first += length;
        count -= length;
    }
}

/// Copies a row and swaps red and blue.
INLINE void SwapRow(Color32* to, const Color32* from, int32_t count) {
    // Red is the lowest byte of a pixel, and blue is the third one.
    const auto swap = [](const auto& pixels) __attribute__((always_inline)) {
        return (pixels & 0xff00ff00) | (pixels >> 16 & 0xff) | (pixels << 16 & 0xff0000);
    };
    int32_t i = 0;
    for (; i + 8 <= count; i += 8) {
        Whole<8> pixels;
        std::memcpy(&pixels, from + i, sizeof pixels);
        pixels = swap(pixels);
        std::memcpy(static_cast<void*>(to + i), &pixels, sizeof pixels);
    }
    for (; i < count; ++i) to[i] = std::bit_cast<Color32>(swap(std::bit_cast<uint32_t>(from[i])));
}

// Defines the functions of one version of `PixelRows`. `Count` is the number of pixels that are computed at once. There
// is a version for all processors and a faster one for those with AVX2.
#define ROWS(Name, Count, ...)                                                                                         \
    struct Name {                                                                                                      \
        __VA_ARGS__ static void Blend(Color32* to, const Color32* from, int32_t count, Color32 color) {                \
            BlendRow<Count>(to, from, count, color);                                                                   \
        }                                                                                                              \
        __VA_ARGS__ static void Fill(Color32* to, int32_t count, Color32 color) { FillRow<Count>(to, count, color); }  \
        __VA_ARGS__ static void Mix(Color32* to, const Color32* first, const Color32* second, int32_t count,           \
                                    int32_t part) {                                                                    \
            MixRows<Count>(to, first, second, count, part);                                                            \
        }                                                                                                              \
        __VA_ARGS__ static void FindPositions(int32_t* positions, int32_t count, int32_t first, float origin,          \
                                              PixelRows::Line value, PixelRows::Line nearness, int32_t halved) {       \
            FindPositionsInRow(positions, count, first, origin, value, nearness, halved);                              \
        }                                                                                                              \
        __VA_ARGS__ static void Stretch(Color32* to, const Color32* from, int32_t first, const int32_t* positions,     \
                                        int32_t count) {                                                               \
            StretchRow<Count>(to, from, first, positions, count);                                                      \
        }                                                                                                              \
        __VA_ARGS__ static void Sample(Color32* to, const PixelRows::Source& source, const int32_t* across,            \
                                       const int32_t* up, int32_t count) {                                             \
            SampleRow<Count>(to, source, across, up, count);                                                           \
        }                                                                                                              \
        __VA_ARGS__ static void Tint(Color32* row, int32_t count, int32_t first, const uint32_t (&color)[4],           \
                                     const uint32_t (&step)[4]) {                                                      \
            TintRow<Count>(row, count, first, color, step);                                                            \
        }                                                                                                              \
        __VA_ARGS__ static void SwapRedAndBlue(Color32* to, const Color32* from, int32_t count) {                      \
            SwapRow(to, from, count);                                                                                  \
        }                                                                                                              \
        static constexpr PixelRows All{                                                                                \
            &Blend, &Fill, &Mix, &FindPositions, &Stretch, &Sample, &Tint, &SwapRedAndBlue};                           \
    };
ROWS(TwoAtOnce, 2)
#ifdef __x86_64__
ROWS(FourAtOnce, 4, [[gnu::target("avx2")]])
#endif

}

const PixelRows& PixelRows::Portable() noexcept { return TwoAtOnce::All; }

const PixelRows& PixelRows::Best() noexcept {
#ifdef __x86_64__
    static const bool hasWide = __builtin_cpu_supports("avx2");
    if (hasWide) return FourAtOnce::All;
#endif
    return Portable();
}

}
