#include "engine/drawing/SoftwareDrawing.h"

#include <algorithm>
#include <array>
#include <span>
#include <tuple>
#include <utility>

#include "core/TimeCore.h"
#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/RectMask.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

namespace {

constexpr uint32_t AllLayers = ~0u;

/// A corner of a triangle before it is projected into the picture.
struct Corner {
    Vector3 position;
    Vector2 uv;
    Color32 color;
};

PixelRect Whole(const Texture& picture) { return {0, 0, picture.Width(), picture.Height()}; }

PixelRect Rounded(const Rect& rect) {
    const auto round = [](float value) { return static_cast<int32_t>(std::floor(value + 0.5f)); };
    return {round(rect.x), round(rect.y), round(rect.x + rect.width), round(rect.y + rect.height)};
}

/// Computes the smallest rectangle of pixels that contains several points.
class BoundsOfPoints {
public:
    void Add(Vector2 point) noexcept {
        _min = {std::min(_min.x, point.x), std::min(_min.y, point.y)};
        _max = {std::max(_max.x, point.x), std::max(_max.y, point.y)};
    }
    PixelRect Pixels() const noexcept {
        // Limit the values, because larger ones may not fit into an `int32_t`.
        const auto whole = [](float value) { return static_cast<int32_t>(std::clamp(value, -1e6f, 1e6f)); };
        return {whole(std::floor(_min.x)), whole(std::floor(_min.y)), whole(std::ceil(_max.x)),
                whole(std::ceil(_max.y))};
    }

private:
    Vector2 _min{INFINITY, INFINITY}, _max{-INFINITY, -INFINITY};
};

Vector2 PositionOnPicture(Vector3 position, bool isPerspective) noexcept {
    return isPerspective ? Vector2{position.x / position.z, position.y / position.z} : Vector2::Of(position);
}

/// Projects a corner into the picture.
PaintCorner ToPaint(const Corner& corner, const auto& view) noexcept {
    const float nearness = view.isPerspective ? 1 / corner.position.z : 1;
    return {PositionOnPicture(corner.position, view.isPerspective), corner.uv, corner.color, nearness};
}

Corner Between(const Corner& a, const Corner& b, float part) noexcept {
    const Color x = a.color, y = b.color;
    const auto mix = [part](float from, float to) { return from + (to - from) * part; };
    return {a.position + (b.position - a.position) * part, a.uv + (b.uv - a.uv) * part,
            Color{mix(x.r, y.r), mix(x.g, y.g), mix(x.b, y.b), mix(x.a, y.a)}};
}

/// Paints a triangle without the part that is behind the camera or too near to it. The remaining shape has up to four
/// corners, so it is painted as one or two triangles.
void PaintCut(Painter& painter, const Corner (&corners)[3], const auto& view, const Texture* texture) {
    PaintCorner remaining[4];
    int count = 0;
    for (int i = 0; i < 3; ++i) {
        const auto& corner = corners[i];
        const auto& next = corners[(i + 1) % 3];
        // Distances from the plane at which the triangle is cut. They are negative if the corner is too near.
        const float distance = corner.position.z - view.nearClip, nextDistance = next.position.z - view.nearClip;
        if (distance >= 0) remaining[count++] = ToPaint(corner, view);
        // The edge to the next corner crosses the plane, so there is a new corner.
        if ((distance >= 0) != (nextDistance >= 0))
            remaining[count++] = ToPaint(Between(corner, next, distance / (distance - nextDistance)), view);
    }
    for (int i = 2; i < count; ++i) painter.PaintTriangle(remaining[0], remaining[i - 1], remaining[i], texture);
}

/// Paints triangles. Every three indices form a triangle, and `cornerAt` returns the corner for an index.
void PaintTriangles(Painter& painter, const auto& view, std::span<const uint32_t> indices, const auto& cornerAt,
                    const Texture* texture) {
    // Returns true if all corners are too near to the camera or too far away.
    const auto isInvisible = [&](const auto& corners) {
        return std::ranges::all_of(corners, [&](const Corner& each) { return each.position.z < view.nearClip; }) ||
               std::ranges::all_of(corners, [&](const Corner& each) { return each.position.z > view.farClip; });
    };
    // Returns true if at least one corner is too near to the camera.
    const auto isCut = [&](const auto& corners) {
        return std::ranges::any_of(corners, [&](const Corner& each) { return each.position.z < view.nearClip; });
    };
    for (size_t i = 0; i + 3 <= indices.size();) {
        const auto* at = indices.data() + i;
        // Two triangles form a quad if they share two corners. `UiMesh::AddQuad` creates such triangles with the
        // corners 0-1-2 and 2-3-0. `PaintQuad` is faster than painting two triangles.
        if (i + 6 <= indices.size() && at[2] == at[3] && at[0] == at[5]) {
            const Corner corners[4] = {cornerAt(at[0]), cornerAt(at[1]), cornerAt(at[2]), cornerAt(at[4])};
            if (isInvisible(corners)) {
                i += 6;
                continue;
            }
            if (!isCut(corners)) {
                const PaintCorner quad[4] = {ToPaint(corners[0], view), ToPaint(corners[1], view),
                                             ToPaint(corners[2], view), ToPaint(corners[3], view)};
                painter.PaintQuad(quad, texture);
                i += 6;
                continue;
            }
        }
        const Corner corners[3] = {cornerAt(at[0]), cornerAt(at[1]), cornerAt(at[2])};
        i += 3;
        if (!isInvisible(corners)) PaintCut(painter, corners, view, texture);
    }
}

}

