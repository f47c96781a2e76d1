#include "engine/drawing/SoftwareDrawing.h"

#include <algorithm>

#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/RectMask.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

namespace {

constexpr uint32_t AllLayers = ~0u;

/// A corner on its way into the picture.
struct Corner {
    Vector3 place;
    Vector2 uv;
    Color32 color;
};

PixelRect Whole(const Texture& picture) { return {0, 0, picture.Width(), picture.Height()}; }

PixelRect Rounded(const Rect& rect) {
    const auto round = [](float value) { return static_cast<int32_t>(std::floor(value + 0.5f)); };
    return {round(rect.x), round(rect.y), round(rect.x + rect.width), round(rect.y + rect.height)};
}

/// All pixels that points of the picture may touch.
class Around {
public:
    void Add(Vector2 point) noexcept {
        _min = {std::min(_min.x, point.x), std::min(_min.y, point.y)};
        _max = {std::max(_max.x, point.x), std::max(_max.y, point.y)};
    }
    PixelRect Pixels() const noexcept {
        const auto whole = [](float value) { return static_cast<int32_t>(std::clamp(value, -1e6f, 1e6f)); };
        return {whole(std::floor(_min.x)), whole(std::floor(_min.y)), whole(std::ceil(_max.x)),
                whole(std::ceil(_max.y))};
    }

private:
    Vector2 _min{INFINITY, INFINITY}, _max{-INFINITY, -INFINITY};
};

Vector2 OnPicture(Vector3 place, bool isPerspective) noexcept {
    return isPerspective ? Vector2{place.x / place.z, place.y / place.z} : Vector2::Of(place);
}

PaintCorner ToPaint(const Corner& corner, bool isPerspective) noexcept {
    return {OnPicture(corner.place, isPerspective), corner.uv, corner.color, isPerspective ? 1 / corner.place.z : 1};
}

Corner Between(const Corner& a, const Corner& b, float part) noexcept {
    const Color x = a.color, y = b.color;
    const auto mix = [part](float from, float to) { return from + (to - from) * part; };
    return {a.place + (b.place - a.place) * part, a.uv + (b.uv - a.uv) * part,
            Color{mix(x.r, y.r), mix(x.g, y.g), mix(x.b, y.b), mix(x.a, y.a)}};
}

/// A triangle that begins before the near clip distance: what is left are up to two.
void PaintCut(Painter& painter, const Corner (&corners)[3], float nearClip, bool isPerspective,
              const Texture* texture) {
    PaintCorner left[4];
    int count = 0;
    for (int i = 0; i < 3; ++i) {
        const auto& corner = corners[i];
        const auto& next = corners[(i + 1) % 3];
        const float before = corner.place.z - nearClip, after = next.place.z - nearClip;
        if (before >= 0) left[count++] = ToPaint(corner, isPerspective);
        if ((before >= 0) != (after >= 0))
            left[count++] = ToPaint(Between(corner, next, before / (before - after)), isPerspective);
    }
    for (int i = 2; i < count; ++i) painter.PaintTriangle(left[0], left[i - 1], left[i], texture);
}

}

SoftwareDrawing::SoftwareDrawing() { _screen.picture = New<Texture>(); }

bool SoftwareDrawing::Item::IsSame(const Item& other) const noexcept {
    const auto key = [](const Item& item) {
        const auto& [x, y, z, origin] = item.view.toPicture;
        return std::tie(item.version, item.textureVersion, item.alpha, item.fill, x, y, z, origin,
                        item.view.isPerspective, item.view.nearClip, item.view.farClip, item.view.pixels);
    };
    // One that was destroyed is none any more, so another in its place is never taken for it.
    return graphic == other.graphic && texture == other.texture && key(*this) == key(other);
}

