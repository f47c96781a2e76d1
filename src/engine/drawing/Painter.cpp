#include "engine/drawing/Painter.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <ranges>
#include <thread>
#include <utility>

#include "engine/drawing/PixelRows.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

namespace {

constexpr Color32 White{255, 255, 255};
constexpr int32_t MaxSamples = 6;
constexpr int32_t OnePixel = 1 << 16;

/// Returns true if the texture must be repeated, because the texture coordinates of a corner aren't between 0 and 1.
template <size_t Count>
bool Repeats(const PaintCorner* const (&corners)[Count]) noexcept {
    const auto isBeyond = [](float part) { return part < -1e-3f || part > 1 + 1e-3f; };
    return std::ranges::any_of(corners, [&](const auto* each) { return isBeyond(each->uv.x) || isBeyond(each->uv.y); });
}

/// Returns true if the whole texture is white. Such a texture changes no colour, so it can be ignored. Large textures
/// aren't checked, because they are never white.
bool IsWhite(const Texture& texture) noexcept {
    const auto& pixels = texture.Pixels();
    return pixels.size() <= 4096 && std::ranges::all_of(pixels, [](Color32 pixel) { return pixel == White; });
}

/// Returns the first column or row of pixels whose centre isn't before `place`. Only pixels whose centre is inside a
/// shape belong to the shape.
int32_t FirstPixel(float place) noexcept {
    const float shifted = std::clamp(place, -1e6f, 1e6f) - 0.5f;
    // Round up. `std::ceil` is slower, because not all processors have an instruction for it.
    const auto towardsZero = static_cast<int32_t>(shifted);
    return towardsZero + (static_cast<float>(towardsZero) < shifted);
}

bool IsNear(float a, float b) noexcept { return std::abs(a - b) < 1e-3f; }

Vector2 SizeOf(const Texture& texture) noexcept {
    return {static_cast<float>(texture.Width()), static_cast<float>(texture.Height())};
}

/// Returns true if a quad is a plane whose lower and upper edges are level on the screen, such as a piece of ground
/// that the camera sees from above. Texture coordinates then change in the same way on both halves of the quad, so it
/// can be painted at once. The first and the last corner must be on the same edge.
bool HasLevelEdges(const PaintCorner (&corners)[4]) noexcept {
    const auto& [a, b, c, d] = corners;
    const auto isLevel = [](const PaintCorner& one, const PaintCorner& other) {
        return one.position.y == other.position.y && one.nearness == other.nearness && one.uv.y == other.uv.y;
    };
    if (!isLevel(a, d) || !isLevel(b, c) || a.uv.x != b.uv.x || c.uv.x != d.uv.x) return false;
    if (a.color != b.color || a.color != c.color || a.color != d.color) return false;
    // In perspective, the farther edge looks shorter. Both must have the same length in the world.
    const float length = (d.position.x - a.position.x) * b.nearness, other = (c.position.x - b.position.x) * a.nearness;
    return std::abs(length - other) <= 1e-4f * std::abs(length);
}

/// Returns the rows of `within` that a quad covers completely. An opaque quad hides everything that was painted there
/// before. Returns an empty rectangle if there are no such rows, or if the quad isn't convex.
PixelRect RowsCoveredBy(const PaintCorner (&corners)[4], const PixelRect& within) noexcept {
    const auto at = [&](int corner) { return corners[corner % 4].position; };
    // The outline of a convex quad turns to the same side at each corner.
    const auto turnsLeft = [&](int corner) {
        const auto side = at(corner + 1) - at(corner), next = at(corner + 2) - at(corner + 1);
        return side.x * next.y > side.y * next.x;
    };
    const bool isConvex =
        turnsLeft(0) == turnsLeft(1) && turnsLeft(1) == turnsLeft(2) && turnsLeft(2) == turnsLeft(3);
    if (!isConvex) return {};
    // A convex quad covers a whole row if it contains both ends of the row.
    auto bottom = static_cast<float>(within.bottom), top = static_cast<float>(within.top);
    for (const auto end : {within.left, within.right}) {
        const auto x = static_cast<float>(end);
        // The outline of the quad crosses the vertical line at `x` in two points. The quad contains the end of each row
        // between them.
        float lowest = INFINITY, highest = -INFINITY;
        for (int i = 0; i < 4; ++i) {
            const auto from = at(i), to = at(i + 1);
            if ((from.x < x) == (to.x < x)) continue;
            const float y = from.y + (to.y - from.y) * ((x - from.x) / (to.x - from.x));
            lowest = std::min(lowest, y);
            highest = std::max(highest, y);
        }
        bottom = std::max(bottom, lowest);
        top = std::min(top, highest);
    }
    if (bottom >= top) return {};
    return {within.left, static_cast<int32_t>(std::ceil(bottom)), within.right, static_cast<int32_t>(top)};
}

/// Work that is divided into pieces for several threads. Each thread takes the next free piece until none is left.
class Pieces : public Object {
public:
    Pieces(int32_t count, Action<int32_t> work) : _count(count), _work(std::move(work)) {}

