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

/// A bright background, and the colours of graphics on it.
struct BrightBackground {
    struct Pair {
        Color32 dark, bright;  // the colours on a dark background and on this one
    };

    std::vector<Color32> colors;
    std::vector<Pair> texts, pictures;

    /// Returns the colour of a text on this background, or null if it doesn't change. Ignores the opacity, because
    /// texts can fade.
    const Color32* FindForText(Color32 color) const {
        const auto found = std::ranges::find_if(texts, [&](const Pair& pair) {
            return pair.dark.r == color.r && pair.dark.g == color.g && pair.dark.b == color.b;
        });
        return found == texts.end() ? nullptr : &found->bright;
    }
    /// Returns the colour of a picture on this background, or null if it doesn't change.
    const Color32* FindForPicture(Color32 color) const {
        const auto found = std::ranges::find(pictures, color, &Pair::dark);
        return found == pictures.end() ? nullptr : &found->bright;
    }
    const Color32* Find(Color32 color, bool isText) const {
        return isText ? FindForText(color) : FindForPicture(color);
    }
};

struct Palette {
    BrightBackground card, gold;
    Link<Sprite> cardSprite, lightSprite;

    /// Returns the bright background with this colour, or null if the colour is dark.
    const BrightBackground* FindBright(Color32 color) const {
        for (const auto* background : {&card, &gold})
            if (std::ranges::count(background->colors, color) > 0) return background;
        return nullptr;
    }
    bool IsBackground(Color32 color) const {
        constexpr uint8_t LeastOpacity = 100;
        if (color == Color32(255, 255, 255)) return true;
        return color.a >= LeastOpacity && !card.FindForText(color) && !card.FindForPicture(color);
    }
    /// Returns true if a graphic with this colour has another one on some background.
    bool CanChange(Color32 color, bool isText) const { return card.Find(color, isText) || gold.Find(color, isText); }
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
    const auto readPairs = [&](const Dictionary<String, String>& colors, std::vector<BrightBackground::Pair>& pairs) {
        if (!colors) return;
        for (const auto& [name, value] : colors)
            if (const auto* dark = looks->Values.Find(name)) pairs.push_back({read(*dark), read(value)});
    };
    const auto readBackground = [&](BrightBackground& background, std::initializer_list<const char*> names) {
        for (const auto* name : names)
            if (const auto* color = looks->Values.Find(name)) background.colors.push_back(read(*color));
    };
    readBackground(palette.card, {"Card"});
    readBackground(palette.gold, {"GoldAction", "GoldHeader"});
    readPairs(looks->OnLight, palette.card.texts);
    readPairs(looks->PicturesOnLight, palette.card.pictures);
    readPairs(looks->OnGold, palette.gold.texts);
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

/// Returns `nullopt` if the node isn't a background behind `point`. Otherwise returns its bright background, or null if
/// it is dark. The point is in the coordinates of the node. Pictures are only the background of texts.
std::optional<const BrightBackground*> BackgroundAt(const SceneNode& node, Vector2 point, bool isText) {
    if (!node.IsActiveSelf()) return std::nullopt;
    const auto image = node.Get<Image>();
    if (!image || !image->IsActive() || !image->FillsCenter() || image->Type() == ImageType::Filled)
        return std::nullopt;
    if (!isText && image->Sprite() && image->Type() == ImageType::Simple) return std::nullopt;
    const Color32 color = image->Color();
    if (!Colors().IsBackground(color)) return std::nullopt;
    const auto& rect = image->Rectangle().Rect();
    const auto min = rect.Min(), max = rect.Max();
    if (point.x < min.x || point.x > max.x || point.y < min.y || point.y > max.y) return std::nullopt;
    return Colors().FindBright(color);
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

/// Returns the nearest background behind the graphic, or null if it is dark. Looks first among the siblings that are
/// drawn before the graphic, then at the parent.
const BrightBackground* BackgroundBehind(const Graphic& graphic, bool isText) {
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
            if (const auto background = BackgroundAt(sibling, {distance.x / scale.x, distance.y / scale.y}, isText))
                return *background;
        }
        if (const auto background = BackgroundAt(*parent, point, isText)) return *background;
    }
    return nullptr;
}

}

VANTREL_FRAME_STEP(Reset, [] {
    CurrentPalette().reset();
    ChangedBackgrounds().clear();
})

const Link<Sprite>& AdaptedColors::SpriteFor(const Link<Sprite>& sprite, const Color& color) {
    const auto& colors = Colors();
    const bool isLightCard = sprite && sprite == colors.cardSprite && colors.FindBright(color) == &colors.card;
    return isLightCard ? colors.lightSprite : sprite;
}

Color AdaptedColors::ShownColorOf(const Text& text) {
    if (!Colors().CanChange(text.Color(), true)) return text.Color();
    const auto* background = BackgroundBehind(text, true);
    const auto* color = background ? background->FindForText(text.Color()) : nullptr;
    return color ? Color(*color).WithAlpha(text.Color().a) : text.Color();
}

void AdaptedColors::WhenColorChanged(const Graphic& graphic, const Color& before) {
    const auto& colors = Colors();
    const Color32 from = before, to = graphic.Color();
    if (colors.IsBackground(from) != colors.IsBackground(to) || colors.FindBright(from) != colors.FindBright(to))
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

bool AdaptedColors::Apply(const Graphic& graphic, UiMesh& mesh) {
    if (mesh.Vertices.empty()) return false;
    const bool isText = dynamic_cast<const Text*>(&graphic);
    const auto& colors = Colors();
    if (colors.card.texts.empty()) return false;  // "Config/Looks" contains no colours for bright backgrounds
    // The letters of a text can have different colours, but pictures have only one.
    if (!isText && !colors.CanChange(graphic.Color(), false)) return false;
    const auto* background = BackgroundBehind(graphic, isText);
    if (!background) return false;
    bool isChanged = false;
    for (auto& vertex : mesh.Vertices)
        if (const auto* color = background->Find(vertex.color, isText)) {
            vertex.color = {color->r, color->g, color->b, isText ? vertex.color.a : color->a};
            isChanged = true;
        }
    return isText && isChanged;
}

}