SoftwareDrawing::View SoftwareDrawing::ViewOf(const Camera& camera) {
    View view;
    const auto& placement = *camera.Node()->Transform();
    const auto rect = camera.PixelRect();
    const auto half = camera.HalfExtent(1), centre = rect.Center();
    const float x = half.x == 0 ? 0 : rect.width / 2 / half.x, y = half.y == 0 ? 0 : rect.height / 2 / half.y;
    view.isPerspective = !camera.IsOrthographic;
    Matrix lens{{x, 0, 0}, {0, y, 0}, {0, 0, 1}, {}};
    if (view.isPerspective)
        lens.z = {centre.x, centre.y, 1};
    else
        lens.origin = centre;
    view.toPicture = lens * Matrix::Of(placement.Position(), placement.Rotation(), {1, 1, 1}).Inverse();
    // Nothing can be divided by no distance.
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

void SoftwareDrawing::DrawFrame() {
    std::erase_if(_targets, [](const Surface& target) { return !target.picture; });
    // Targets first: what is on the screen may show them.
    const auto cameras = Camera::AllActive();
    for (const auto* camera : cameras)
        if (camera->Target) Add(SurfaceOf(camera->Target), *camera);
    for (auto& target : _targets)
        if (!target.items.empty()) Paint(target);

    auto& screen = *_screen.picture;
    if (screen.Width() != Screen::Width() || screen.Height() != Screen::Height())
        screen.Resize(Screen::Width(), Screen::Height());
    _screen.items.push_back({.view = {.pixels = Whole(screen)}, .fill = Color::Black()});
    for (const auto* camera : cameras)
        if (!camera->Target) Add(_screen, *camera);
    const View overlay{.pixels = Whole(screen)};
    for (const auto* canvas : Canvas::AllRoots())
        if (canvas->Mode() == CanvasMode::ScreenOverlay ||
            (canvas->Mode() == CanvasMode::ScreenCamera && !canvas->WorldCamera()))
            Add(_screen, *canvas, overlay, AllLayers);
    Paint(_screen);
}

void SoftwareDrawing::Draw(const Camera& camera) {
    auto& target = SurfaceOf(Link<Texture>(&*camera.Target));
    Add(target, camera);
    Paint(target);
}

void SoftwareDrawing::Add(Surface& surface, const Camera& camera) {
    const auto view = ViewOf(camera);
    if (camera.Background.a > 0) surface.items.push_back({.view = {.pixels = view.pixels}, .fill = camera.Background});
    for (const auto* canvas : Canvas::AllRoots())
        if (canvas->Mode() == CanvasMode::World ||
            (canvas->Mode() == CanvasMode::ScreenCamera && canvas->WorldCamera() == &camera))
            Add(surface, *canvas, view, camera.LayerMask);
}

void SoftwareDrawing::Add(Surface& surface, const Canvas& canvas, const View& view, uint32_t layers) {
    // Neighbours mostly have the same mask.
    const RectMask* known = nullptr;
    PixelRect cut = view.pixels;
    const auto cutBy = [&](const RectMask* mask) {
        if (mask == known) return;
        known = mask;
        cut = view.pixels;
        for (; mask; mask = mask->Above()) {
            const auto rect = mask->Rectangle()->Rect();
            const auto toPicture = view.toPicture * mask->Rectangle()->ToWorld();
            Around around;
            for (const auto corner :
                 {rect.Min(), Vector2{rect.x, rect.Max().y}, rect.Max(), Vector2{rect.Max().x, rect.y}})
                around.Add(OnPicture(toPicture.Point(corner), view.isPerspective));
            cut = cut & around.Pixels();
        }
    };

    canvas.Gather(_shown);
    for (const auto& shown : _shown) {
        const auto& graphic = *shown.graphic;
        if (!(layers >> graphic.Node()->Layer() & 1) || shown.alpha <= 0 || graphic.Mesh().Triangles.empty()) continue;
        cutBy(shown.mask);
        if (cut.IsEmpty()) continue;
        Item item{.graphic = shown.graphic,
                  .version = graphic.Version(),
                  .texture = graphic.MainTexture(),
                  .view = view,
                  .alpha = std::min(shown.alpha, 1.0f)};
        if (item.texture) item.textureVersion = item.texture->Version();
        item.view.toPicture = view.toPicture * graphic.Rectangle().ToWorld();
        item.view.pixels = cut;
        item.bounds = BoundsOf(item);
        if (!item.bounds.IsEmpty()) surface.items.push_back(std::move(item));
    }
}

PixelRect SoftwareDrawing::BoundsOf(const Item& item) {
    const auto& view = item.view;
    Around around;
    for (const auto& vertex : item.graphic->Mesh().Vertices) {
        const auto place = view.toPicture.Point(vertex.position);
        if (view.isPerspective && place.z < view.nearClip) return view.pixels;
        around.Add(OnPicture(place, view.isPerspective));
    }
    return around.Pixels() & view.pixels;
}

PixelRect SoftwareDrawing::Changes(const Surface& surface) {
    const auto& now = surface.items;
    const auto& before = surface.before;
    if (surface.version != surface.picture->Version()) return Whole(*surface.picture);
    // What was added or has gone moves all that follows: look from both ends.
    size_t first = 0, last = 0;
    const size_t common = std::min(now.size(), before.size());
    while (first < common && now[first].IsSame(before[first])) ++first;
    while (last < common - first && now[now.size() - 1 - last].IsSame(before[before.size() - 1 - last])) ++last;
    PixelRect changes;
    const bool isPaired = now.size() == before.size();
    for (size_t i = first; i < now.size() - last; ++i)
        if (!isPaired || !now[i].IsSame(before[i])) changes = changes | now[i].bounds;
    for (size_t i = first; i < before.size() - last; ++i)
        if (!isPaired || !now[i].IsSame(before[i])) changes = changes | before[i].bounds;
    return changes & Whole(*surface.picture);
}

void SoftwareDrawing::Paint(Surface& surface) {
    for (auto& item : surface.items)
        if (!item.graphic) item.bounds = item.view.pixels;
    surface.painted = Changes(surface);
    if (!surface.painted.IsEmpty()) {
        Painter painter(*surface.picture, surface.painted);
        for (const auto& item : surface.items)
            if (!(item.bounds & surface.painted).IsEmpty()) Paint(painter, item);
        surface.picture->Changed();
    }
    surface.version = surface.picture->Version();
    std::swap(surface.items, surface.before);
    surface.items.clear();
}

void SoftwareDrawing::Paint(Painter& painter, const Item& item) {
    const auto& view = item.view;
    painter.CutTo(view.pixels);
    if (!item.graphic) return painter.Fill(view.pixels, item.fill);
    const auto& mesh = item.graphic->Mesh();
    const auto* texture = item.texture.Get();
    const auto cornerAt = [&](uint32_t index) {
        const auto& vertex = mesh.Vertices[index];
        auto color = vertex.color;
        color.a = static_cast<uint8_t>(static_cast<float>(color.a) * item.alpha + 0.5f);
        return Corner{view.toPicture.Point(vertex.position), vertex.uv0, color};
    };
    const auto isBeyond = [&](const auto& corners) {
        return std::ranges::all_of(corners, [&](const Corner& each) { return each.place.z < view.nearClip; }) ||
               std::ranges::all_of(corners, [&](const Corner& each) { return each.place.z > view.farClip; });
    };
    const auto isCut = [&](const auto& corners) {
        return std::ranges::any_of(corners, [&](const Corner& each) { return each.place.z < view.nearClip; });
    };
    const auto& indices = mesh.Triangles;
    for (size_t i = 0; i + 3 <= indices.size();) {
        const auto* at = indices.data() + i;
        // As `UiMesh::AddQuad` makes them.
        if (i + 6 <= indices.size() && at[2] == at[3] && at[0] == at[5]) {
            const Corner corners[4] = {cornerAt(at[0]), cornerAt(at[1]), cornerAt(at[2]), cornerAt(at[4])};
            if (isBeyond(corners)) {
                i += 6;
                continue;
            }
            if (!isCut(corners)) {
                const PaintCorner quad[4] = {
                    ToPaint(corners[0], view.isPerspective), ToPaint(corners[1], view.isPerspective),
                    ToPaint(corners[2], view.isPerspective), ToPaint(corners[3], view.isPerspective)};
                painter.PaintQuad(quad, texture);
                i += 6;
                continue;
            }
        }
        const Corner corners[3] = {cornerAt(at[0]), cornerAt(at[1]), cornerAt(at[2])};
        i += 3;
        if (!isBeyond(corners)) PaintCut(painter, corners, view.nearClip, view.isPerspective, texture);
    }
}

}