    void RunNextPieces() {
        for (int32_t piece; (piece = _next.fetch_add(1, std::memory_order_relaxed)) < _count;) {
            RunGuarded([this, piece] { _work(piece); });
            if (_done.fetch_add(1, std::memory_order_acq_rel) + 1 == _count) _done.notify_all();
        }
    }
    void Await() const noexcept {
        for (int32_t done; (done = _done.load(std::memory_order_acquire)) < _count;) _done.wait(done);
    }

private:
    const int32_t _count;
    const Action<int32_t> _work;
    std::atomic<int32_t> _next = 0, _done = 0;
};

}

/// Uses a copy that was halved until `shrink` is below 2, if possible.
Painter::ScaledTexture::ScaledTexture(const Texture& original, bool repeats, float shrink)
    : texture(&original), repeats(repeats) {
    for (; shrink >= 2; shrink /= 2, ++halved) {
        // `Half` rounds odd sizes up, so the copy would be slightly too large. If the texture repeats, the second
        // repetition would then begin at the wrong place.
        if (repeats && (texture->Width() % 2 || texture->Height() % 2)) break;
        const auto* half = texture->Half();
        if (!half) break;
        texture = half;
    }
    // `shrink` is now usually below 2, and one point of the texture is enough for each pixel of the screen. If the
    // texture couldn't be halved often enough, mix more points. Fewer points than texture pixels are enough, because
    // each point already mixes neighbouring pixels. For example, if `shrink` is 4, mix 3 points in each direction.
    samples = static_cast<int8_t>(std::clamp(shrink * 0.75f, 1.0f, static_cast<float>(MaxSamples)));
    // Distribute the points evenly over the part of the texture that one pixel of the screen shows. `MaxPart` keeps the
    // distance small enough for an `int32_t`.
    constexpr float MaxPart = 64;
    sampleDistance = static_cast<int32_t>(std::min(shrink, MaxPart) * OnePixel) / samples;
}

void Painter::Begin(Texture& picture, const PixelRect& within) {
    _picture = &picture;
    _all = _within = within & PixelRect{0, 0, picture.Width(), picture.Height()};
    _shapes.clear();
}

void Painter::Add(const PixelRect& pixels, bool isOpaque, auto&& content) {
    _shapes.push_back({pixels, isOpaque ? pixels : PixelRect(), std::forward<decltype(content)>(content)});
}

void Painter::Copy(const Texture& picture) {
    Add(_within, /*isOpaque=*/true, Copied{.texture = &picture, .x = 0, .y = 0, .color = {}, .replaces = true});
}

void Painter::Fill(const PixelRect& pixels, Color32 color) {
    const auto part = pixels & _within;
    if (!part.IsEmpty() && color.a > 0) Add(part, color.a == 255, Plain{color});
}

/// Chooses the fastest way: a plain colour, an upright rectangle or two triangles.
void Painter::PaintQuad(const PaintCorner (&corners)[4], const Texture* texture) {
    if (texture && texture->Pixels().empty()) return;
    if (texture && IsWhite(*texture)) texture = nullptr;
    if (texture && std::ranges::all_of(corners, [&](const auto& each) { return each.uv == corners[0].uv; })) {
        // All corners use one point of the texture, so the quad has a plain colour.
        const auto at = corners[0].uv * SizeOf(*texture);
        const Color point = texture->At(std::clamp(static_cast<int32_t>(at.x), 0, texture->Width() - 1),
                                        std::clamp(static_cast<int32_t>(at.y), 0, texture->Height() - 1));
        PaintCorner plain[4] = {corners[0], corners[1], corners[2], corners[3]};
        for (auto& corner : plain) corner.color = Color(corner.color) * point;
        const Texture* const noTexture = nullptr;
        return PaintQuad(plain, noTexture);
    }
    if (PaintUpright(corners, texture)) return;
    const size_t first = _shapes.size();
    // A single shape is faster than two triangles, because each row is painted at once.
    const bool isSingle = HasLevelEdges(corners);
    if (isSingle) {
        AddTriangle(corners[0], corners[1], corners[2], &corners[3], texture);
    } else {
        PaintTriangle(corners[0], corners[1], corners[2], texture);
        PaintTriangle(corners[2], corners[3], corners[0], texture);
    }
    const bool isOpaque = (!texture || texture->IsOpaque()) &&
                          std::ranges::all_of(corners, [](const auto& each) { return each.color.a == 255; });
    // An opaque quad hides the shapes before it, but each triangle is only half of the quad. So store in one triangle
    // what both hide together. Use the first triangle, because `PaintPart` skips all shapes before the one that hides
    // them, and it must paint both triangles.
    if (isOpaque && _shapes.size() == first + (isSingle ? 1 : 2))
        _shapes[first].hides = RowsCoveredBy(corners, _within);
}

