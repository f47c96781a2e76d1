#include "engine/widgets/Image.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "base/Register.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/Axis.h"

namespace vantrel {

VANTREL_TYPE(Image, Graphic,
    FIELD(_sprite, "Sprite"),
    FIELD(_type, "Type"),
    FIELD(_keepsAspect, "KeepsAspect"),
    FIELD(_fillsCenter, "FillsCenter"),
    FIELD(_fillMethod, "FillMethod"),
    FIELD(_fillAmount, "FillAmount"),
    FIELD(_fillOrigin, "FillOrigin"),
    FIELD(_fillsClockwise, "FillsClockwise"))
VANTREL_TYPE(RawImage, Graphic, FIELD(_texture, "Texture"), FIELD(_uvRect, "UvRect"))

namespace {

constexpr float Mix(float a, float b, float part) noexcept { return a + (b - a) * part; }

/// Cuts off everything left of `from` and right of `to`, for example the empty part of a progress bar. The mesh must
/// consist of rectangles. Moves their corners, and also the places in the texture, so that the picture isn't squeezed.
void CutSides(UiMesh& mesh, float from, float to) {
    for (size_t first = 0; first + 4 <= mesh.Vertices.size(); first += 4) {
        const auto quad = std::span(mesh.Vertices).subspan(first, 4);
        const auto [left, right] = std::ranges::minmax(quad, {}, [](const UiVertex& each) { return each.position.x; });
        const float width = right.position.x - left.position.x;
        for (auto& vertex : quad) {
            const float x = std::clamp(vertex.position.x, from, to);
            if (width > 0) vertex.uv0.x = Mix(left.uv0.x, right.uv0.x, (x - left.position.x) / width);
            vertex.position.x = x;
        }
    }
}

// The highest number of tiles in each direction, because the mesh could otherwise become huge. If a rectangle needs
// more, `FillTiled` enlarges the tiles.
constexpr float MostTiles = 128;

}

/// Shows another sprite. Null means that the image is a plain rectangle.
void Image::SetSprite(const Link<vantrel::Sprite>& sprite) {
    if (sprite == _sprite) return;
    // The layout depends only on these values of the sprite.
    const bool isSameSize = sprite && _sprite && sprite->Size() == _sprite->Size() &&
                            sprite->Border == _sprite->Border && sprite->PixelsPerUnit == _sprite->PixelsPerUnit;
    _sprite = sprite;
    SetVerticesDirty();
    SetMaterialDirty();
    if (!isSameSize) SetLayoutDirty();
}

void Image::SetOverrideSprite(const Link<vantrel::Sprite>& sprite) {
    if (sprite == _override) return;
    _override = sprite;
    SetAllDirty();
}

const Link<Sprite>& Image::ShownSprite() const {
    return _override ? _override : _sprite;
}

float Image::PixelsPerUnit() const {
    const auto& sprite = ShownSprite();
    const auto* canvas = Canvas();
    const float reference = canvas ? canvas->ReferencePixelsPerUnit() : 100;
    return sprite && sprite->PixelsPerUnit > 0 ? sprite->PixelsPerUnit / reference : 1;
}

Link<Texture> Image::MainTexture() const {
    const auto& sprite = ShownSprite();
    return sprite ? sprite->Texture : nullptr;
}

void Image::SetNativeSize() {
    const auto& sprite = ShownSprite();
    if (!sprite) return;
    auto& rect = Rectangle();
    rect.SetAnchorMax(rect.AnchorMin());
    rect.SetSizeDelta(sprite->Size() * (1 / PixelsPerUnit()));
}

/// Returns the size of the sprite, which layout groups use as the preferred size.
LayoutSize Image::SizeOn(int32_t axis) const {
    const auto& sprite = ShownSprite();
    if (!sprite) return {.min = 0, .preferred = 0};
    const auto& border = sprite->Border;
    // If the image is `Sliced` or `Tiled`, only the borders have a fixed size. The middle fills the remaining space.
    const auto size = _type == ImageType::Sliced || _type == ImageType::Tiled
                          ? Vector2{border.x + border.z, border.y + border.w}
                          : sprite->Size();
    return {.min = 0, .preferred = AlongAxis(size, axis) / PixelsPerUnit()};
}

/// Returns the area in which the picture is drawn. If it keeps its aspect, it can be smaller than the rectangle.
Rect Image::DrawnRect() const {
    auto rect = NodeRect();
    const auto& sprite = ShownSprite();
    if (!_keepsAspect || !sprite || rect.width <= 0 || rect.height <= 0) return rect;
    const auto size = sprite->Size();
    if (size.x <= 0 || size.y <= 0) return rect;
    // The picture keeps its proportions, so it fills either the width or the height of the rectangle. The rest of the
    // rectangle stays empty. The pivot decides on which side this space is.
    const auto pivot = Rectangle().Pivot();
    const float aspect = size.x / size.y;
    if (aspect > rect.width / rect.height) {
        const float height = rect.width / aspect;
        rect.y += (rect.height - height) * pivot.y;
        rect.height = height;
    } else {
        const float width = rect.height * aspect;
        rect.x += (rect.width - width) * pivot.x;
        rect.width = width;
    }
    return rect;
}

/// Draws the sprite in the way that `_type` says.
void Image::FillMesh(UiMesh& mesh) {
    const auto& sprite = ShownSprite();
    if (_type == ImageType::Filled) return FillPart(mesh);
    if (!sprite) return Graphic::FillMesh(mesh);
    if (_type == ImageType::Sliced && sprite->HasBorder()) return FillSliced(mesh, NodeRect());
    if (_type == ImageType::Tiled) return FillTiled(mesh);
    const auto rect = DrawnRect();
    mesh.AddQuad(rect.Min(), rect.Max(), Color(), sprite->OuterUv());
}

/// Draws a sprite with borders in nine parts. Its corners keep their size, and the other parts are stretched.
void Image::FillSliced(UiMesh& mesh, const Rect& rect) const {
    const auto& sprite = *ShownSprite();
    const auto outer = sprite.OuterUv(), inner = sprite.InnerUv();
    auto border = sprite.Border;  // x is the left one, y the lower one, z the right one and w the upper one
    const float pixels = PixelsPerUnit();
    for (auto* side : {&border.x, &border.y, &border.z, &border.w}) *side /= pixels;
    // If the rectangle is too small, reduce all borders, so that the corners keep their shape.
    const auto scaleFor = [](float borders, float size) {
        const float room = std::max(size, 0.0f);
        return borders <= room ? 1 : room / borders;
    };
    const float scale = std::min(scaleFor(border.x + border.z, rect.width), scaleFor(border.y + border.w, rect.height));
    for (auto* side : {&border.x, &border.y, &border.z, &border.w}) *side *= scale;
    // The borders divide the rectangle into three columns and three rows. `x` and `y` are the lines between them, and
    // `u` and `v` are the same lines in the texture.
    const float x[] = {rect.x, rect.x + border.x, rect.x + rect.width - border.z, rect.x + rect.width};
    const float y[] = {rect.y, rect.y + border.y, rect.y + rect.height - border.w, rect.y + rect.height};
    const float u[] = {outer.x, inner.x, inner.z, outer.z};
    const float v[] = {outer.y, inner.y, inner.w, outer.w};
    // `FillPart` also calls this function, for progress bars. `FillsCenter` is only a setting of sliced images, so a
    // progress bar always shows its centre.
    const bool skipsCenter = !_fillsCenter && _type == ImageType::Sliced;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const bool isCenter = i == 1 && j == 1, isEmpty = x[i] >= x[i + 1] || y[j] >= y[j + 1];
            if ((isCenter && skipsCenter) || isEmpty) continue;
            mesh.AddQuad({x[i], y[j]}, {x[i + 1], y[j + 1]}, Color(), {u[i], v[j], u[i + 1], v[j + 1]});
        }
}