SoftwareDrawing::SoftwareDrawing() { _screen.picture = New<Texture>(); }

/// Returns true if both items look the same, so that nothing must be drawn again.
bool SoftwareDrawing::Item::IsSame(const Item& other) const noexcept {
    const auto key = [](const Item& item) {
        const auto& [x, y, z, origin] = item.view.toPicture;
        return std::tie(item.version, item.textureVersion, item.alpha, item.fill, item.uv, x, y, z, origin,
                        item.view.isPerspective, item.view.nearClip, item.view.farClip, item.view.pixels);
    };
    // A link to a destroyed object is null. So if a new texture has the address of a destroyed one, their links still
    // differ.
    return graphic == other.graphic && mesh == other.mesh && texture == other.texture && key(*this) == key(other);
}

/// Returns how the camera projects positions in the world to pixels of the picture.
SoftwareDrawing::View SoftwareDrawing::ViewOf(const Camera& camera) {
    View view;
    const auto& placement = *camera.Node()->Transform();
    const auto rect = camera.PixelRect();
    const auto half = camera.HalfExtent(1), centre = rect.Center();
    // The number of pixels that show one unit of the world. In perspective, farther things look smaller, so this is the
    // number at the distance 1 from the camera.
    const float pixelsX = half.x == 0 ? 0 : rect.width / 2 / half.x;
    const float pixelsY = half.y == 0 ? 0 : rect.height / 2 / half.y;
    view.isPerspective = !camera.IsOrthographic;
    // This matrix converts positions relative to the camera to pixels of the picture. It adds `centre`, because the
    // camera looks at the centre of the picture. In perspective, the result is later divided by the distance z, so that
    // farther things look smaller. So the matrix adds `centre` * z, which then becomes `centre`.
    Matrix lens{{pixelsX, 0, 0}, {0, pixelsY, 0}, {0, 0, 1}, {}};
    if (view.isPerspective)
        lens.z = {centre.x, centre.y, 1};
    else
        lens.origin = centre;
    view.toPicture = lens * Matrix::Of(placement.Position(), placement.Rotation(), {1, 1, 1}).Inverse();
    // The distance must not be 0, because positions are divided by it.
    view.nearClip = view.isPerspective ? std::max(camera.NearClip, 1e-3f) : camera.NearClip;
    view.farClip = camera.FarClip;
    view.pixels = Rounded(rect);
    return view;
}

SoftwareDrawing::Surface& SoftwareDrawing::SurfaceOf(const Link<Texture>& picture) {
    const auto found = std::ranges::find(_targets, picture, &Surface::picture);
    if (found != _targets.end()) return *found;
    return _targets.emplace_back(Surface{.picture = picture});
}