/// Paints a quad if it is an upright rectangle with one colour and an upright texture. Nearly everything on a screen is
/// like that. Returns false for other quads.
bool Painter::PaintUpright(const PaintCorner (&corners)[4], const Texture* texture) {
    const auto& from = corners[0];
    const auto& to = corners[2];
    // Returns true if `corner` has the x position of `across` and the y position of `up`.
    const auto isCorner = [&](const PaintCorner& corner, const PaintCorner& across, const PaintCorner& up) {
        return IsNear(corner.position.x, across.position.x) && IsNear(corner.position.y, up.position.y) &&
               (!texture || (corner.uv.x == across.uv.x && corner.uv.y == up.uv.y));
    };
    // The corners can go around the rectangle in both directions.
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
    const bool isOpaque = from.color.a == 255 && texture->IsOpaque();
    // `step` is the number of texture pixels per pixel of the screen.
    const auto size = SizeOf(*texture);
    const auto way = to.position - from.position;
    const auto uvWay = (to.uv - from.uv) * size;
    const Vector2 step{uvWay.x / way.x, uvWay.y / way.y};
    if (IsNear(step.x, 1) && IsNear(step.y, 1)) {
        // The texture has its original size. Copy whole pixels, so that letters stay sharp at any position.
        const auto start = from.uv * size + (Vector2{left, bottom} - from.position) * step;
        const auto x = static_cast<int32_t>(std::lround(start.x)) - FirstPixel(left);
        const auto y = static_cast<int32_t>(std::lround(start.y)) - FirstPixel(bottom);
        // Only copy pixels that exist. If the quad reaches beyond the texture, paint it like a scaled one.
        if (x + part.left >= 0 && y + part.bottom >= 0 && x + part.right <= texture->Width() &&
            y + part.top <= texture->Height()) {
            Add(part, isOpaque, Copied{texture, x, y, from.color});
            return true;
        }
    }
    const ScaledTexture source(*texture, Repeats({&from, &to}), std::max(std::abs(step.x), std::abs(step.y)));
    // Many sprites have transparent borders, which needn't be painted. Finding them saves no time if the quad is small,
    // such as a letter.
    constexpr int32_t FewPixels = 32;
    const bool skipsBorders = !isOpaque && !source.repeats && source.samples == 1 && std::abs(step.x) > 1e-3f &&
                              part.right - part.left > FewPixels;
    Add(part, isOpaque,
        Scaled{source, from.color, from.position, from.uv * size, step,
               skipsBorders ? source.texture->VisibleColumns().data() : nullptr});
    return true;
}

void Painter::PaintTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const Texture* texture) {
    AddTriangle(a, b, c, nullptr, texture);
}

