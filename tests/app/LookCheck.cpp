#include "app/LookCheck.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <regex>

#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Pointers.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Text.h"

namespace vantrel {

namespace {

constexpr float SmallestText = 28, SmallestButton = 110, Tolerance = 1.5f;

/// On the screen, in pixels.
struct Box {
    float left, bottom, right, top;

    float Width() const { return right - left; }
    float Height() const { return top - bottom; }
    bool IsEmpty() const { return Width() <= 0 || Height() <= 0; }
    Box With(const Box& other) const {
        return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right), std::min(top, other.top)};
    }
    bool Holds(const Box& other, float tolerance) const {
        return other.left >= left - tolerance && other.right <= right + tolerance && other.bottom >= bottom - tolerance &&
               other.top <= top + tolerance;
    }
};

Box BoxOf(const RectTransform& rectangle, const Camera* camera) {
    Box box{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const auto& corner : rectangle.WorldCorners()) {
        const auto at = camera ? camera->WorldToScreen(corner) : corner;
        box = {std::min(box.left, at.x), std::min(box.bottom, at.y), std::max(box.right, at.x), std::max(box.top, at.y)};
    }
    return box;
}

class Check {
public:
    explicit Check(Canvas& canvas)
        : _canvas(canvas), _camera(canvas.Mode() == CanvasMode::ScreenOverlay ? nullptr : canvas.WorldCamera().Get()) {}

    void Run(std::vector<std::string>& to) {
        _to = &to;
        std::vector<Canvas::Shown> shown;
        _canvas.Gather(shown);
        for (const auto& each : shown) {
            const Box whole = BoxOf(each.graphic->Rectangle(), _camera);
            Box seen = whole.With({0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())});
            for (const auto* mask = each.mask; mask; mask = mask->Above())
                seen = seen.With(BoxOf(*mask->Rectangle(), _camera));
            if (seen.IsEmpty() || each.alpha < 0.1f) continue;
            // What is scrolled half out of sight is looked at when it is in it.
            const bool isWhole = seen.Holds(whole, Tolerance);
            if (auto* text = dynamic_cast<Text*>(each.graphic)) CheckText(*text, isWhole || !each.mask);
            if (isWhole) CheckButton(*each.graphic, seen);
        }
    }

private:
    void Add(const char* what, const Graphic& graphic, const std::string& detail) {
        _to->push_back(std::string(what) + ": " + std::string(graphic.Node()->Path().View()) + " (" + detail + ")");
    }

    void CheckText(Text& text, bool isWhole) {
        const auto written = text.GetText();
        if (String::IsNullOrEmpty(written.Trim())) return;
        const std::string shown(written.View());
        auto& layout = text.Layout();
        const float unit = text.PixelsPerUnit();
        const auto size = static_cast<float>(layout.FontSize()) / unit;
        if (size < SmallestText - 2) Add("Small text", text, std::to_string(static_cast<int>(size)) + ", " + shown);
        if (isWhole && layout.Vertices().size() < 4 * layout.Characters().size()) Add("Cut text", text, shown);
        static const std::regex nonsense(R"(\?\?|\{\d|\d{3,}w|^1 \w+s$|/\s*$|^[a-z]+[A-Za-z]*-[a-zA-Z]+-\w+$)");
        if (std::regex_search(shown, nonsense)) Add("Nonsense", text, shown);
    }

    void CheckButton(const Graphic& graphic, const Box& seen) {
        const auto widget = graphic.Node()->Get<Selectable>();
        if (!widget || !graphic.IsRaycastTarget() || !widget->CanBeUsed()) return;
        const float factor = _canvas.ScaleFactor();
        const float width = seen.Width() / factor, height = seen.Height() / factor;
        const auto size = std::to_string(static_cast<int>(width + 0.5f)) + " x " + std::to_string(static_cast<int>(height + 0.5f));
        if (std::min(width, height) < SmallestButton - 1) Add("Small button", graphic, size);
        const Vector2 middle{(seen.left + seen.right) / 2, (seen.bottom + seen.top) / 2};
        for (const Vector2 part : {Vector2{0, 0}, {-0.3f, 0}, {0.3f, 0}, {0, -0.3f}, {0, 0.3f}}) {
            const auto hit = Pointers::HitAt({middle.x + part.x * seen.Width(), middle.y + part.y * seen.Height()}).node;
            if (hit && (hit->IsBelow(graphic.Node()) || hit == graphic.Node())) continue;
            // A popup over all of it is meant to be there.
            const auto* over = hit ? Canvas::Of(hit.Get()) : nullptr;
            if (over && &over->Root() != &_canvas) return;
            return Add("Covered button", graphic, hit ? std::string(hit->Path().View()) : "by nothing that can be seen");
        }
    }

    Canvas& _canvas;
    const Camera* const _camera;
    std::vector<std::string>* _to = nullptr;
};

}

std::vector<std::string> LookCheck::Faults() {
    std::vector<std::string> faults;
    for (auto* canvas : Canvas::AllRoots())
        if (canvas->Mode() != CanvasMode::World) Check(*canvas).Run(faults);
    std::ranges::sort(faults);
    faults.erase(std::ranges::unique(faults).begin(), faults.end());
    return faults;
}

}