/// Draws all cameras and then the canvases that cover the screen.
void SoftwareDrawing::DrawFrame() {
    if (!_isSeen) return;
    std::erase_if(_targets, [](const Surface& target) { return !target.picture; });
    // Paint the textures of cameras first, because things on the screen may show them.
    const auto cameras = Camera::AllActive();
    for (const auto* camera : cameras)
        if (camera->Target) Add(SurfaceOf(camera->Target), *camera);
    for (auto& target : _targets)
        if (!target.items.empty()) Paint(target);

    auto& screen = *_screen.picture;
    if (screen.Width() != Screen::Width() || screen.Height() != Screen::Height())
        screen.Resize(Screen::Width(), Screen::Height());
    // Start with a black screen, because the cameras may not cover all of it.
    _screen.items.push_back({.view = {.pixels = Whole(screen)}, .fill = Color::Black(), .bounds = Whole(screen)});
    // Skip cameras that are completely hidden by a later one.
    const auto hidesOthers = [&](const Camera* camera) {
        return !camera->Target && camera->Background.a >= 1 && Rounded(camera->PixelRect()) == Whole(screen);
    };
    const auto lastHiding = std::find_if(cameras.rbegin(), cameras.rend(), hidesOthers);
    // `base()` of a reverse iterator points to the next camera, so go back by one.
    const auto first = lastHiding == cameras.rend() ? cameras.begin() : lastHiding.base() - 1;
    for (auto camera = first; camera != cameras.end(); ++camera)
        if (!(*camera)->Target) Add(_screen, **camera);
    // Canvases that don't use a camera cover everything that the cameras see.
    const View overlay{.pixels = Whole(screen)};
    for (const auto* canvas : Canvas::AllRoots())
        if (canvas->Mode() == CanvasMode::ScreenOverlay ||
            (canvas->Mode() == CanvasMode::ScreenCamera && !canvas->WorldCamera()))
            Add(_screen, *canvas, overlay, AllLayers);
    AddFadingPicture();
    Paint(_screen);
}

/// Keeps the current picture of the screen and lets it fade out over the new pictures, for example when a popup closes.
void SoftwareDrawing::Fade(float seconds) {
    const auto& screen = *_screen.picture;
    const bool isScreenHidden = !_isSeen;
    const bool isNothingDrawnYet = screen.Pixels().empty();
    // If several popups close in one frame, the first call has already copied the picture. `_fadeTime` is then still 0.
    const bool isPictureKept = IsFading() && _fadeTime == 0;
    if (isScreenHidden || isNothingDrawnYet || isPictureKept) return;
    if (_fadingPicture->Width() != screen.Width() || _fadingPicture->Height() != screen.Height())
        _fadingPicture->Resize(screen.Width(), screen.Height());
    std::ranges::copy(screen.Pixels(), _fadingPicture->Row(0));
    _fadingPicture->Changed();
    _fadeDuration = seconds;
    _fadeTime = 0;
}

/// Draws the old picture over the new one. The old picture becomes more transparent in each frame.
void SoftwareDrawing::AddFadingPicture() {
    if (!IsFading()) return;
    const auto whole = Whole(*_screen.picture);
    _fadeTime += EngineFrame::Current().UnscaledDeltaTime;
    // Stop when the time is over, or if the window has another size now.
    if (_fadeTime >= _fadeDuration || whole != Whole(*_fadingPicture)) return EndFade();
    const Matrix toPicture{
        {static_cast<float>(whole.right), 0, 0}, {0, static_cast<float>(whole.top), 0}, {0, 0, 1}, {}};
    // Draw the picture like a sprite.
    _screen.items.push_back({.texture = _fadingPicture,
                             .textureVersion = _fadingPicture->Version(),
                             .view = {.toPicture = toPicture, .pixels = whole},
                             .alpha = 1 - _fadeTime / _fadeDuration,
                             .fill = Color32(255, 255, 255),
                             .uv = {0, 0, 1, 1},
                             .bounds = whole});
}

void SoftwareDrawing::Draw(const Camera& camera) {
    auto& target = SurfaceOf(Link<Texture>(&*camera.Target));
    Add(target, camera);
    Paint(target);
}