/// Adds a triangle to the shapes. Computes how colours and texture coordinates change from pixel to pixel. If there is
/// a fourth corner, adds the whole quad, for which `HasLevelEdges` must be true.
void Painter::AddTriangle(const PaintCorner& a, const PaintCorner& b, const PaintCorner& c, const PaintCorner* fourth,
                          const Texture* texture) {
    if (texture && texture->Pixels().empty()) return;
    if (texture && IsWhite(*texture)) texture = nullptr;
    const auto ab = b.position - a.position, ac = c.position - a.position;
    const float area = ab.x * ac.y - ab.y * ac.x;
    // A triangle without an area is invisible, for example if it is seen from the side.
    if (!(std::abs(area) > 1e-6f)) return;

    const auto& last = fourth ? *fourth : c;
    const auto [left, right] = std::minmax({a.position.x, b.position.x, c.position.x, last.position.x});
    const auto [bottom, top] = std::minmax({a.position.y, b.position.y, c.position.y});
    const auto part = PixelRect{FirstPixel(left), FirstPixel(bottom), FirstPixel(right), FirstPixel(top)} & _within;
    if (part.IsEmpty()) return;

    // Computes how a value changes from pixel to pixel to the right and upwards.
    const auto slope = [&](float atA, float atB, float atC) {
        const float toB = atB - atA, toC = atC - atA;
        return Slope{atA, (toB * ac.y - toC * ab.y) / area, (toC * ab.x - toB * ac.x) / area};
    };
    Triangle triangle{.color = a.color, .isPlain = a.color == b.color && b.color == c.color, .from = a.position};
    if (triangle.isPlain && a.color.a == 0) return;
    const PaintCorner* sorted[3] = {&a, &b, &c};
    std::ranges::sort(sorted, {},
                      [](const PaintCorner* corner) { return std::pair(corner->position.y, corner->position.x); });
    const auto lowest = sorted[0]->position, middle = sorted[1]->position, highest = sorted[2]->position;
    triangle.longSide = {lowest, highest};
    triangle.otherSide = {lowest, middle, highest};
    if (fourth) {
        // The sides of the quad lead from its lower to its upper edge.
        const auto side = [](Vector2 one, Vector2 other) {
            return one.y < other.y ? std::array{one, other} : std::array{other, one};
        };
        triangle.longSide = side(a.position, b.position);
        const auto [low, high] = side(fourth->position, c.position);
        triangle.otherSide = {low, high, high};
    }
    if (!triangle.isPlain) {
        triangle.color = White;
        triangle.parts[0] = slope(a.color.r, b.color.r, c.color.r);
        triangle.parts[1] = slope(a.color.g, b.color.g, c.color.g);
        triangle.parts[2] = slope(a.color.b, b.color.b, c.color.b);
        triangle.parts[3] = slope(a.color.a, b.color.a, c.color.a);
    }
    triangle.isOpaque = triangle.isPlain && a.color.a == 255 && (!texture || texture->IsOpaque());
    if (texture) {
        triangle.nearness = slope(a.nearness, b.nearness, c.nearness);
        const auto size = SizeOf(*texture);
        const auto uvAb = (b.uv - a.uv) * size, uvAc = (c.uv - a.uv) * size;
        const float shrink = std::sqrt(std::abs((uvAb.x * uvAc.y - uvAb.y * uvAc.x) / area));
        triangle.source = ScaledTexture(*texture, Repeats({&a, &b, &c}), shrink);
        // In perspective, texture coordinates don't change evenly from pixel to pixel. But they do if they are divided
        // by the distance from the camera. `nearness` is 1 / distance, so multiply by it.
        const auto uvA = a.uv * size * a.nearness, uvB = b.uv * size * b.nearness, uvC = c.uv * size * c.nearness;
        triangle.u = slope(uvA.x, uvB.x, uvC.x);
        triangle.v = slope(uvA.y, uvB.y, uvC.y);
        // `isLevel` means that each row of the triangle shows one row of the texture. Such rows are painted faster.
        const float width = right - left, farthest = std::min({a.nearness, b.nearness, c.nearness});
        triangle.isLevel = std::abs(triangle.nearness.across) * width < 1e-5f * farthest &&
                           std::abs(triangle.v.across) * width < farthest / 512;
    }
    Add(part, /*isOpaque=*/false, triangle);
}

/// Paints a part of the picture on one thread.
class Painter::Part {
public:
    Part(Texture& picture, const PixelRect& all)
        : _picture(picture), _all(all), _row(static_cast<size_t>(all.right - all.left)), _textureX(_row.size() + 8),
          _textureY(std::max(_row.size(), static_cast<size_t>(all.top - all.bottom)) + 8) {}

    void Paint(const Shape& shape) {
        _area = shape.pixels & _all;
        if (_area.IsEmpty()) return;
        std::visit([this](const auto& content) { Paint(content); }, shape.content);
    }

