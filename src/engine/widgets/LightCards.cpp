#include "engine/widgets/LightCards.h"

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

/// The colour of light cards, and the colours of graphics on them.
struct Palette {
    struct Pair {
        Color32 dark, light;  // the colours on a dark and on a light background
    };

    Color32 card{};
    std::vector<Pair> texts, pictures;
    Link<Sprite> cardSprite, lightSprite;

    /// Returns the colour of a text on light cards, or null if it doesn't change. Ignores the opacity, because texts
    /// can fade.
    const Color32* FindForText(Color32 color) const {
        const auto found = std::ranges::find_if(texts, [&](const Pair& pair) {
            return pair.dark.r == color.r && pair.dark.g == color.g && pair.dark.b == color.b;
        });
        return found == texts.end() ? nullptr : &found->light;
    }
    /// Returns the colour of a picture on light cards, or null if it doesn't change.
    const Color32* FindForPicture(Color32 color) const {
        const auto found = std::ranges::find(pictures, color, &Pair::dark);
        return found == pictures.end() ? nullptr : &found->light;
    }
    bool IsBackground(Color32 color) const {
        constexpr uint8_t LeastOpacity = 100;
        if (color == Color32(255, 255, 255)) return true;
        return color.a >= LeastOpacity && !FindForText(color) && !FindForPicture(color);
    }
};

Palette ReadPalette() {
    Palette palette;
    const auto looks = BuiltIn::Load<NamedValues>("Config/Looks");
    if (!looks || !looks->Values) return palette;
    const auto read = [](const String& text) {
        Color color;
        ReadText(Color::ThisType, text.View(), &color);
        return Color32(color);
    };
    const auto readPairs = [&](const Dictionary<String, String>& colors, std::vector<Palette::Pair>& pairs) {
        if (!colors) return;
        for (const auto& [name, value] : colors)
            if (const auto* dark = looks->Values.Find(name)) pairs.push_back({read(*dark), read(value)});
    };
    if (const auto* card = looks->Values.Find("Card")) palette.card = read(*card);
    readPairs(looks->OnLight, palette.texts);
    readPairs(looks->PicturesOnLight, palette.pictures);
    palette.cardSprite = BuiltIn::Load<Sprite>("Surfaces/Card");
    palette.lightSprite = BuiltIn::Load<Sprite>("Surfaces/Body");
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

/// Returns true if the node is a light card, false if it is another background, and nothing if it isn't behind `point`.
/// The point is in the coordinates of the node. Pictures are only the background of texts.
std::optional<bool> IsLight(const SceneNode& node, Vector2 point, bool isText) {
    if (!node.IsActiveSelf()) return std::nullopt;
    const auto image = node.Get<Image>();
    if (!image || !image->IsActive() || !image->FillsCenter()) return std::nullopt;
    if (!isText && image->Sprite() && image->Type() == ImageType::Simple) return std::nullopt;
    const Color32 color = image->Color();
    if (!Colors().IsBackground(color)) return std::nullopt;
    const auto& rect = image->Rectangle().Rect();
    const auto min = rect.Min(), max = rect.Max();
    if (point.x < min.x || point.x > max.x || point.y < min.y || point.y > max.y) return std::nullopt;
    return color == Colors().card;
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

/// Looks for the nearest background behind the graphic: first among the siblings that are drawn before it, then on the
/// parent.
bool IsOnLight(const Graphic& graphic, bool isText) {
    const auto& rect = graphic.Rectangle().Rect();
    Vector2 point = (rect.Min() + rect.Max()) * 0.5f;
    // Don't use coordinates of the world. They are useless while a popup opens, because it grows from the size 0.
    for (const auto* node = graphic.Node().Get(); const auto* parent = node->Parent().Get(); node = parent) {
        const auto& transform = *node->Transform();
        point = Vector2::Of(transform.LocalPosition()) + point * Vector2::Of(transform.LocalScale());
        for (int32_t index = node->SiblingIndex() - 1; index >= 0; --index) {
            const auto& sibling = *parent->Child(index);
            const auto& place = *sibling.Transform();
            const auto scale = place.LocalScale();
            if (scale.x == 0 || scale.y == 0) continue;
            const auto distance = point - Vector2::Of(place.LocalPosition());
            if (const auto light = IsLight(sibling, {distance.x / scale.x, distance.y / scale.y}, isText))
                return *light;
        }
        if (const auto light = IsLight(*parent, point, isText)) return *light;
    }
    return false;
}

}

VANTREL_FRAME_STEP(Reset, [] {
    CurrentPalette().reset();
    ChangedBackgrounds().clear();
})

const Link<Sprite>& LightCards::SpriteFor(const Link<Sprite>& sprite, const Color& color) {
    const auto& colors = Colors();
    return sprite && sprite == colors.cardSprite && Color32(color) == colors.card ? colors.lightSprite : sprite;
}

Color LightCards::ShownColor(const Text& text) {
    const auto* light = Colors().FindForText(text.Color());
    return light && IsOnLight(text, true) ? Color(*light).WithAlpha(text.Color().a) : text.Color();
}

void LightCards::WhenColorChanged(const Graphic& graphic, const Color& before) {
    const auto& colors = Colors();
    const Color32 from = before, to = graphic.Color();
    if (colors.IsBackground(from) != colors.IsBackground(to) || (from == colors.card) != (to == colors.card))
        WhenShownOrHidden(graphic);
}

void LightCards::WhenShownOrHidden(const Graphic& graphic) {
    const auto* image = dynamic_cast<const Image*>(&graphic);
    if (image && image->FillsCenter()) ChangedBackgrounds().emplace_back(const_cast<Graphic*>(&graphic));
}

void LightCards::MarkChanged() {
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

bool LightCards::Adapt(const Graphic& graphic, UiMesh& mesh) {
    const auto& colors = Colors();
    if (mesh.Vertices.empty() || colors.texts.empty()) return false;
    const bool isText = dynamic_cast<const Text*>(&graphic);
    if (!isText && !colors.FindForPicture(graphic.Color())) return false;
    if (!IsOnLight(graphic, isText)) return false;
    for (auto& vertex : mesh.Vertices) {
        const auto* light = isText ? colors.FindForText(vertex.color) : colors.FindForPicture(vertex.color);
        if (light) vertex.color = {light->r, light->g, light->b, isText ? vertex.color.a : light->a};
    }
    return isText;
}

}
