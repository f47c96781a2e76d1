#include "engine/drawing/Painter.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <optional>
#include <utility>

namespace vantrel {

namespace {

static_assert(std::endian::native == std::endian::little);

// Two pixels at once, a byte and while reckoning 16 bits for each part. Factors are 0..256.
using Bytes [[gnu::vector_size(8)]] = uint8_t;
using Words [[gnu::vector_size(16)]] = uint16_t;

Words Load(const Color32* from) noexcept {
    Bytes bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return __builtin_convertvector(bytes, Words);
}
void Store(Color32* to, Words words) noexcept {
    const auto bytes = __builtin_convertvector(words, Bytes);
    std::memcpy(static_cast<void*>(to), &bytes, sizeof bytes);
}
Words Factors(Words parts) noexcept { return parts + (parts >> 7); }
Words AlphaOfEach(Words pixels) noexcept { return __builtin_shuffle(pixels, Words{3, 3, 3, 3, 7, 7, 7, 7}); }
constexpr Words Opaque{0, 0, 0, 255, 0, 0, 0, 255};

/// `over` on top of `under`, both with their colours unmultiplied.
Color32 Over(Color32 over, Color32 under) noexcept {
    const uint32_t part = over.a * 255u, rest = under.a * (255u - over.a), sum = part + rest;
    if (sum == 0) return {};
    const auto mix = [&](uint32_t a, uint32_t b) {
        return static_cast<uint8_t>((a * part + b * rest + sum / 2) / sum);
    };
    return {mix(over.r, under.r), mix(over.g, under.g), mix(over.b, under.b), static_cast<uint8_t>((sum + 127) / 255)};
}

Words Blend(Words over, Words under) noexcept {
    const auto alpha = Factors(AlphaOfEach(over));
    return ((over | Opaque) * alpha + under * (256 - alpha)) >> 8;
}

/// The same for one pixel: what it comes to mustn't depend on its neighbour.
void BlendOne(Color32& to, Color32 over) noexcept {
    if (to.a != 255) {
        to = Over(over, to);
        return;
    }
    const Color32 overs[2] = {over, {}};
    Color32 pixels[2] = {to, {}};
    Store(pixels, Blend(Load(overs), Load(pixels)));
    to = pixels[0];
}

void BlendPair(Color32* to, Words over) noexcept {
    if (to[0].a == 255 && to[1].a == 255) return Store(to, Blend(over, Load(to)));
    Color32 pixels[2];
    Store(pixels, over);
    BlendOne(to[0], pixels[0]);
    BlendOne(to[1], pixels[1]);
}

/// Over a row, multiplied by a colour.
void BlendRow(Color32* to, const Color32* from, int32_t count, Color32 color) noexcept {
    const Color32 colors[2] = {color, color};
    const auto factors = Factors(Load(colors));
    int32_t i = 0;
    for (; i + 2 <= count; i += 2) BlendPair(to + i, Load(from + i) * factors >> 8);
    if (i == count) return;
    Color32 last[2] = {from[i], {}};
    Store(last, Load(last) * factors >> 8);
    BlendOne(to[i], last[0]);
}

void FillRow(Color32* to, int32_t count, Color32 color) noexcept {
    if (color.a == 255) return static_cast<void>(std::fill_n(to, count, color));
    const Color32 colors[2] = {color, color};
    const auto over = Load(colors), alpha = Factors(AlphaOfEach(over));
    const auto part = (over | Opaque) * alpha, rest = 256 - alpha;
    int32_t i = 0;
    for (; i + 2 <= count; i += 2) {
        if (to[i].a == 255 && to[i + 1].a == 255)
            Store(to + i, (part + Load(to + i) * rest) >> 8);
        else
            BlendPair(to + i, over);
    }
    if (i < count) BlendOne(to[i], color);
}

/// The colour at a point of a texture, between its pixels. Places have 16 bits for the part of a pixel.
class Sampler {
public:
    /// Beyond its edges the texture either goes on as there or repeats. `shrink` is how many of its pixels go into one
    /// on the screen, along a side.
    Sampler(const Texture& texture, bool repeats, float shrink) : _repeats(repeats) {
        const auto* used = &texture;
        for (; shrink >= 2; shrink /= 2, ++_halved) {
            // One that repeats does so after a whole number of pixels.
            if (repeats && (used->Width() % 2 || used->Height() % 2)) break;
            const auto* half = used->Half();
            if (!half) break;
            used = half;
        }
        _pixels = used->Pixels().data();
        _width = used->Width();
        _height = used->Height();
        _looks = static_cast<int32_t>(std::clamp(shrink * 0.75f, 1.0f, MaxLooks));
        _apart = static_cast<int32_t>(std::min(shrink, 64.0f) * 65536) / _looks;
    }