/// Fills the rectangle with copies of the sprite. The last ones in each direction are cut.
void Image::FillTiled(UiMesh& mesh) const {
    const auto& sprite = *ShownSprite();
    const auto rect = NodeRect();
    const auto uv = sprite.OuterUv();
    auto tile = sprite.Size() * (1 / PixelsPerUnit());
    // Enlarge the tiles if the rectangle would need more than `MostTiles`.
    tile = {std::max(tile.x, rect.width / MostTiles), std::max(tile.y, rect.height / MostTiles)};
    if (tile.x <= 0 || tile.y <= 0) return;
    for (float y = 0; y < rect.height; y += tile.y)
        for (float x = 0; x < rect.width; x += tile.x) {
            const float width = std::min(tile.x, rect.width - x), height = std::min(tile.y, rect.height - y);
            const Vector2 min{rect.x + x, rect.y + y};
            mesh.AddQuad(min, min + Vector2{width, height}, Color(),
                         {uv.x, uv.y, Mix(uv.x, uv.z, width / tile.x), Mix(uv.y, uv.w, height / tile.y)});
        }
}

/// Draws only a part of the picture, for example as a progress bar.
void Image::FillPart(UiMesh& mesh) const {
    if (_fillAmount <= 0) return;
    const auto& sprite = ShownSprite();
    const auto rect = DrawnRect();
    auto uv = sprite ? sprite->OuterUv() : Vector4{0, 0, 1, 1};
    auto min = rect.Min(), max = rect.Max();
    // The filled part begins at the left or lower side if `_fillOrigin` is 0, and at the right or upper side if it
    // is 1.
    const bool isFromEnd = _fillOrigin == 1;
    // The position at which the picture is cut, from 0 (left or lower side) to 1 (right or upper side).
    const float cut = isFromEnd ? 1 - _fillAmount : _fillAmount;
    if (_fillMethod == vantrel::FillMethod::Horizontal && sprite && sprite->HasBorder()) {
        // Draw the complete bar first and then cut it. So its corners aren't squeezed if only a small part is filled.
        FillSliced(mesh, rect);
        const float end = Mix(min.x, max.x, cut);
        return CutSides(mesh, isFromEnd ? end : min.x, isFromEnd ? max.x : end);
    }
    if (_fillMethod == vantrel::FillMethod::Horizontal) {
        (isFromEnd ? min.x : max.x) = Mix(min.x, max.x, cut);
        (isFromEnd ? uv.x : uv.z) = Mix(uv.x, uv.z, cut);
    } else if (_fillMethod == vantrel::FillMethod::Vertical) {
        (isFromEnd ? min.y : max.y) = Mix(min.y, max.y, cut);
        (isFromEnd ? uv.y : uv.w) = Mix(uv.y, uv.w, cut);
    } else if (_fillAmount < 1) {
        return FillRadial(mesh, rect, uv);
    }
    mesh.AddQuad(min, max, Color(), uv);
}

