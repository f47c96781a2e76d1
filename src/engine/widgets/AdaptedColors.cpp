#include "engine/widgets/AdaptedColors.h"

#include <algorithm>
#include <optional>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/FrameStep.h"
#include "engine/graphics/UiMesh.h"
#include "engine/layout/RectTransform.h"
#include "engine/math/Color32.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/TextValue.h"
#include "engine/resources/BuiltIn.h"
#include "engine/resources/NamedValues.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Text.h"

namespace vantrel {

namespace {

/// The colours from "Config/Looks" that depend on the background.
struct Palette {
    struct Pair {
        Color32 usual, onGold;
    };
    struct Button {
        Color32 color, outline;
    };

    std::optional<Color32> gold;
    std::vector<Pair> texts;
    std::vector<Button> buttons;
    Color32 usualOutline;

    /// Returns the colour of a text on gold, or null if it doesn't change. Ignores the opacity, because texts can fade.
    const Color32* FindOnGold(Color32 color) const {
        const auto found = std::ranges::find_if(texts, [&](const Pair& pair) {
            return pair.usual.r == color.r && pair.usual.g == color.g && pair.usual.b == color.b;
        });
        return found == texts.end() ? nullptr : &found->onGold;
    }
    bool IsGold(Color32 color) const { return color == gold; }
    /// Returns the colour of outlines on this button, or null if it isn't the colour of a button.
    const Color32* FindOutline(Color32 button) const {
        const auto found = std::ranges::find(buttons, button, &Button::color);
        return found == buttons.end() ? nullptr : &found->outline;
    }
    static bool IsBackground(Color32 color) {
        constexpr uint8_t LeastOpacity = 100;
        return color.a >= LeastOpacity;
    }
};

Palette ReadPalette() {
    Palette palette;
    const auto looks = BuiltIn::Load<NamedValues>("Config/Looks");
    if (!looks || !looks->Values || !looks->OnGold) return palette;
    const auto read = [](const String& text) {
        Color color;
        ReadText(Color::ThisType, text.View(), &color);
        return Color32(color);
    };
    if (const auto* color = looks->Values.Find("GoldHeader")) palette.gold = read(*color);
    if (const auto* color = looks->Values.Find("Edge")) palette.usualOutline = read(*color);
    for (const auto& [name, value] : looks->OnGold)
        if (const auto* usual = looks->Values.Find(name)) palette.texts.push_back({read(*usual), read(value)});
    if (looks->Outlines)
        for (const auto& [name, value] : looks->Outlines)
            if (const auto* color = looks->Values.Find(name)) palette.buttons.push_back({read(*color), read(value)});
    return palette;
}

/// The colours are read when they are needed for the first time.
std::optional<Palette>& CurrentPalette() {
    static auto& palette = *new std::optional<Palette>();
    return palette;
}

const Palette& Colors() {
    auto& palette = CurrentPalette();
    if (!palette) palette = ReadPalette();
    return *palette;
}

/// Images that have appeared, disappeared or changed their colour since the last frame.
std::vector<Link<Graphic>>& ChangedBackgrounds() {
    static auto& changed = *new std::vector<Link<Graphic>>();
    return changed;
}

/// Returns the colour of the node if it is a background behind `point`. The point is in the coordinates of the node.
std::optional<Color32> BackgroundAt(const SceneNode& node, Vector2 point) {
    if (!node.IsActiveSelf()) return std::nullopt;
    const auto image = node.Get<Image>();
    if (!image || !image->IsActive() || !image->FillsCenter() || image->Type() == ImageType::Filled)
        return std::nullopt;
    const Color32 color = image->Color();
    if (!Palette::IsBackground(color)) return std::nullopt;
    const auto& rect = image->Rectangle().Rect();
    const auto min = rect.Min(), max = rect.Max();
    if (point.x < min.x || point.x > max.x || point.y < min.y || point.y > max.y) return std::nullopt;
    return color;
}

/// Returns true if the areas of two siblings overlap. A node without an area can have children anywhere, so the result
/// is also true for such a node.
bool MayOverlap(const SceneNode& one, const SceneNode& other) {
    const auto* first = RectTransform::Of(&one);
    const auto* second = RectTransform::Of(&other);
    if (!first || !second) return true;
    const auto corner = [](const RectTransform& transform, Vector2 inside) {
        return Vector2::Of(transform.LocalPosition()) + inside * Vector2::Of(transform.LocalScale());
    };
    const auto firstMin = corner(*first, first->Rect().Min()), firstMax = corner(*first, first->Rect().Max());
    const auto secondMin = corner(*second, second->Rect().Min()), secondMax = corner(*second, second->Rect().Max());
    const bool hasArea = secondMin.x < secondMax.x && secondMin.y < secondMax.y;
    return !hasArea || (firstMin.x < secondMax.x && secondMin.x < firstMax.x && firstMin.y < secondMax.y &&
                        secondMin.y < firstMax.y);
}

/// Returns the colour of the nearest background behind the text. Looks first among the siblings that are drawn before
/// the text, then at the parent. Returns an invisible colour if there is no background.
Color32 BackgroundOf(const Text& text) {
    const auto& rect = text.Rectangle().Rect();
    Vector2 point = (rect.Min() + rect.Max()) * 0.5f;
    // Don't use coordinates of the world. They are useless while a popup opens, because it grows from the size 0.
    for (const auto* node = text.Node().Get(); const auto* parent = node->Parent().Get(); node = parent) {
        const auto& transform = *node->Transform();
        point = Vector2::Of(transform.LocalPosition()) + point * Vector2::Of(transform.LocalScale());
        for (int32_t index = node->SiblingIndex() - 1; index >= 0; --index) {
            const auto& sibling = *parent->Child(index);
            const auto& place = *sibling.Transform();
            const auto scale = place.LocalScale();
            if (scale.x == 0 || scale.y == 0) continue;
            const auto distance = point - Vector2::Of(place.LocalPosition());
            if (const auto color = BackgroundAt(sibling, {distance.x / scale.x, distance.y / scale.y})) return *color;
        }
        if (const auto color = BackgroundAt(*parent, point)) return *color;
    }
    return {0, 0, 0, 0};
}

}

VANTREL_FRAME_STEP(Reset, [] {
    CurrentPalette().reset();
    ChangedBackgrounds().clear();
})

Color AdaptedColors::ShownColorOf(const Text& text) {
    const auto* color = Colors().FindOnGold(text.Color());
    return color && Colors().IsGold(BackgroundOf(text)) ? Color(*color).WithAlpha(text.Color().a) : text.Color();
}

void AdaptedColors::WhenColorChanged(const Graphic& graphic, const Color& before) {
    const Color32 from = before, to = graphic.Color();
    if (Palette::IsBackground(from) != Palette::IsBackground(to) || Colors().IsGold(from) != Colors().IsGold(to) ||
        Colors().FindOutline(from) != Colors().FindOutline(to))
        WhenShownOrHidden(graphic);
}

void AdaptedColors::WhenShownOrHidden(const Graphic& graphic) {
    const auto* image = dynamic_cast<const Image*>(&graphic);
    if (image && image->FillsCenter()) ChangedBackgrounds().emplace_back(const_cast<Graphic*>(&graphic));
}

void AdaptedColors::MarkChanged() {
    // The graphics on a background are below its node, or below a later sibling that overlaps it. A new row of a
    // scrolling list overlaps no other row, so only the meshes of this row are made again.
    std::unordered_set<const SceneNode*> changed;  // several backgrounds can have the same later siblings
    for (const auto& graphic : std::exchange(ChangedBackgrounds(), {})) {
        const auto* node = graphic ? graphic->Node().Get() : nullptr;
        const auto* parent = node ? node->Parent().Get() : nullptr;
        if (!parent || !parent->IsActive()) continue;
        changed.insert(node);
        for (int32_t index = node->SiblingIndex() + 1; index < parent->ChildCount(); ++index)
            if (const auto* sibling = parent->Child(index).Get(); MayOverlap(*node, *sibling)) changed.insert(sibling);
    }
    for (const auto* node : changed)
        if (node->IsActiveSelf())
            for (const auto& graphic : node->GetAllBelow<Graphic>()) graphic->SetVerticesDirty();
}

Color AdaptedColors::OutlineOf(const Text& text, const Color& usual) {
    if (Color32(usual) != Colors().usualOutline) return usual;
    const auto* outline = Colors().FindOutline(BackgroundOf(text));
    return outline ? Color(*outline) : usual;
}

bool AdaptedColors::Apply(const Graphic& graphic, UiMesh& mesh) {
    const auto* text = dynamic_cast<const Text*>(&graphic);
    if (!text || mesh.Vertices.empty() || Colors().texts.empty() || !Colors().IsGold(BackgroundOf(*text)))
        return false;
    // The letters of a text can have different colours.
    bool isChanged = false;
    for (auto& vertex : mesh.Vertices)
        if (const auto* color = Colors().FindOnGold(vertex.color)) {
            vertex.color = {color->r, color->g, color->b, vertex.color.a};
            isChanged = true;
        }
    return isChanged;
}

}