/// Adds everything that the camera sees. Canvases are drawn between the other things, depending on their order.
void SoftwareDrawing::Add(Surface& surface, const Camera& camera) {
    const auto view = ViewOf(camera);
    if (camera.Background.a > 0)
        surface.items.push_back(
            {.view = {.pixels = view.pixels}, .fill = camera.Background, .bounds = view.pixels});
    FindVisibleItems(camera, view);
    auto next = _visible.begin();
    for (const auto* canvas : Canvas::AllRoots())
        if (canvas->Mode() == CanvasMode::World ||
            (canvas->Mode() == CanvasMode::ScreenCamera && canvas->WorldCamera() == &camera)) {
            // First add the things below this canvas.
            for (; next != _visible.end() && next->order <= canvas->SortingOrder; ++next)
                surface.items.push_back(std::move(next->item));
            Add(surface, *canvas, view, camera.LayerMask);
        }
    for (; next != _visible.end(); ++next) surface.items.push_back(std::move(next->item));
}

void SoftwareDrawing::FindVisibleItems(const Camera& camera, const View& view) {
    _visible.clear();
    for (const auto* renderer : Renderer::AllActive()) {
        if (!camera.Sees(renderer->Node()->Layer())) continue;
        VisibleItem visible{.order = renderer->SortingOrder, .item = {.view = view, .fill = Color::White()}};
        auto& item = visible.item;
        item.view.toPicture = view.toPicture * renderer->Node()->Transform()->ToWorld();
        SetContent(*renderer, visible);
        item.bounds = BoundsOf(item);
        if (!item.bounds.IsEmpty() && item.fill.a > 0) _visible.push_back(std::move(visible));
    }
    // Sort them by their order, by the queue of their material, and then from the farthest to the nearest.
    std::ranges::stable_sort(_visible, [](const VisibleItem& a, const VisibleItem& b) {
        return std::tuple(a.order, a.queue, b.distance) < std::tuple(b.order, b.queue, a.distance);
    });
}

/// Copies the mesh or the sprite of the renderer to `visible.item`, with its colour and its texture. If the renderer
/// has neither, nothing is drawn.
void SoftwareDrawing::SetContent(const Renderer& renderer, VisibleItem& visible) {
    auto& item = visible.item;
    Color color = Color::White();
    if (const auto material = renderer.SharedMaterial()) {
        color = material->MainColor();
        item.texture = material->MainTexture();
        visible.queue = material->RenderQueue;
    }
    auto& toPicture = item.view.toPicture;
    visible.distance = toPicture.origin.z;
    if (const auto* sprites = dynamic_cast<const SpriteRenderer*>(&renderer)) {
        const auto* sprite = sprites->Sprite.Get();
        if (!sprite || !(sprite->PixelsPerUnit > 0)) return;
        color = color * sprites->Color;
        item.texture = sprite->Texture;
        item.uv = sprite->OuterUv();
        const auto size = sprite->Size() * (1 / sprite->PixelsPerUnit);
        const Vector2 side{sprites->FlipX ? -size.x : size.x, sprites->FlipY ? -size.y : size.y};
        // Give the sprite its size in the world and move its pivot to the position of the node.
        toPicture = toPicture * Matrix{{side.x, 0, 0}, {0, side.y, 0}, {0, 0, 1}, side * sprite->Pivot * -1};
    } else if (const auto filter = renderer.Node()->Get<MeshFilter>(); filter && filter->Mesh) {
        const auto& mesh = *filter->Mesh;
        item.mesh = filter->Mesh;
        item.version = mesh.Version();
        visible.distance = toPicture.Point((mesh.Min() + mesh.Max()) * 0.5f).z;
    }
    item.fill = color;
    if (!item.texture) return;
    item.textureVersion = item.texture->Version();
    item.texture->KeepPixels();
}