    /// Paints triangles whose `isOpaque` is true. Leaves out most pixels that later triangles hide. This saves much
    /// time if many triangles are at the same place, for example the lines of marches to the same target.
    void PaintOpaque(std::span<const Shape> shapes) {
        struct Row {
            const Triangle* triangle;
            int32_t y;
            Span span;
        };
        std::vector<Row> visible;
        // Begin with the last triangle. `hiddenSpans` contains a span for each row of `_all`. The triangles so far hide
        // everything in it.
        std::vector<Span> hiddenSpans(static_cast<size_t>(_all.top - _all.bottom));
        for (const auto& shape : std::views::reverse(shapes)) {
            const auto& triangle = std::get<Triangle>(shape.content);
            const auto area = shape.pixels & _all;
            for (int32_t y = area.bottom; y < area.top; ++y) {
                const auto whole = SpanOf(triangle, area, y);
                if (whole.IsEmpty()) continue;
                auto& hidden = hiddenSpans[static_cast<size_t>(y - _all.bottom)];
                auto span = whole;
                if (span.left >= hidden.left) span.left = std::max(span.left, hidden.right);
                if (span.right <= hidden.right) span.right = std::min(span.right, hidden.left);
                if (!span.IsEmpty()) visible.push_back({&triangle, y, span});
                // If both spans touch, join them. Otherwise keep the longer one.
                if (whole.left <= hidden.right && whole.right >= hidden.left)
                    hidden = {std::min(whole.left, hidden.left), std::max(whole.right, hidden.right)};
                else if (whole.right - whole.left > hidden.right - hidden.left)
                    hidden = whole;
            }
        }
        for (const auto& row : std::views::reverse(visible)) PaintRow(*row.triangle, row.span, row.y);
    }

private:
    /// The pixels of a row from `left` to `right` - 1.
    struct Span {
        int32_t left = 0, right = 0;
        int32_t first = 0;  // the first pixel of the whole triangle in this row, which can be outside the painted area
        bool IsEmpty() const noexcept { return left >= right; }
    };

    void Paint(const Plain& plain) {
        for (int32_t y = _area.bottom; y < _area.top; ++y)
            _rows.Fill(_picture.Row(y) + _area.left, _area.right - _area.left, plain.color);
    }

    void Paint(const Copied& copied) {
        const auto* pixels = copied.texture->Pixels().data();
        for (int32_t y = _area.bottom; y < _area.top; ++y) {
            const auto* from = pixels + static_cast<size_t>(y + copied.y) * copied.texture->Width();
            auto* to = _picture.Row(y) + _area.left;
            const int32_t count = _area.right - _area.left;
            from += _area.left + copied.x;
            if (copied.replaces)
                std::copy_n(from, count, to);
            else
                _rows.Blend(to, from, count, copied.color);
        }
    }

    void Paint(const Scaled& scaled) {
        // If all pixels of a row show the same column of the texture, the row has a plain colour. Then compute only one
        // pixel of each row. An example is a vertical gradient.
        const bool isColumn = scaled.step.x == 0;
        const int32_t width = _area.right - _area.left, halved = scaled.source.halved;
        _rows.FindPositions(_textureX.data(), isColumn ? 1 : width, _area.left, scaled.position.x,
                            {scaled.uv.x, scaled.step.x}, {1, 0}, halved);
        _rows.FindPositions(_textureY.data(), _area.top - _area.bottom, _area.bottom, scaled.position.y,
                            {scaled.uv.y, scaled.step.y}, {1, 0}, halved);
        // The position and the width of the texture's first column on the screen.
        const float firstColumn = scaled.position.x - scaled.uv.x / scaled.step.x;
        const float columnWidth = static_cast<float>(1 << halved) / scaled.step.x;
        for (int32_t y = _area.bottom; y < _area.top; ++y) {
            const int32_t up = _textureY[static_cast<size_t>(y - _area.bottom)];
            if (isColumn) {
                SampleRow(scaled.source, _textureX.data(), up, 1);
                _rows.Fill(_picture.Row(y) + _area.left, width, Color(scaled.color) * Color(_row[0]));
                continue;
            }
            int32_t left = _area.left, right = _area.right;
            if (scaled.visibleColumns) {
                const auto visible = VisibleColumns(scaled, up);
                if (visible.first >= visible.end) continue;
                // Add some pixels at each end, because neighbouring columns are mixed and positions are rounded.
                const float start = firstColumn + columnWidth * static_cast<float>(visible.first - 1);
                const float end = firstColumn + columnWidth * static_cast<float>(visible.end + 1);
                left = std::max(left, static_cast<int32_t>(std::min(start, end)) - 1);
                right = std::min(right, static_cast<int32_t>(std::max(start, end)) + 2);
                if (left >= right) continue;
            }
            SampleRow(scaled.source, _textureX.data() + (left - _area.left), up, right - left);
            _rows.Blend(_picture.Row(y) + left, _row.data(), right - left, scaled.color);
        }
    }