    /// Counted from the centre of the lower left pixel.
    static int32_t Place(float pixels) noexcept {
        return static_cast<int32_t>(std::clamp(pixels - 0.5f, -32767.0f, 32767.0f) * 65536);
    }
    Color32 At(int32_t x, int32_t y) const noexcept {
        if (_halved) {
            x = ((x + 32768) >> _halved) - 32768;
            y = ((y + 32768) >> _halved) - 32768;
        }
        if (_looks == 1) return Between(x, y);
        // The mean of points all over the screen's pixel, where the visible ones count.
        uint32_t r = 0, g = 0, b = 0, a = 0;
        const int32_t before = _apart * (_looks - 1) / 2;
        for (int32_t up = 0; up < _looks; ++up)
            for (int32_t across = 0; across < _looks; ++across) {
                const auto color = Between(x - before + across * _apart, y - before + up * _apart);
                r += color.r * color.a;
                g += color.g * color.a;
                b += color.b * color.a;
                a += color.a;
            }
        if (a == 0) return {};
        const auto mean = [a](uint32_t sum) { return static_cast<uint8_t>((sum + a / 2) / a); };
        return {mean(r), mean(g), mean(b), static_cast<uint8_t>(a / static_cast<uint32_t>(_looks * _looks))};
    }

private:
    static constexpr float MaxLooks = 6;

    Color32 Between(int32_t x, int32_t y) const noexcept {
        const auto [left, right] = Beside(x, _width);
        const auto [lower, upper] = Beside(y, _height);
        const auto* low = _pixels + static_cast<size_t>(lower) * _width;
        const auto* high = _pixels + static_cast<size_t>(upper) * _width;
        const auto across = static_cast<uint16_t>(x >> 8 & 255), up = static_cast<uint16_t>(y >> 8 & 255);
        const auto pair = [&](const Color32* row) {
            if (right == left + 1) return Load(row + left);
            const Color32 pixels[2] = {row[left], row[right]};
            return Load(pixels);
        };
        const auto rest = static_cast<uint16_t>(256 - across);
        const auto sides = (pair(low) * static_cast<uint16_t>(256 - up) + pair(high) * up) >> 8;
        const auto parts = sides * Words{rest, rest, rest, rest, across, across, across, across};
        Color32 mixed[2];
        Store(mixed, (parts + __builtin_shuffle(parts, Words{4, 5, 6, 7, 0, 1, 2, 3})) >> 8);
        return mixed[0];
    }
    std::pair<int32_t, int32_t> Beside(int32_t place, int32_t size) const noexcept {
        const int32_t first = place >> 16;
        if (_repeats) {
            const int32_t within = (first % size + size) % size;
            return {within, within + 1 == size ? 0 : within + 1};
        }
        return {std::clamp(first, 0, size - 1), std::clamp(first + 1, 0, size - 1)};
    }