/// Adds the graphics of a canvas. Masks limit the area in which they are visible.
void SoftwareDrawing::Add(Surface& surface, const Canvas& canvas, const View& view, uint32_t layers) {
    // Neighbouring graphics usually have the same mask, so compute its area only once.
    const RectMask* known = nullptr;
    PixelRect cut = view.pixels;
    const auto cutBy = [&](const RectMask* mask) {
        if (mask == known) return;
        known = mask;
        cut = view.pixels;
        for (; mask; mask = mask->OuterMask()) {
            const auto rect = mask->Rectangle()->Rect();
            const auto toPicture = view.toPicture * mask->Rectangle()->ToWorld();
            BoundsOfPoints bounds;
            for (const auto corner :
                 {rect.Min(), Vector2{rect.x, rect.Max().y}, rect.Max(), Vector2{rect.Max().x, rect.y}})
                bounds.Add(PositionOnPicture(toPicture.Point(corner), view.isPerspective));
            cut = cut & bounds.Pixels();
        }
    };

    canvas.CollectGraphics(_shown);
    for (const auto& shown : _shown) {
        const auto& graphic = *shown.graphic;
        if (!(layers >> graphic.Node()->Layer() & 1) || shown.alpha <= 0 || graphic.Mesh().Triangles.empty()) continue;
        auto texture = graphic.MainTexture();
        const auto* material = graphic.Material().Get();
        if (!texture && material) texture = material->MainTexture();
        // The player may scroll to a picture outside of the mask, so it needs its pixels too.
        if (texture) texture->KeepPixels();
        cutBy(shown.mask);
        if (cut.IsEmpty()) continue;
        Item item{.graphic = shown.graphic,
                  .version = graphic.Version(),
                  .texture = texture,
                  .textureVersion = texture ? texture->Version() : 0,
                  .view = view,
                  .alpha = std::min(shown.alpha, 1.0f),
                  .fill = Color32(255, 255, 255)};
        if (material) item.fill = material->MainColor();
        item.view.toPicture = view.toPicture * graphic.Rectangle().ToWorld();
        item.view.pixels = cut;
        item.bounds = BoundsOf(item);
        if (!item.bounds.IsEmpty()) surface.items.push_back(std::move(item));
    }
}

/// Returns the area that an item covers in the picture. Returns an empty area if it isn't visible.
PixelRect SoftwareDrawing::BoundsOf(const Item& item) {
    const auto& view = item.view;
    BoundsOfPoints bounds;
    if (!item.graphic) {
        // The item is invisible if its renderer has neither a mesh nor a sprite. A sprite would have set `uv`.
        if (!item.mesh && item.uv == Vector4()) return {};
        // A sprite is a square with a side of 1.
        const auto min = item.mesh ? item.mesh->Min() : Vector3();
        const auto max = item.mesh ? item.mesh->Max() : Vector3{1, 1, 0};
        // A flat shape has four corners and a box has eight.
        const int corners = min.z == max.z ? 4 : 8;
        int tooNear = 0, tooFar = 0;
        for (int i = 0; i < corners; ++i) {
            // Each bit of `i` chooses the lower or the upper side on one axis.
            const auto position =
                view.toPicture.Point({i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z});
            tooNear += position.z < view.nearClip;
            tooFar += position.z > view.farClip;
            if (position.z >= view.nearClip) bounds.Add(PositionOnPicture(position, view.isPerspective));
        }
        if (tooNear == corners || tooFar == corners) return {};
        // Corners behind the camera have no position in the picture. The shape could then be anywhere in the view.
        return tooNear > 0 && view.isPerspective ? view.pixels : bounds.Pixels() & view.pixels;
    }
    for (const auto& vertex : item.graphic->Mesh().Vertices) {
        const auto position = view.toPicture.Point(vertex.position);
        // A graphic that reaches behind the camera could be anywhere in the view.
        if (view.isPerspective && position.z < view.nearClip) return view.pixels;
        bounds.Add(PositionOnPicture(position, view.isPerspective));
    }
    return bounds.Pixels() & view.pixels;
}

/// Returns the index of the item in `next` that is equal to `item`. The result 0 means that there is none, because the
/// caller has already found that `next[0]` differs. Searches only the first few items, which saves time.
size_t SoftwareDrawing::FindAmongNext(const Item& item, std::span<const Item> next) {
    constexpr size_t Few = 32;
    const auto near = next.first(std::min(next.size(), Few));
    const auto found = std::ranges::find_if(near, [&](const Item& other) { return other.IsSame(item); });
    return found == near.end() ? 0 : static_cast<size_t>(found - near.begin());
}