    /// Returns the columns that are visible at the y position `up` of the texture. Each colour there is mixed from two
    /// rows, so returns the visible columns of both.
    static Texture::Columns VisibleColumns(const Scaled& scaled, int32_t up) noexcept {
        const auto columnsOf = [&](int32_t row) {
            return scaled.visibleColumns[std::clamp(row, 0, scaled.source.texture->Height() - 1)];
        };
        const auto lower = columnsOf(up >> 16), upper = columnsOf((up >> 16) + 1);
        return {std::min(lower.first, upper.first), std::max(lower.end, upper.end)};
    }

    void Paint(const Triangle& triangle) {
        for (int32_t y = _area.bottom; y < _area.top; ++y) {
            const auto span = SpanOf(triangle, _area, y);
            if (!span.IsEmpty()) PaintRow(triangle, span, y);
        }
    }

    /// Returns the pixels of a triangle in one row of `area`.
    static Span SpanOf(const Triangle& triangle, const PixelRect& area, int32_t y) noexcept {
        // Compute edges always from the lower end. Two triangles that share an edge then get exactly the same pixels.
        const auto& [low, high] = triangle.longSide;
        const auto& [start, middle, end] = triangle.otherSide;
        const auto edge = [](Vector2 from, Vector2 to, float y) {
            const auto way = to - from;
            return way.y > 0 ? from.x + way.x * ((y - from.y) / way.y) : from.x;
        };
        const float centre = static_cast<float>(y) + 0.5f;
        const float longEdge = edge(low, high, centre);
        const float shortEdge = centre < middle.y ? edge(start, middle, centre) : edge(middle, end, centre);
        const int32_t first = FirstPixel(std::min(longEdge, shortEdge));
        return {std::max(first, area.left), std::min(FirstPixel(std::max(longEdge, shortEdge)), area.right), first};
    }

    void PaintRow(const Triangle& triangle, const Span& span, int32_t y) {
        const float centre = static_cast<float>(y) + 0.5f;
        const int32_t left = span.left, count = span.right - left;
        auto* row = _picture.Row(y) + left;
        if (!triangle.source.texture && triangle.isPlain) return _rows.Fill(row, count, triangle.color);
        SampleTexture(triangle, left, count, centre);
        if (!triangle.isPlain) ApplyCornerColors(triangle, span.first, left, count, centre);
        _rows.Blend(row, _row.data(), count, triangle.color);
    }

    static PixelRows::Line Along(const Triangle& triangle, const Slope& slope, float centre) noexcept {
        return {slope.start + slope.up * (centre - triangle.from.y), slope.across};
    }

    /// Fills `_row` with the colours of the texture. Without a texture, they are white.
    void SampleTexture(const Triangle& triangle, int32_t left, int32_t count, float centre) {
        const auto& source = triangle.source;
        if (!source.texture) return static_cast<void>(std::fill_n(_row.data(), count, White));
        const auto nearness = Along(triangle, triangle.nearness, centre), v = Along(triangle, triangle.v, centre);
        const float from = triangle.from.x;
        _rows.FindPositions(_textureX.data(), count, left, from, Along(triangle, triangle.u, centre), nearness,
                            source.halved);
        // All pixels show the same row of the texture, so compute the y position in the texture only once.
        if (triangle.isLevel) {
            _rows.FindPositions(_textureY.data(), 1, 0, 0.5f, {v.start}, {nearness.start}, source.halved);
            return SampleRow(source, _textureX.data(), _textureY[0], count);
        }
        _rows.FindPositions(_textureY.data(), count, left, from, v, nearness, source.halved);
        if (source.samples == 1)
            _rows.Sample(_row.data(), PixelsOf(source), _textureX.data(), _textureY.data(), count);
        else
            for (int32_t i = 0; i < count; ++i)
                _row[static_cast<size_t>(i)] = AverageColorAt(source, _textureX[i], _textureY[i]);
    }

    /// Multiplies `_row` by the colours of the corners, which change evenly between the corners. `first` is the first
    /// pixel of the triangle in this row. `left` is the first one inside the painted area.
    void ApplyCornerColors(const Triangle& triangle, int32_t first, int32_t left, int32_t count, float centre) {
        // The picture is painted in several parts. Count from `first`, because it is the same for all of them.
        // Otherwise the colour of a pixel could depend on the part in which it is painted. Don't count from a pixel
        // outside the triangle. If the triangle is thin, the colour of such a pixel can be so far outside the normal
        // range that `toFixed` would cut it off.
        const auto from = Vector2{static_cast<float>(first) + 0.5f, centre} - triangle.from;
        const auto toFixed = [](float value) {
            constexpr float Most = 32767;
            return static_cast<uint32_t>(static_cast<int32_t>(std::clamp(value, -Most, Most) * OnePixel));
        };
        uint32_t color[4], step[4];
        for (int part = 0; part < 4; ++part) {
            step[part] = toFixed(triangle.parts[part].across);
            color[part] = toFixed(triangle.parts[part].At(from));
        }
        _rows.Tint(_row.data(), count, left - first, color, step);
    }