/// Draws a part of the picture that looks like a piece of a cake. `_fillAmount` is the size of the piece.
void Image::FillRadial(UiMesh& mesh, const Rect& rect, const Vector4& uv) const {
    // Measure angles as if the rectangle were a square. So its corners are always at 45, 135, 225 and 315 degrees, also
    // if it is wider than high.
    constexpr float Quarter = 90;
    // There are only four origins, but a template can contain any number. `& 3` turns it into a valid index.
    const int32_t origin = _fillOrigin & 3;
    Vector2 center{0.5f, 0.5f}, square{1, 1};
    // A complete picture covers the angles from `first` to `first + sweep`. They are in degrees and grow
    // counterclockwise. 0 is to the right of `center`.
    float first = 0, sweep = 360;
    if (_fillMethod == vantrel::FillMethod::Radial90) {
        constexpr Vector2 Corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        center = Corners[origin];
        first = -Quarter * static_cast<float>(origin);
        sweep = Quarter;
    } else if (_fillMethod == vantrel::FillMethod::Radial180) {
        constexpr Vector2 Edges[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
        center = Edges[origin];
        square = origin % 2 == 0 ? Vector2{2, 1} : Vector2{1, 2};
        first = -Quarter * static_cast<float>(origin);
        sweep = 180;
    } else {
        first = Quarter * static_cast<float>(origin - 1);
    }
    const float filled = sweep * _fillAmount;
    const float from = _fillsClockwise ? first + sweep - filled : first;
    const auto addPoint = [&](Vector2 part) {
        UiVertex vertex;
        vertex.position = {rect.x + part.x * rect.width, rect.y + part.y * rect.height};
        vertex.uv0 = {Mix(uv.x, uv.z, part.x), Mix(uv.y, uv.w, part.y)};
        vertex.color = Color();
        mesh.Vertices.push_back(vertex);
    };
    const auto addEdgePoint = [&](float degrees) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const Vector2 direction{std::cos(angle) / square.x, std::sin(angle) / square.y};
        // Find the point where a line from `center` in this direction leaves the rectangle.
        float length = INFINITY;
        const auto limitToEdge = [&length](float at, float step) {
            if (std::abs(step) > 1e-6f) length = std::min(length, ((step > 0 ? 1 : 0) - at) / step);
        };
        limitToEdge(center.x, direction.x);
        limitToEdge(center.y, direction.y);
        addPoint(center + direction * length);
    };
    addPoint(center);
    addEdgePoint(from);
    // If the piece contains corners of the rectangle, its outline needs a point at each of them.
    for (float corner = std::floor(from / Quarter) * Quarter + Quarter / 2; corner < from + filled; corner += Quarter)
        if (corner > from) addEdgePoint(corner);
    addEdgePoint(from + filled);
    for (uint32_t i = 2; i < mesh.Vertices.size(); ++i) mesh.AddTriangle(0, i, i - 1);
}

void RawImage::SetTexture(const Link<vantrel::Texture>& texture) {
    if (texture == _texture) return;
    _texture = texture;
    SetVerticesDirty();
    SetMaterialDirty();
}

void RawImage::FillMesh(UiMesh& mesh) {
    const auto rect = NodeRect();
    const auto min = _uvRect.Min(), max = _uvRect.Max();
    mesh.AddQuad(rect.Min(), rect.Max(), Color(), {min.x, min.y, max.x, max.y});
}

}