/// Compares the items with those of the previous frame to find out which parts of the picture must be painted again.
///
/// Also chooses `keptCount`. The first items often stay the same for many frames, for example everything behind falling
/// rain. So `keptPicture` shows the first `keptCount` items, and is copied instead of painting them again.
void SoftwareDrawing::FindChanges(Surface& surface) {
    const auto whole = Whole(*surface.picture);
    surface.changedParts.Clear();
    surface.changedInKept.Clear();
    // The picture is new or was changed by other code, so paint all of it.
    if (surface.version != surface.picture->Version()) {
        surface.keptCount = surface.firstUnstable = 0;
        return surface.changedParts.Add(whole);
    }
    std::span<const Item> items = surface.items, previousItems = surface.previousItems;
    const bool hasSameCount = items.size() == previousItems.size();
    // Skip equal items at the end of both lists.
    while (!items.empty() && !previousItems.empty() && items.back().IsSame(previousItems.back())) {
        items = items.first(items.size() - 1);
        previousItems = previousItems.first(previousItems.size() - 1);
    }
    const size_t keptCount = surface.keptCount;
    bool isInKept = keptCount > 0;
    size_t firstUnstable = 0, index = 0, previousIndex = 0;
    int64_t area = 0;
    while (index < items.size() || previousIndex < previousItems.size()) {
        // All items in the kept picture have now been compared. They are the first `index` items of the new frame. This
        // number can differ from `keptCount`, because items may have been added or removed among them.
        if (isInKept && previousIndex >= keptCount) {
            isInKept = false;
            surface.keptCount = index;
        }
        if (index < items.size() && previousIndex < previousItems.size() &&
            items[index].IsSame(previousItems[previousIndex])) {
            ++index, ++previousIndex;
            continue;
        }
        // The items differ. If both frames have the same number of items, assume that the item has changed. Otherwise
        // items may have been added or removed before it. An equal item then follows later in one of the lists.
        size_t addedCount = index < items.size(), removedCount = previousIndex < previousItems.size();
        if (addedCount && removedCount && !hasSameCount) {
            const size_t addedBefore = FindAmongNext(previousItems[previousIndex], items.subspan(index)),
                         removedBefore = FindAmongNext(items[index], previousItems.subspan(previousIndex));
            if (addedBefore > 0 && (removedBefore == 0 || addedBefore <= removedBefore))
                addedCount = addedBefore, removedCount = 0;
            else if (removedBefore > 0) addedCount = 0, removedCount = removedBefore;
        }
        PixelRect changed;
        const auto markChanged = [&](std::span<const Item> items) {
            for (const auto& item : items) {
                const auto bounds = item.bounds & whole;
                surface.changedParts.Add(bounds);
                if (isInKept) surface.changedInKept.Add(bounds);
                changed = changed | bounds;
            }
        };
        markChanged(items.subspan(index, addedCount));
        markChanged(previousItems.subspan(previousIndex, removedCount));
        area += changed.Area();
        // `area` is the sum of the changed areas up to this item. Remember at which item it becomes large, for example
        // at the rain. If it is the same item in the next frame, a picture of all items before it is kept.
        if (firstUnstable == 0 && index < surface.items.size() && area > whole.Area() / 16) firstUnstable = index;
        index += addedCount;
        previousIndex += removedCount;
    }
    // The loop doesn't reach the equal items at the end of both lists. If some of them are in the kept picture, all
    // added and removed items are in it too. So `keptCount` changes as much as the number of all items.
    if (isInKept)
        surface.keptCount =
            previousIndex >= keptCount ? index : keptCount + surface.items.size() - surface.previousItems.size();
    if (firstUnstable == 0) return;
    // A kept picture is useless if one of its own items causes large changes.
    if (firstUnstable < surface.keptCount) surface.keptCount = 0;
    if (firstUnstable > surface.keptCount && firstUnstable == surface.firstUnstable &&
        IsWorthKeeping(surface, firstUnstable)) {
        surface.keptCount = firstUnstable;
        surface.changedInKept = whole;
    }
    surface.firstUnstable = firstUnstable;
}

/// Returns true if it saves time to keep a picture of the first `count` items and to copy it in each frame. Copying a
/// picture takes about as long as filling its area once. So it is only faster if painting these items would fill a
/// larger area.
bool SoftwareDrawing::IsWorthKeeping(const Surface& surface, size_t count) {
    const auto whole = Whole(*surface.picture);
    int64_t area = 0;
    for (size_t i = 0; i < count; ++i) {
        const auto& item = surface.items[i];
        // Ignore items that already are in a kept picture, because they aren't painted again anyway. Also ignore areas
        // with a plain colour, because they are painted quickly.
        if (i >= surface.keptCount && !item.IsPlainArea()) area += (item.bounds & whole).Area();
    }
    return area > whole.Area();
}