    static PixelRows::Source PixelsOf(const ScaledTexture& source) noexcept {
        return {source.texture->Pixels().data(), source.texture->Width(), source.texture->Height(), source.repeats};
    }

    /// Fills `_row` with colours from one row of the texture. `up` is the y position of this row. `across` contains the
    /// x position in the texture for each pixel of `_row`.
    void SampleRow(const ScaledTexture& source, const int32_t* across, int32_t up, int32_t count) {
        if (source.samples != 1) {
            for (int32_t i = 0; i < count; ++i) _row[static_cast<size_t>(i)] = AverageColorAt(source, across[i], up);
            return;
        }
        // The lower 16 bits of a position are its fraction. Also read the pixel after the last position, because each
        // colour is mixed from two neighbours.
        const auto [least, most] = std::minmax(across[0], across[count - 1]);
        const int32_t first = least >> 16, last = (most >> 16) + 1;
        _rows.Stretch(_row.data(), MixedRow(PixelsOf(source), up, first, last), first, across, count);
    }

    /// Returns the pixels from `first` to `last` in the texture's row at the y position `up`. `first` and `last` can be
    /// outside the texture. If `up` is between two rows, mixes both rows.
    const Color32* MixedRow(const PixelRows::Source& source, int32_t up, int32_t first, int32_t last) {
        const auto row = [&](int32_t y) {
            if (source.repeats) {
                y %= source.height;
                if (y < 0) y += source.height;
            } else {
                y = std::clamp(y, 0, source.height - 1);
            }
            return source.pixels + static_cast<size_t>(y) * source.width;
        };
        const auto *lower = row(up >> 16), *upper = row((up >> 16) + 1);
        // The lower 16 bits of `up` are the fraction. It decides how much of the upper row is mixed in.
        const int32_t part = up >> 8 & 255;
        // Nothing must be mixed, so return the texture's own row.
        if (part == 0 && first >= 0 && last < source.width) return lower + first;
        // The next rows of the screen will need the next rows of the texture. Load them into the processor's cache now.
        // Otherwise a quarter of the drawing time on the world map is spent waiting for them.
        const int32_t begin = std::clamp(first, 0, source.width - 1), end = std::clamp(last, 0, source.width - 1);
        constexpr int32_t PixelsPerCacheLine = 16, SmallTexture = 256 * 256;
        // Small textures stay in the cache anyway.
        if (source.width * source.height > SmallTexture)
            for (const int32_t ahead : {2, 3})
                for (int32_t x = begin; x <= end; x += PixelsPerCacheLine)
                    __builtin_prefetch(row((up >> 16) + ahead) + x);
        // `Mix` is fastest if the number of pixels is a multiple of 4.
        if (last + 3 < source.width) last = first + ((last - first) | 3);
        _mixedRow.resize(std::max(_mixedRow.size(), static_cast<size_t>(last - first + 1)));
        auto* to = _mixedRow.data();
        for (int32_t x = first; x <= last;) {
            int32_t within = source.repeats ? x % source.width : std::clamp(x, 0, source.width - 1);
            if (within < 0) within += source.width;
            // If the texture doesn't repeat, its edge pixel continues beside it. `Mix` reads `count` neighbouring
            // pixels from memory, but the edge pixel is there only once. So mix the pixels beside the texture one by
            // one.
            const bool isBeside = !source.repeats && within != x;
            const int32_t count = isBeside ? 1 : std::min(source.width - within, last - x + 1);
            _rows.Mix(to, lower + within, upper + within, count, part);
            x += count;
            to += count;
        }
        return _mixedRow.data();
    }

