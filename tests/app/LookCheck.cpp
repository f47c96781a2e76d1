#include "app/LookCheck.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <ranges>
#include <regex>
#include <set>
#include <span>

#include "base/text/Utf16.h"
#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Pointers.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Shadow.h"
#include "engine/widgets/Text.h"

namespace vantrel {

namespace {

constexpr float SmallestText = 28, SmallestButton = 88, Tolerance = 1.5f;
/// The lowest allowed contrast between a text and its background. Large letters need less contrast.
constexpr float Contrast = 4.5f, ContrastOfLarge = 3, Large = 42;
/// Larger pictures are the grounds of cards and buttons, or decoration.
constexpr float LargestIcon = 160;

/// A rectangle on the screen, in pixels.
struct Box {
    float left, bottom, right, top;

    float Width() const { return right - left; }
    float Height() const { return top - bottom; }
    bool IsEmpty() const { return Width() <= 0 || Height() <= 0; }
    Box With(const Box& other) const {
        return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
                std::min(top, other.top)};
    }
    bool Holds(const Box& other, float tolerance) const {
        return other.left >= left - tolerance && other.right <= right + tolerance &&
               other.bottom >= bottom - tolerance && other.top <= top + tolerance;
    }
};

Box BoxOf(const RectTransform& rectangle, const Camera* camera) {
    Box box{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const auto& corner : rectangle.WorldCorners()) {
        const auto at = camera ? camera->WorldToScreen(corner) : corner;
        box = {std::min(box.left, at.x), std::min(box.bottom, at.y), std::max(box.right, at.x),
               std::max(box.top, at.y)};
    }
    return box;
}

float LuminanceOf(Color32 color) {
    const auto part = [](uint8_t value) {
        const float light = static_cast<float>(value) / 255;
        return light <= 0.04045f ? light / 12.92f : std::pow((light + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * part(color.r) + 0.7152f * part(color.g) + 0.0722f * part(color.b);
}

float ContrastOf(float a, float b) { return (std::max(a, b) + 0.05f) / (std::min(a, b) + 0.05f); }

/// Returns true if a texture isn't transparent at a point. The coordinates are from 0 to 1.
bool IsOpaqueAt(const Texture& texture, Vector2 at) {
    const auto pixel = [](float part, int32_t size) {
        return std::clamp(static_cast<int32_t>(part * static_cast<float>(size)), 0, size - 1);
    };
    return texture.At(pixel(at.x, texture.Width()), pixel(at.y, texture.Height())).a > 128;
}

/// Returns true if an image isn't transparent at a point in the coordinates of its node.
bool IsOpaqueAt(const Graphic& image, Vector3 at) {
    const auto texture = image.MainTexture();
    const auto& corners = image.Mesh().Vertices;  // of one or more rectangles
    for (size_t i = 0; texture && i + 4 <= corners.size(); i += 4) {
        const auto &low = corners[i], &high = corners[i + 2];
        const Vector2 part{(at.x - low.position.x) / (high.position.x - low.position.x),
                           (at.y - low.position.y) / (high.position.y - low.position.y)};
        if (part.x >= 0 && part.x <= 1 && part.y >= 0 && part.y <= 1)
            return IsOpaqueAt(*texture, low.uv0 + part * (high.uv0 - low.uv0));
    }
    return false;
}

/// Returns true if the opaque part of an icon covers a letter. Compares 100 points of each letter.
bool CoversLetters(const Graphic& icon, Text& text) {
    const auto letters = text.MainTexture();
    const auto toIcon = icon.Node()->Transform()->ToLocal() * text.Node()->Transform()->ToWorld();
    const auto& corners = text.Mesh().Vertices;
    for (size_t i = 0; letters && i + 4 <= text.Layout().Vertices().size(); i += 4) {
        const auto &from = corners[i], &to = corners[i + 2];
        for (float x = 0.05f; x < 1; x += 0.1f)
            for (float y = 0.05f; y < 1; y += 0.1f)
                if (IsOpaqueAt(*letters, from.uv0 + Vector2{x, y} * (to.uv0 - from.uv0)) &&
                    IsOpaqueAt(icon, toIcon.Point({std::lerp(from.position.x, to.position.x, x),
                                                   std::lerp(from.position.y, to.position.y, y), 0})))
                    return true;
    }
    return false;
}

class Check {
public:
    Check(Canvas& canvas, const Texture& screen)
        : _canvas(canvas), _camera(canvas.Mode() == CanvasMode::ScreenOverlay ? nullptr : canvas.WorldCamera().Get()),
          _screen(screen) {}

    /// Returns true if the canvas darkens the whole screen.
    bool HasShade() const {
        std::vector<Canvas::VisibleGraphic> shown;
        _canvas.CollectGraphics(shown);
        return std::ranges::any_of(shown, [&](const auto& each) {
            const Box box = BoxOf(each.graphic->Rectangle(), _camera);
            return each.graphic->Color().a * each.alpha > 0.3f && !dynamic_cast<Text*>(each.graphic) &&
                   box.Width() >= static_cast<float>(Screen::Width()) - 1 &&
                   box.Height() >= static_cast<float>(Screen::Height()) - 1;
        });
    }

    /// Adds the faults of this canvas to `to`. `above` contains the boxes that cover it. The boxes of this canvas are
    /// added, because they cover the canvases below.
    void Run(std::vector<Box>& above, std::vector<std::string>& to) {
        _to = &to;
        std::vector<Canvas::VisibleGraphic> shown;
        std::vector<Box> own;
        _canvas.CollectGraphics(shown);
        for (const auto& each : shown) {
            const Box whole = BoxOf(each.graphic->Rectangle(), _camera);
            if (!each.mask && whole.top <= 0) CheckHidden(*each.graphic);
            Box seen = whole.With({0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())});
            for (const auto* mask = each.mask; mask; mask = mask->OuterMask())
                seen = seen.With(BoxOf(*mask->Rectangle(), _camera));
            if (seen.IsEmpty() || each.alpha * each.graphic->Tint().a < 0.1f) continue;
            // Half-hidden parts of a list are checked when they are fully visible.
            const bool isWhole = seen.Holds(whole, Tolerance);
            if (auto* text = dynamic_cast<Text*>(each.graphic))
                CheckText(*text, isWhole || !each.mask, isWhole ? each.alpha : 0);
            else if (each.graphic->Color().a * each.alpha > 0.8f) {
                CheckIcon(*each.graphic, seen);
                own.push_back(seen);
                Hide({&own.back(), 1});
            }
            if (isWhole) CheckButton(*each.graphic, seen);
        }
        Hide(above);
        CheckLines();
        above.insert(above.end(), own.begin(), own.end());
    }

private:
    void Add(const char* what, const Graphic& graphic, const std::string& detail) {
        _to->push_back(std::string(what) + ": " + std::string(graphic.Node()->Path().View()) + " (" + detail + ")");
    }

    /// A visible text.
    struct Line {
        Text* text;
        Box letters;
        float size;
    };

    /// Returns the area of the letters without their outlines, which come after them in the mesh.
    Box LettersOf(Text& text) const {
        Box box{INFINITY, INFINITY, -INFINITY, -INFINITY};
        for (const auto& vertex : text.Mesh().Vertices | std::views::take(text.Layout().Vertices().size())) {
            const auto world = text.Node()->Transform()->ToWorld().Point(vertex.position);
            const auto at = _camera ? _camera->WorldToScreen(world) : world;
            box = {std::min(box.left, at.x), std::min(box.bottom, at.y), std::max(box.right, at.x),
                   std::max(box.top, at.y)};
        }
        return box;
    }

    /// Removes the texts that a box covers or touches, because their contrast is measured beside the letters.
    void Hide(std::span<const Box> boxes) {
        std::erase_if(_lines, [&](const Line& line) {
            const auto& [left, bottom, right, top] = line.letters;
            const Box around{left, bottom - 2, right, top + 2};
            return std::ranges::any_of(boxes, [&](const Box& box) { return !box.With(around).IsEmpty(); });
        });
    }

    /// Reports the texts that an icon covers.
    void CheckIcon(const Graphic& icon, const Box& seen) {
        if (std::max(seen.Width(), seen.Height()) > LargestIcon * _canvas.ScaleFactor()) return;
        for (const auto& line : _lines)
            if (!line.letters.With(seen).IsEmpty() && CoversLetters(icon, *line.text))
                Add("Icon on text", *line.text,
                    std::string(line.text->GetText().View()) + " under " + std::string(icon.Node()->Path().View()));
    }

    void CheckLines() {
        for (size_t i = 0; i < _lines.size(); ++i) {
            const auto& line = _lines[i];
            CheckContrast(line);
            for (size_t j = 0; j < i; ++j) {
                const Box both = line.letters.With(_lines[j].letters);
                // The boxes are slightly higher than the letters, so a small overlap is allowed.
                if (both.Width() > 3 &&
                    both.Height() > 0.3f * std::min(line.letters.Height(), _lines[j].letters.Height()))
                    Add("Text on text", *line.text, std::string(line.text->GetText().View()) + " on " +
                                                        std::string(_lines[j].text->GetText().View()));
            }
        }
    }

    /// Returns true if the letters have an outline with enough contrast, so that they are readable on any background.
    static bool HasStrongOutline(const Line& line) {
        const auto outline = line.text->Node()->Get<Outline>();
        if (!outline) return false;
        const auto color = outline->EffectColor();
        return color.a >= 0.8f && ContrastOf(LuminanceOf(line.text->Color()), LuminanceOf(color)) >= Contrast;
    }

    /// Checks the contrast of a text with its background. Uses the text's own colour, without the tint of disabled
    /// controls.
    void CheckContrast(const Line& line) {
        if (HasStrongOutline(line)) return;
        const auto& [left, bottom, right, top] = line.letters;
        const auto at = [&](float x, float y) {
            return LuminanceOf(_screen.At(std::clamp(static_cast<int32_t>(x), 0, _screen.Width() - 1),
                                          std::clamp(static_cast<int32_t>(y), 0, _screen.Height() - 1)));
        };
        std::vector<float> around;
        for (float x = left; x <= right; x += 3) around.insert(around.end(), {at(x, bottom), at(x, top)});
        if (around.empty()) return;
        std::ranges::sort(around);
        const float contrast = ContrastOf(LuminanceOf(line.text->Color()), around[around.size() / 2]);
        if (contrast < (line.size < Large ? Contrast : ContrastOfLarge))
            Add("Faint text", *line.text,
                std::to_string(contrast).substr(0, 3) + ", " + std::string(line.text->GetText().View()));
    }

    void CheckText(Text& text, bool isWhole, float alpha) {
        const auto written = text.GetText();
        if (String::IsNullOrEmpty(written.Trim())) return;
        const std::string shown(written.View());
        auto& layout = text.Layout();
        const float unit = text.PixelsPerUnit();
        const auto size = static_cast<float>(layout.FontSize()) / unit;
        if (size < SmallestText - 2) Add("Small text", text, std::to_string(static_cast<int>(size)) + ", " + shown);
        if (isWhole && std::ssize(layout.Characters()) < Utf16::Length(shown)) Add("Cut text", text, shown);
        const auto* widget = text.Node()->GetInParents<Selectable>().Get();
        const auto* ground = text.Node()->GetInParents<Image>().Get();
        if (isWhole && widget && ground && ground->Node()->IsBelow(widget->Node()->Parent()) &&
            !BoxOf(ground->Rectangle(), _camera).Holds(LettersOf(text), 3))
            Add("Text beyond its button", text, shown);
        // Stars are pictures that needn't be read.
        const bool hasOnlyStars = String::IsNullOrEmpty(written.Replace("★", "").Trim());
        if (!hasOnlyStars && alpha * text.Color().a > 0.9f && (!widget || widget->CanBeUsed()))
            _lines.push_back({&text, LettersOf(text), size});
        static const std::regex nonsense(R"(:\?\?|\{\d|\d{3,}w|^1 \w+s$|/\s*$|^[a-z]+[A-Za-z]*-[a-zA-Z]+-\w+$)");
        if (std::regex_search(shown, nonsense)) Add("Nonsense", text, shown);
    }

    /// Reports a button below the edge of the screen. A popup can be higher than the screen, but players don't expect
    /// that they have to scroll to its buttons.
    void CheckHidden(const Graphic& graphic) {
        const auto widget = graphic.Node()->Get<Selectable>();
        if (widget && graphic.IsRaycastTarget() && widget->CanBeUsed())
            Add("Hidden button", graphic, "below the edge of the screen");
    }

    void CheckButton(const Graphic& graphic, const Box& seen) {
        const auto widget = graphic.Node()->Get<Selectable>();
        if (!widget || !graphic.IsRaycastTarget() || !widget->CanBeUsed()) return;
        const float factor = _canvas.ScaleFactor();
        const float width = seen.Width() / factor, height = seen.Height() / factor;
        const auto size =
            std::to_string(static_cast<int>(width + 0.5f)) + " x " + std::to_string(static_cast<int>(height + 0.5f));
        if (std::min(width, height) < SmallestButton - 1) Add("Small button", graphic, size);
        const Vector2 middle{(seen.left + seen.right) / 2, (seen.bottom + seen.top) / 2};
        for (const Vector2 part : {Vector2{0, 0}, {-0.3f, 0}, {0.3f, 0}, {0, -0.3f}, {0, 0.3f}}) {
            const auto hit =
                Pointers::HitAt({middle.x + part.x * seen.Width(), middle.y + part.y * seen.Height()}).node;
            if (hit && (hit->IsBelow(graphic.Node()) || hit == graphic.Node())) continue;
            // A popup may cover buttons of the screen behind it.
            const auto* over = hit ? Canvas::Of(hit.Get()) : nullptr;
            if (over && &over->Root() != &_canvas) return;
            return Add("Covered button", graphic,
                       hit ? std::string(hit->Path().View()) : "by nothing that can be seen");
        }
    }

    Canvas& _canvas;
    const Camera* const _camera;
    const Texture& _screen;
    std::vector<std::string>* _to = nullptr;
    std::vector<Line> _lines;
};

}

std::vector<std::string> LookCheck::Faults(const Texture& screen) {
    auto canvases = Canvas::AllRoots();
    std::ranges::stable_sort(canvases, {}, [](const Canvas* canvas) {
        const auto& camera = canvas->WorldCamera();
        return canvas->Mode() == CanvasMode::ScreenOverlay || !camera ? INFINITY : camera->Depth;
    });
    std::vector<Check> seen;
    for (auto* canvas : canvases) {
        if (canvas->Mode() == CanvasMode::World) continue;
        Check check(*canvas, screen);
        if (check.HasShade()) seen.clear();
        seen.push_back(check);
    }
    std::vector<std::string> faults;
    std::vector<Box> above;
    for (auto& check : std::views::reverse(seen)) check.Run(above, faults);
    std::ranges::sort(faults);
    faults.erase(std::ranges::unique(faults).begin(), faults.end());
    return faults;
}

std::vector<std::string> LookCheck::NewAmong(const std::vector<std::string>& faults) {
    constexpr const char* File = "tests/data/looks.txt";
    std::set<std::string> known;
    std::ifstream file(File);
    for (std::string line; std::getline(file, line);) known.insert(line.substr(0, line.find("  #")));
    std::vector<std::string> found;
    for (const auto& fault : faults) {
        if (fault.starts_with("Covered")) continue;
        // The row number and the text don't matter: a fault in any row of a list counts as the same fault.
        static const std::regex row("/[0-9]+(?=/|$)");
        const auto kind = std::regex_replace(fault.substr(0, fault.find(" (")), row, "/N");
        if (!known.insert(kind).second) continue;
        found.push_back(fault);
        if (std::getenv("VANTREL_LOOKS")) std::ofstream(File, std::ios::app) << kind << '\n';
    }
    return found;
}

}