/// Paints the changed parts of a picture. If there is a kept picture of the first items, it is copied, and only the
/// later items are painted over it. The kept picture itself is painted again only where its items have changed.
void SoftwareDrawing::Paint(Surface& surface) {
    FindChanges(surface);  // sets `changedParts`
    if (!surface.changedParts.IsEmpty()) {
        auto& picture = *surface.picture;
        const auto items = std::span<const Item>(surface.items);
        // Some of the first items have changed, so update their kept picture.
        if (!surface.changedInKept.IsEmpty() && surface.keptCount > 0) {
            if (!surface.keptPicture) surface.keptPicture = New<Texture>();
            if (surface.keptPicture->Width() != picture.Width() || surface.keptPicture->Height() != picture.Height())
                surface.keptPicture->Resize(picture.Width(), picture.Height());
            Paint(*surface.keptPicture, surface.changedInKept, items.first(surface.keptCount), nullptr);
        }
        // Copy the kept picture and paint the later items over it.
        Paint(picture, surface.changedParts, items.subspan(surface.keptCount),
              surface.keptCount > 0 ? surface.keptPicture.Get() : nullptr);
        picture.Changed();
    }
    if (surface.keptCount == 0) surface.keptPicture = nullptr;
    // The next frame compares its items with these.
    surface.version = surface.picture->Version();
    std::swap(surface.items, surface.previousItems);
    surface.items.clear();
}

/// Paints the items inside these parts of the picture. Copies `keptPicture` first if there is one.
void SoftwareDrawing::Paint(Texture& picture, const PixelParts& parts, std::span<const Item> items,
                            const Texture* keptPicture) {
    _painter.Begin(picture, parts.Around());
    if (keptPicture) _painter.Copy(*keptPicture);
    for (const auto& item : items)
        if (parts.Touches(item.bounds)) AddToPainter(item);
    _painter.Paint(parts.All());
}

/// Passes an item to the painter as triangles, or as a rectangle if it is an area with a plain colour.
void SoftwareDrawing::AddToPainter(const Item& item) {
    auto& painter = _painter;
    const auto& view = item.view;
    painter.CutTo(view.pixels);
    if (item.IsPlainArea()) return painter.Fill(view.pixels, item.fill);
    const auto* texture = item.texture.Get();
    const bool isColored = item.fill != Color32(255, 255, 255);
    const auto corner = [&](Vector3 position, Vector2 uv, Color32 color) {
        if (isColored) color = Color(color) * Color(item.fill);
        color.a = static_cast<uint8_t>(static_cast<float>(color.a) * item.alpha + 0.5f);
        return Corner{view.toPicture.Point(position), uv, color};
    };
    if (item.graphic) {
        const auto& mesh = item.graphic->Mesh();
        const auto cornerAt = [&](uint32_t index) {
            const auto& vertex = mesh.Vertices[index];
            return corner(vertex.position, vertex.uv0, vertex.color);
        };
        PaintTriangles(painter, view, mesh.Triangles, cornerAt, texture);
    } else if (item.mesh) {
        const auto& data = item.mesh->Data();
        const auto cornerAt = [&](uint32_t index) {
            return corner(data.Vertices[index], data.Uvs.empty() ? Vector2() : data.Uvs[index],
                          data.Colors.empty() ? Color32(255, 255, 255) : data.Colors[index]);
        };
        PaintTriangles(painter, view, data.Triangles, cornerAt, texture);
    } else {
        // A sprite is a square with a side of 1. `toPicture` gives it its real size.
        const auto cornerAt = [&](uint32_t index) {
            const bool isRight = index == 2 || index == 3, isUp = index == 1 || index == 2;
            return corner({isRight ? 1.0f : 0.0f, isUp ? 1.0f : 0.0f, 0},
                          {isRight ? item.uv.z : item.uv.x, isUp ? item.uv.w : item.uv.y}, {255, 255, 255});
        };
        PaintTriangles(painter, view, std::array<uint32_t, 6>{0, 1, 2, 2, 3, 0}, cornerAt, texture);
    }
}

}