    /// Returns the average colour of several points inside one pixel of the screen. The more transparent a point is,
    /// the less it changes the colour.
    Color32 AverageColorAt(const ScaledTexture& source, int32_t x, int32_t y) const {
        static_assert(MaxSamples * MaxSamples % 4 == 0, "`Sample` reads 4 positions at a time");
        Color32 colors[MaxSamples * MaxSamples];
        int32_t across[MaxSamples * MaxSamples] = {}, up[MaxSamples * MaxSamples] = {};
        const int32_t before = source.sampleDistance * (source.samples - 1) / 2,
                      count = source.samples * source.samples;
        for (int32_t i = 0; i < count; ++i) {
            across[i] = x - before + i % source.samples * source.sampleDistance;
            up[i] = y - before + i / source.samples * source.sampleDistance;
        }
        _rows.Sample(colors, PixelsOf(source), across, up, count);
        uint32_t r = 0, g = 0, b = 0, a = 0;
        for (int32_t i = 0; i < count; ++i) {
            const auto color = colors[i];
            r += color.r * color.a;
            g += color.g * color.a;
            b += color.b * color.a;
            a += color.a;
        }
        if (a == 0) return {};
        const auto mean = [a](uint32_t sum) { return static_cast<uint8_t>((sum + a / 2) / a); };
        return {mean(r), mean(g), mean(b), static_cast<uint8_t>(a / static_cast<uint32_t>(count))};
    }

    const PixelRows& _rows = PixelRows::Best();
    Texture& _picture;
    const PixelRect _all;
    PixelRect _area;
    std::vector<Color32> _row;        // the pixels to paint over a row
    std::vector<int32_t> _textureX, _textureY;  // their positions in the texture
    std::vector<Color32> _mixedRow;
};

/// Paints all shapes inside this part of the picture.
void Painter::PaintPart(const PixelRect& part) const {
    // An opaque shape that covers the whole part hides all shapes before it. So search backwards for the last such
    // shape, and begin to paint with it.
    auto first = _shapes.end();
    while (first != _shapes.begin()) {
        --first;
        if ((first->hides & part) == part) break;
    }
    Part painted(*_picture, part);
    const auto isOpaqueTriangle = [](const Shape& shape) {
        const auto* triangle = std::get_if<Triangle>(&shape.content);
        return triangle && triangle->isOpaque;
    };
    while (first != _shapes.end()) {
        // Most shapes are outside of the part, so skip them quickly.
        if ((first->pixels & part).IsEmpty()) {
            ++first;
            continue;
        }
        const auto last = std::find_if_not(first, _shapes.end(), isOpaqueTriangle);
        if (last - first > 1) {
            painted.PaintOpaque({first, last});
            first = last;
        } else {
            painted.Paint(*first++);
        }
    }
}

/// Divides parts of the picture into horizontal bands that are at most `height` pixels high.
static std::vector<PixelRect> BandsOf(std::span<const PixelRect> parts, int32_t height) {
    std::vector<PixelRect> bands;
    for (auto part : parts)
        for (; part.bottom < part.top; part.bottom += height)
            bands.push_back({part.left, part.bottom, part.right, std::min(part.bottom + height, part.top)});
    return bands;
}

/// Uses several threads if there is enough work.
void Painter::Paint(std::span<const PixelRect> parts) const {
    // Waking a thread takes as long as painting some ten thousand pixels, so each thread must get many more than that.
    constexpr int64_t PixelsPerThread = 300'000;
    constexpr int32_t Bands = 32, MaxThreads = 8;
    int64_t partPixels = 0, shapePixels = 0;
    int32_t rows = 0;
    for (const auto& visiblePart : parts) {
        partPixels += visiblePart.Area();
        rows += visiblePart.top - visiblePart.bottom;
    }
    for (const auto& shape : _shapes) shapePixels += shape.pixels.Area();
    // Estimate the work: if the parts cover a tenth of the picture, they contain about a tenth of the pixels of all
    // shapes.
    const auto pixelsToPaint = shapePixels * partPixels / std::max<int64_t>(_all.Area(), 1);
    static const auto maxThreads = std::min(static_cast<int32_t>(std::thread::hardware_concurrency()), MaxThreads);
    const auto threads = static_cast<int32_t>(std::min<int64_t>(pixelsToPaint / PixelsPerThread, maxThreads));
    if (threads < 2) {
        for (const auto& visiblePart : parts) PaintPart(visiblePart);
        return;
    }
    // Divide the parts into horizontal bands, about as many as `Bands`. Each thread takes the next free band.
    const auto bands = BandsOf(parts, (rows + Bands - 1) / Bands);
    const auto work = New<Pieces>(static_cast<int32_t>(bands.size()),
                                  [this, &bands](int32_t band) { PaintPart(bands[static_cast<size_t>(band)]); });
    // This thread works too, so start one thread less.
    for (int32_t i = 1; i < threads; ++i) System::Threads().Run([work] { work->RunNextPieces(); });
    work->RunNextPieces();
    work->Await();
}

}