    const Color32* _pixels;
    int32_t _width;
    int32_t _height;
    const bool _repeats;
    int32_t _halved = 0;  // so often
    int32_t _looks;
    int32_t _apart;
};

/// Whether a corner lies beyond the texture.
template <size_t Count>
bool Repeats(const PaintCorner* const (&corners)[Count]) noexcept {
    const auto isBeyond = [](float part) { return part < -1e-3f || part > 1 + 1e-3f; };
    return std::ranges::any_of(corners, [&](const auto* each) { return isBeyond(each->uv.x) || isBeyond(each->uv.y); });
}

/// The first pixel whose centre isn't left of, or below, a place.
int32_t FirstPixel(float place) noexcept {
    return static_cast<int32_t>(std::ceil(std::clamp(place, -1e6f, 1e6f) - 0.5f));
}

bool IsNear(float a, float b) noexcept { return std::abs(a - b) < 1e-3f; }

}

Painter::Painter(Texture& picture, const PixelRect& within)
    : _picture(picture), _all(within & PixelRect{0, 0, picture.Width(), picture.Height()}), _within(_all) {
    _row.resize(static_cast<size_t>(std::max(_within.right - _within.left, 0)));
}

void Painter::Use(DepthUse use) {
    if (use == DepthUse::TestAndKeep && !_hasDepth) {
        _hasDepth = true;
        _depth.assign(_all.IsEmpty() ? 0 : _row.size() * static_cast<size_t>(_all.top - _all.bottom), -INFINITY);
    }
    _depthUse = _hasDepth ? use : DepthUse::None;
}

void Painter::Fill(const PixelRect& pixels, Color32 color) {
    const auto part = pixels & _within;
    if (part.IsEmpty() || color.a == 0) return;
    for (int32_t y = part.bottom; y < part.top; ++y)
        FillRow(_picture.Row(y) + part.left, part.right - part.left, color);
}

void Painter::PaintQuad(const PaintCorner (&corners)[4], const Texture* texture) {
    if (texture && texture->Pixels().empty()) return;
    if (_depthUse == DepthUse::None && PaintUpright(corners, texture)) return;
    PaintTriangle(corners[0], corners[1], corners[2], texture);
    PaintTriangle(corners[2], corners[3], corners[0], texture);
}

/// Nearly all of a screen: an upright rectangle in one colour, whose texture stands upright too.
bool Painter::PaintUpright(const PaintCorner (&corners)[4], const Texture* texture) {
    const auto& from = corners[0];
    const auto& to = corners[2];
    const auto isCorner = [&](const PaintCorner& corner, const PaintCorner& across, const PaintCorner& up) {
        return IsNear(corner.position.x, across.position.x) && IsNear(corner.position.y, up.position.y) &&
               (!texture || (corner.uv.x == across.uv.x && corner.uv.y == up.uv.y));
    };
    if (!(isCorner(corners[1], from, to) && isCorner(corners[3], to, from)) &&
        !(isCorner(corners[1], to, from) && isCorner(corners[3], from, to)))
        return false;
    for (const auto& corner : corners)
        if (corner.color != from.color || corner.nearness != from.nearness) return false;

    const auto [left, right] = std::minmax(from.position.x, to.position.x);
    const auto [bottom, top] = std::minmax(from.position.y, to.position.y);
    const auto part = PixelRect{FirstPixel(left), FirstPixel(bottom), FirstPixel(right), FirstPixel(top)} & _within;
    if (part.IsEmpty() || from.color.a == 0) return true;
    if (!texture) {
        Fill(part, from.color);
        return true;
    }
    const int32_t count = part.right - part.left;
    // In pixels of the texture.
    const Vector2 size{static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    const auto way = to.position - from.position;
    const auto uvWay = (to.uv - from.uv) * size;
    const Vector2 step{uvWay.x / way.x, uvWay.y / way.y};
    const auto uvAt = [&](int32_t x, int32_t y) {
        const Vector2 centre{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
        return from.uv * size + (centre - from.position) * step;
    };
    const auto first = uvAt(part.left, part.bottom);
    if (IsNear(step.x, 1) && IsNear(step.y, 1)) {
        // As large as in the texture: letters stay sharp and whole wherever they stand.
        const auto start = from.uv * size + (Vector2{left, bottom} - from.position) * step;
        const auto x = static_cast<int32_t>(std::lround(start.x)) + part.left - FirstPixel(left);
        const auto y = static_cast<int32_t>(std::lround(start.y)) + part.bottom - FirstPixel(bottom);
        if (x >= 0 && y >= 0 && x + count <= texture->Width() && y + part.top - part.bottom <= texture->Height()) {
            const auto* pixels = texture->Pixels().data() + static_cast<size_t>(y) * texture->Width() + x;
            for (int32_t row = part.bottom; row < part.top; ++row, pixels += texture->Width())
                BlendRow(_picture.Row(row) + part.left, pixels, count, from.color);
            return true;
        }
    }
    const Sampler sampler(*texture, Repeats({&from, &to}), std::max(std::abs(step.x), std::abs(step.y)));
    for (int32_t y = part.bottom; y < part.top; ++y) {
        const int32_t v = Sampler::Place(uvAt(part.left, y).y);
        for (int32_t i = 0; i < count; ++i)
            _row[i] = sampler.At(Sampler::Place(first.x + step.x * static_cast<float>(i)), v);
        BlendRow(_picture.Row(y) + part.left, _row.data(), count, from.color);
    }
    return true;
}

void Painter::PaintTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const Texture* texture) {
    if (texture && texture->Pixels().empty()) return;
    const auto ab = b.position - a.position, ac = c.position - a.position;
    const float area = ab.x * ac.y - ab.y * ac.x;
    if (!(std::abs(area) > 1e-6f)) return;

    /// A value that each corner has, at any point: it changes evenly.
    struct Slope {
        float start, across, up;
        float At(Vector2 from) const noexcept { return start + across * from.x + up * from.y; }
    };
    const auto slope = [&](float atA, float atB, float atC) {
        const float toB = atB - atA, toC = atC - atA;
        return Slope{atA, (toB * ac.y - toC * ab.y) / area, (toC * ab.x - toB * ac.x) / area};
    };
    const auto width = texture ? static_cast<float>(texture->Width()) : 0.0f;
    const auto height = texture ? static_cast<float>(texture->Height()) : 0.0f;
    const auto nearness = slope(a.nearness, b.nearness, c.nearness);
    const auto u = slope(a.uv.x * a.nearness * width, b.uv.x * b.nearness * width, c.uv.x * c.nearness * width);
    const auto v = slope(a.uv.y * a.nearness * height, b.uv.y * b.nearness * height, c.uv.y * c.nearness * height);
    const bool isPlain = a.color == b.color && b.color == c.color;
    const Slope parts[4] = {slope(a.color.r, b.color.r, c.color.r), slope(a.color.g, b.color.g, c.color.g),
                            slope(a.color.b, b.color.b, c.color.b), slope(a.color.a, b.color.a, c.color.a)};
    const auto depth = slope(a.depth, b.depth, c.depth);

    std::optional<Sampler> sampler;
    if (texture) {
        const Vector2 size{width, height};
        const auto uvAb = (b.uv - a.uv) * size, uvAc = (c.uv - a.uv) * size;
        const float shrink = std::sqrt(std::abs((uvAb.x * uvAc.y - uvAb.y * uvAc.x) / area));
        sampler.emplace(*texture, Repeats({&a, &b, &c}), shrink);
    }
    const PaintCorner* sorted[3] = {&a, &b, &c};
    std::ranges::sort(sorted, {},
                      [](const PaintCorner* corner) { return std::pair(corner->position.y, corner->position.x); });
    // Always from the lower end, so that both triangles of an edge find the same pixels.
    const auto edge = [](const PaintCorner& low, const PaintCorner& high, float y) {
        const auto way = high.position - low.position;
        return way.y > 0 ? low.position.x + way.x * ((y - low.position.y) / way.y) : low.position.x;
    };
    const int32_t bottom = std::max(FirstPixel(sorted[0]->position.y), _within.bottom);
    const int32_t top = std::min(FirstPixel(sorted[2]->position.y), _within.top);
    for (int32_t y = bottom; y < top; ++y) {
        const float centre = static_cast<float>(y) + 0.5f;
        const float whole = edge(*sorted[0], *sorted[2], centre);
        const float broken = centre < sorted[1]->position.y ? edge(*sorted[0], *sorted[1], centre)
                                                            : edge(*sorted[1], *sorted[2], centre);
        const int32_t left = std::max(FirstPixel(std::min(whole, broken)), _within.left);
        const int32_t right = std::min(FirstPixel(std::max(whole, broken)), _within.right);
        if (left >= right) continue;
        auto* row = _picture.Row(y) + left;
        if (!texture && isPlain && _depthUse == DepthUse::None) {
            FillRow(row, right - left, a.color);
            continue;
        }
        const auto columns = static_cast<size_t>(_all.right - _all.left);
        float* known = _depthUse == DepthUse::None ? nullptr : &_depth[static_cast<size_t>(y - _all.bottom) * columns];
        for (int32_t x = left; x < right; ++x) {
            const auto from = Vector2{static_cast<float>(x) + 0.5f, centre} - a.position;
            const float own = known ? depth.At(from) : 0;
            // What lies on something, as a road on the ground, is seen whatever the rounding.
            if (known && own + std::abs(own) * 1e-5f < known[x - _all.left]) {
                _row[static_cast<size_t>(x - left)] = {};
                continue;
            }
            Color32 pixel{255, 255, 255};
            if (sampler) {
                const float distance = 1 / nearness.At(from);
                pixel = sampler->At(Sampler::Place(u.At(from) * distance), Sampler::Place(v.At(from) * distance));
            }
            if (!isPlain) {
                const auto part = [&](uint8_t of, const Slope& color) {
                    return static_cast<uint8_t>(of * std::clamp(color.At(from), 0.0f, 255.0f) / 255 + 0.5f);
                };
                pixel = {part(pixel.r, parts[0]), part(pixel.g, parts[1]), part(pixel.b, parts[2]),
                         part(pixel.a, parts[3])};
            }
            _row[static_cast<size_t>(x - left)] = pixel;
            if (_depthUse == DepthUse::TestAndKeep && pixel.a == 255 && (!isPlain || a.color.a == 255))
                known[x - _all.left] = own;
        }
        BlendRow(row, _row.data(), right - left, isPlain ? a.color : Color32{255, 255, 255});
    }
}

}
